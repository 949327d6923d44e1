#pragma once

#include "engine/effects/EffectParams.h"
#include "platform/base/Sync.h"

#include <map>

namespace OrvanAV {

// Keeps the operations of effects that have a state, until the film is described anew. Any thread.
class CEffectCache : public Kernel::CRefCount {
public:
    // The operation of an effect of the film, made when it is first asked for; null for an effect without state. Its
    // values must be set before each use.
    Kernel::CPtr<CEffectOp> GetOp(const CEffectParams& params, std::uint32_t key);
    Kernel::CPtr<CEffectOp> Find(std::uint32_t key);
    void Clear();

private:
    CCriticalSection m_lock; // guards the operations
    std::map<std::uint32_t, Kernel::CPtr<CEffectOp>> m_operations;
};

} // namespace OrvanAV
