#include "app/timeline/tools/TrackList.h"

#include "app/timeline/ObjectController.h"
#include "app/timeline/TimelineControl.h"
#include "app/timeline/TrackMediaStrip.h"
#include "app/timeline/tools/ToolLayout.h"

namespace TimelineUI {

using Timeline::CTimeObject;
using Timeline::CTrack;

CTrackList::CTrackList(ToolLayout& area) : m_area(area) {
    Traverse(*this, area.GetTimeline().GetRootController());
}

bool CTrackList::VisitTrackController(TrackController& track) {
    if (track.IsVisible()) {
        m_tracks[!track.IsAudio()].push_back(&track.GetTrack());
    }
    return true;
}

CTrackList::Place CTrackList::FindTrack(const CTimeObject* track) const {
    for (const Tracks& list : m_tracks) {
        if (const auto found = std::ranges::find(list, track); found != list.end()) {
            return {&list, static_cast<int>(found - list.begin())};
        }
    }
    return {};
}

CTrack* CTrackList::TrackAt(const CTimeObject* sameKind, int y) const {
    const Tracks* const list = FindTrack(sameKind).list;
    if (!list) {
        return nullptr;
    }
    const auto found = std::ranges::find_if(*list, [&](const CTrack* track) {
        const TrackMediaStrip* const strip = m_area.FindTrackStrip(track);
        return strip && m_area.GetRowSpan(*strip).Contains(y);
    });
    return found != list->end() ? *found : nullptr;
}

CTrack* CTrackList::TrackAtOffset(const CTimeObject* track, int rows) const {
    const auto [list, index] = FindTrack(track);
    return list ? *(list->begin() + std::clamp(index + rows, 0, static_cast<int>(list->size()) - 1)) : nullptr;
}

int CTrackList::RowDistance(const CTimeObject* to, const CTimeObject* from) const {
    const Place end = FindTrack(to), start = FindTrack(from);
    return end.list == start.list ? end.index - start.index : 0;
}

} // namespace TimelineUI
