#include "engine/effects/EffectCache.h"

namespace OrvanAV {

Kernel::CPtr<CEffectOp> CEffectCache::GetOp(const CEffectParams& params, std::uint32_t key) {
    if (!params.HasState()) {
        return nullptr;
    }
    const CSingleLock lock(&m_lock, true);
    const auto [place, isNew] = m_operations.try_emplace(key);
    if (isNew) {
        const Kernel::CPtr<CParamsTarget> target = params.CreateTarget();
        place->second = dynamic_cast<CEffectOp*>(target.Get());
    }
    return place->second;
}

Kernel::CPtr<CEffectOp> CEffectCache::Find(std::uint32_t key) {
    const CSingleLock lock(&m_lock, true);
    const auto found = m_operations.find(key);
    return found == m_operations.end() ? nullptr : found->second;
}

void CEffectCache::Clear() {
    const CSingleLock lock(&m_lock, true);
    m_operations.clear();
}

} // namespace OrvanAV
