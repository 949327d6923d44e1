#include "engine/video/DataCache.h"

namespace OrvanAV::Cmd {

bool CDataCache::Lookup(const CCmd& command, CDigestMemo& digests) {
    const std::uint64_t digest = command.GetDigest(digests);
    CDataCacheItem item;
    if (digest == 0 || !Find(digest, item)) {
        return false;
    }
    bool isEnough = true;
    for (std::size_t i = 0; i < item.outputs.size(); ++i) {
        CPin* const pin = command.GetOutputPin(static_cast<int>(i));
        const auto& [data, config] = item.outputs[i];
        if (!config || (pin->GetConfig() && config->Contains(*pin->GetConfig()))) {
            pin->SetData(data);
        } else {
            isEnough = false;
        }
    }
    return isEnough;
}

bool CDataCache::Contains(const CCmd& command, CDigestMemo& digests) {
    const std::uint64_t digest = command.GetDigest(digests);
    CDataCacheItem item;
    return digest != 0 && Find(digest, item);
}

void CDataCache::Store(const CCmd& command, CDigestMemo& digests) {
    const std::uint64_t digest = command.GetDigest(digests);
    if (digest == 0) {
        return;
    }
    CDataCacheItem item;
    for (int i = 0; i < command.GetOutputCount(); ++i) {
        const CPin* const pin = command.GetOutputPin(i);
        item.outputs.push_back({CDataPtr(pin->GetData()), pin->GetConfig() ? pin->GetConfig()->Clone() : nullptr});
    }
    Insert(digest, std::move(item), 0);
}

} // namespace OrvanAV::Cmd
