#include "engine/servers/PosterCache.h"

#include <iterator>

namespace OrvanAV {

void CPosterCache::Add(const CPosterKey& key, CVideoFrame* frame, int pass, bool lacksFile) {
    Insert(key, {frame, pass, lacksFile}, frame ? static_cast<DWORD>(frame->GetDataSize()) : 0);
}

// A picture that was fitted into the box touches two of its sides.
static bool Fits(const CSize& picture, const CSize& box) {
    return picture.cx <= box.cx && picture.cy <= box.cy && (picture.cx == box.cx || picture.cy == box.cy);
}

CPosterCache::Match CPosterCache::Lookup(const CPosterKey& key, CPosterItem& item) {
    const CSingleLock lock(&m_lock, true);
    const auto distance = [&](auto entry) { return std::abs((entry->first.time - key.time).GetSamples()); };

    // Pictures of one time stand together, smaller heights first: the exact one may be before or after the key.
    auto best = m_entries.end();
    const auto consider = [&](auto entry) {
        if (best == m_entries.end() || distance(entry) < distance(best) ||
            (distance(entry) == distance(best) && Fits(entry->first.size, key.size))) {
            best = entry;
        }
    };
    const auto next = m_entries.lower_bound(key);
    for (auto entry = next; entry != m_entries.begin();) {
        --entry;
        if (entry->first.source != key.source) {
            break;
        }
        consider(entry);
        if (entry->first.time != key.time) {
            break;
        }
    }
    for (auto entry = next; entry != m_entries.end() && entry->first.source == key.source; ++entry) {
        consider(entry);
        if (entry->first.time != key.time) {
            break;
        }
    }
    if (best == m_entries.end()) {
        return None;
    }
    item = best->second.item;
    if (best->first.time != key.time || !Fits(best->first.size, key.size)) {
        return Near;
    }
    best->second.stamp = GetStamp();
    return Exact;
}

} // namespace OrvanAV
