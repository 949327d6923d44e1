#pragma once

// Results of commands that are worth keeping from frame to frame: a title that stands still, a scaled picture. All
// graphs of an engine share one cache; any thread.

#include "engine/video/Command.h"
#include "platform/kernel/ExpiryCache.h"

namespace OrvanAV::Cmd {

struct CDataCacheItem {
    struct Output {
        CDataPtr data;                   // may be null
        std::shared_ptr<CConfig> config; // what it was made for; null: everything
    };
    std::vector<Output> outputs;
};

// The key is the digest of the command. One of 0 says nothing, and is neither kept nor found.
class CDataCache : public Kernel::CExpiryCache<CDataCacheItem, std::uint64_t> {
public:
    CDataCache() : CExpiryCache(4096, 30) {}

    // Puts a kept result into the output pins. False: none is kept, or only a part of what they need.
    bool Lookup(const CCmd& command, CDigestMemo& digests);
    bool Contains(const CCmd& command, CDigestMemo& digests);
    void Store(const CCmd& command, CDigestMemo& digests);
};

} // namespace OrvanAV::Cmd
