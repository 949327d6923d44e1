#pragma once

#include "engine/foundation/MediaFrame.h"
#include "platform/kernel/ExpiryCache.h"

#include <tuple>

namespace OrvanAV {

struct CPosterKey {
    std::uint32_t source; // a hash of all that makes the picture but time and size
    CTPos time;
    CSize size;

    friend bool operator<(const CPosterKey& a, const CPosterKey& b) {
        return std::tie(a.source, a.time, a.size.cy, a.size.cx) < std::tie(b.source, b.time, b.size.cy, b.size.cx);
    }
};

struct CPosterItem {
    CContextPtr<CVideoFrame> frame; // null: it could not be made
    int pass = 0;                   // 0 rough, 1 final
    bool lacksFile = false;         // that did not answer, or cannot be read
};

// The posters that were made last. Any thread may ask.
class CPosterCache : public Kernel::CExpiryCache<CPosterItem, CPosterKey> {
public:
    enum Match { Exact, Near, None };

    explicit CPosterCache(DWORD byteBudget) : CExpiryCache(byteBudget, 99'999) {}

    void Add(const CPosterKey& key, CVideoFrame* frame, int pass, bool lacksFile);
    // The poster of this time that fits this box, or of the same source the one nearest in time.
    Match Lookup(const CPosterKey& key, CPosterItem& item);
};

} // namespace OrvanAV
