#pragma once

// Moving and trimming clips with the mouse. Each move of the mouse shows the edit as it would be; the last one becomes
// an undo step, with the cross-fades and the rippling that follow from it.

#include "app/timeline/tools/Snapper.h"

class CCmdSession;

namespace TimelineUI {

class Control;

class ClipDrag {
public:
    enum Zone { Nothing, Start, Body, End }; // of a clip

    ClipDrag(Control& control, const SourceSelection& clips, const Timeline::CSource& grabbed, Zone zone, int x);
    ~ClipDrag() { Cancel(); }
    ClipDrag(const ClipDrag&) = delete;
    ClipDrag& operator=(const ClipDrag&) = delete;

    void Move(int x, Timeline::CTrack* track); // the one under the pointer, or null
    void Finish();
    void Cancel();

private:
    bool Edit(CCmdSession& session) const; // false when it changes nothing
    OrvanAV::CTDur GetDelta(int x) const;
    bool IsFilmChangedByOthers() const;
    void TakeBack();
    void ShowFilmAgain() const; // after an edit was taken back, which tells nobody

    Control& m_control;
    const SourceSelection m_clips;
    const Zone m_zone;
    const int m_pressX;
    const OrvanAV::CTRange m_range; // of the clip that was grabbed
    OrvanAV::CTPos m_earliest;
    Timeline::CTrack* const m_oldTrack;
    Timeline::CTrack* m_track;
    const ClipTargets m_neighbours;
    std::uint64_t m_state; // of the undo steps, after what the drag has done
    OrvanAV::CTDur m_delta;
    bool m_isShown = false; // an edit is done and must be taken back first
};

} // namespace TimelineUI
