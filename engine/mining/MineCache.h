#pragma once

// What was read last, within a number of bytes. The newest three stay also when they are larger (with a limit of 0,
// one): a large photo fades into another while the next is read. Only where memory is short, they go when nobody uses
// them. Guarded by its owner.

#include "engine/mining/MineClient.h"

#include <list>

namespace OrvanAV {

struct ByTarget {
    bool operator()(const CMineRequestTarget* a, const CMineRequestTarget* b) const { return *a < *b; }
};

class MineCache {
public:
    void SetLimit(std::size_t bytes);
    void Insert(const CMineRequestTarget& target, const MineData& data, std::size_t bytes);
    MineData Find(const CMineRequestTarget& target); // null when it is not there
    void Forget(const CString& fileName);

private:
    struct Entry {
        std::unique_ptr<CMineRequestTarget> target;
        MineData data;
        std::size_t bytes;
    };
    using Entries = std::list<Entry>;
    // Pixels that were made from a decoded picture take several times its memory, and are quickly made again. Only the
    // newest keep theirs.
    void DropOldPixels();
    void Remove(Entries::iterator entry);
    void Trim();

    Entries m_entries; // the one used last comes first
    std::map<const CMineRequestTarget*, Entries::iterator, ByTarget> m_byTarget;
    std::size_t m_bytes = 0;
    std::size_t m_limit = 0;
};

} // namespace OrvanAV
