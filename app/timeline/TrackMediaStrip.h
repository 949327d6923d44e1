#pragma once

// The clips of a track, with their names, transitions and what they look or sound like.

#include "app/timeline/BodyStrip.h"

namespace Timeline {
class CSource;
class CTrack;
class CTransition;
} // namespace Timeline

namespace TimelineUI {

class SourceController;
class TrackController;

class TrackMediaStrip : public BodyStrip {
public:
    struct Hit { // at most one of them
        Timeline::CSource* clip = nullptr;
        Timeline::CTransition* transition = nullptr;
        Timeline::CAnimation* animation = nullptr;
    };

    explicit TrackMediaStrip(TrackController& controller);
    Timeline::CTrack& GetTrack() const;

    Hit FindAt(CPoint point) const;
    CRect AttributesIconRect(const CRect& body) const override;
    CRect TransitionRect(const Timeline::CTransition& transition) const;
    HitZone TransitionZone(const Timeline::CTransition& transition, CPoint point) const;
    CRect AnimationRect(const Timeline::CAnimation& animation) const override;
    std::unique_ptr<Selection> GetSelectionAt(int y, OrvanAV::CTPos position) override;
    std::optional<DropTargetInfo> GetDropTarget(Timeline::CSelectionToken& token, CPoint point, bool perform,
                                                bool copy) override;
    std::optional<DropTargetInfo> GetDropTargetAtTime(const SourceSelection& clips, OrvanAV::CTPos time, bool perform,
                                                      TrackMediaStrip* linked) override;

    void OnDraw(CDC& dc) override;

private:
    struct Clip {
        Timeline::CSource* source;
        OrvanAV::CTRange range;
        CRect rect;
    };
    struct Painting; // what is the same for all clips

    std::vector<Clip> GetClips(const OrvanAV::CTRange& within) const; // in order; later ones lie on top
    int TransitionMarkSize() const { return MarkSize(GetRect().Height() / 3); }
    Hit FindMarkAt(const Timeline::CSource& clip, CPoint point) const;

    static void DrawSliver(CDC& dc, const Clip& clip, const Painting& painting);
    void DrawClip(CDC& dc, const Clip& clip, const Painting& painting) const;
    void DrawCaption(CDC& dc, const CRect& body, const SourceController& clip, bool isActive) const;
    void DrawLoopMarks(CDC& dc, const Clip& clip) const;
    void DrawTransitions(CDC& dc, const Clip& clip) const;
    void DrawCoveredEnds(CDC& dc, const std::vector<Clip>& clips) const;
};

} // namespace TimelineUI
