#pragma once

// The clips of a track, with their names, transitions and what they look or sound like.

#include "app/timeline/Strip.h"

#include <set>

namespace Timeline {
class CSource;
class CTrack;
} // namespace Timeline

namespace TimelineUI {

class TrackController;

class TrackMediaStrip : public MediaStrip {
public:
    explicit TrackMediaStrip(TrackController& controller);

    void OnDraw(CDC& dc) override;
    void OnHint(HintObject& hint) override;
    std::unique_ptr<Selection> GetSelectionAt(int y, OrvanAV::CTPos position) override;
    std::optional<DropTargetInfo> GetDropTargetAtTime(const SourceSelection& clips, OrvanAV::CTPos time, bool perform,
                                                      TrackMediaStrip* linked) override;

    CRect ClipRect(const Timeline::CSource& clip) const;
    void InvalidateClip(const Timeline::CSource& clip) const;
    Timeline::CSource* FindClip(CPoint point) const; // null between clips
    Timeline::CTrack& GetTrack() const;

private:
    void DrawTransitions(CDC& dc, const Timeline::CSource& clip) const;
    void DrawClip(CDC& dc, const Timeline::CSource& clip, bool isVideo) const;
};

} // namespace TimelineUI
