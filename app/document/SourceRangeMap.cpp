#include "app/document/SourceRangeMap.h"

#include <algorithm>

using namespace OrvanAV;
using namespace Timeline;

namespace {

// Calls use(clip, its range on the timeline) for each clip of the track.
template<class F>
void ForEachClip(const CTrack& track, F use) {
    const CTimeXForm toTimeline = track.GetTimelineXForm(); // once for all
    for (const CTimeObject* child = track.GetChild(); child; child = child->GetRightSibling()) {
        if (child->IsSource()) {
            CTRange range = child->GetRange();
            (child->GetTimeMap() + toTimeline).ApplyTo(range, Round_Nearest);
            use(const_cast<CSource*>(static_cast<const CSource*>(child)), range);
        }
    }
}

} // namespace

SourceRangeMap::SourceRangeMap(const CTrack& track, const CSource* leftOut) {
    ForEachClip(track, [&](CSource* source, const CTRange& range) {
        if (source != leftOut) {
            m_entries.push_back({range, source});
        }
    });
    Sort();
}

SourceRangeMap::SourceRangeMap(const CTrack& track, const CTRange& query, CTDur tolerance) {
    ForEachClip(track, [&](CSource* source, CTRange range) {
        range.SetRight(range.GetRight() + tolerance);
        if (query.IsEmpty() || query.Overlaps(range)) {
            m_entries.push_back({range, source});
        }
    });
    Sort();
}

void SourceRangeMap::Sort() {
    const auto isBefore = [](const Entry& a, const Entry& b) {
        return a.range.GetLeft() == b.range.GetLeft() ? b.range.GetRight() < a.range.GetRight()
                                                      : a.range.GetLeft() < b.range.GetLeft();
    };
    if (!std::ranges::is_sorted(m_entries, isBefore)) { // mostly the track has them in their order
        std::ranges::stable_sort(m_entries, isBefore);
    }
}
