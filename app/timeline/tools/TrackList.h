#pragma once

// The tracks that can be seen, from top to bottom, when a drag begins: which lies under the pointer, and which so many
// rows below another. Tracks of sound and tracks of pictures are counted apart.

#include "app/timeline/ControllerVisitor.h"

#include <vector>

namespace Timeline {
class CTimeObject;
class CTrack;
} // namespace Timeline

namespace TimelineUI {

class ToolLayout;

class CTrackList : private Visitor {
public:
    explicit CTrackList(ToolLayout& area);

    // Each answers a track of the same kind as the given one, or null; the height is that of a TimePoint.
    Timeline::CTrack* TrackAt(const Timeline::CTimeObject* sameKind, int y) const;
    Timeline::CTrack* TrackAtOffset(const Timeline::CTimeObject* track, int rows) const; // at most the first or last
    int RowDistance(const Timeline::CTimeObject* to, const Timeline::CTimeObject* from) const; // 0 when there is none

private:
    using Tracks = std::vector<Timeline::CTrack*>;
    struct Place {
        const Tracks* list = nullptr;
        int index = 0;
    };

    bool VisitTrackController(TrackController& track) override;
    Place FindTrack(const Timeline::CTimeObject* track) const;

    ToolLayout& m_area;
    Tracks m_tracks[2]; // of sound, of pictures
};

} // namespace TimelineUI
