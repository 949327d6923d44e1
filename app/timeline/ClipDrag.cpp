#include "app/timeline/ClipDrag.h"

#include "app/document/KestravaDoc.h"
#include "app/edits/ClipCmds.h"
#include "app/edits/ClipEdits.h"
#include "app/edits/PositionCmds.h"
#include "app/timeline/TimelineControl.h"

namespace TimelineUI {

using namespace OrvanAV;
using Timeline::CSource;
using Timeline::CTrack;

ClipDrag::ClipDrag(Control& control, const SourceSelection& clips, const CSource& grabbed, Zone zone, int x)
    : m_control(control), m_clips(clips), m_zone(zone), m_pressX(x), m_range(grabbed.GetTimelineRange()),
      m_earliest(clips.GetRange().GetLeft()),
      m_oldTrack(const_cast<CTrack*>(dynamic_cast<const CTrack*>(grabbed.GetParent()))), m_track(m_oldTrack),
      m_neighbours(*m_oldTrack, clips), m_state(GetOpenDocument()->GetCmdStack().GetState()) {}

CTDur ClipDrag::GetDelta(int x) const {
    CTDur delta = m_control.PixelsToTime(x - m_pressX);
    Snapper snapper(m_control);
    for (const bool start : {true, false}) {
        if (const CTPos edge = (start ? m_range.GetLeft() : m_range.GetRight()) + delta;
            m_zone != (start ? End : Start)) {
            snapper.SnapToFixedTargets(edge) || snapper.SnapToClips(edge, m_neighbours, start);
        }
    }
    snapper.AddCorrection(delta);
    QuantizeMove(m_zone == End ? m_range.GetRight() : m_range.GetLeft(), delta);
    return m_zone == End ? delta : std::max(delta, CTPos(0) - m_earliest);
}

bool ClipDrag::Edit(CCmdSession& session) const {
    Kernel::CPtr<SourceCmd> command;
    if (m_zone == Body) {
        command = new CMoveSizeCmd(CTimeXForm(1, CDouble128(m_delta.GetSamples())));
    } else {
        const Kernel::CPtr<TrimCmd> trim(new TrimCmd);
        trim->SetStartOrEnd(m_zone == Start, m_delta);
        command = trim;
    }
    command->SetSelection(m_clips);
    const bool changes = !command->IsNoOp() && session.Do(command);
    if (m_track == m_oldTrack) {
        return changes;
    }
    const Kernel::CPtr<SourceParentCmd> toTrack(new SourceParentCmd);
    for (CSource* const clip : m_clips) {
        if (clip->GetParent() == m_oldTrack) {
            toTrack->AddMove(clip, m_track);
        }
    }
    return session.Do(toTrack) || changes;
}

// An undo key, for instance. What is shown, and perhaps the clips themselves, have gone then.
bool ClipDrag::IsFilmChangedByOthers() const {
    return GetOpenDocument()->GetCmdStack().GetState() != m_state;
}

void ClipDrag::TakeBack() {
    if (std::exchange(m_isShown, false)) {
        GetOpenDocument()->GetCmdStack().UndoAndForget();
        m_state = GetOpenDocument()->GetCmdStack().GetState();
    }
}

void ClipDrag::ShowFilmAgain() const {
    SourceSelection clips = m_clips;
    HintObject hint(Hint_AfterChange, &clips);
    GetOpenDocument()->SendHint(hint);
}

void ClipDrag::Move(int x, CTrack* track) {
    if (IsFilmChangedByOthers()) {
        return;
    }
    const CTDur delta = GetDelta(x);
    const bool fits = m_zone == Body && track && track->IsVideoTrack() == m_oldTrack->IsVideoTrack();
    CTrack* const newTrack = fits ? track : m_track;
    if (delta == m_delta && newTrack == m_track) {
        return;
    }
    m_delta = delta;
    m_track = newTrack;
    TakeBack();
    CCmdSession session(GetOpenDocument(), {});
    m_isShown = Edit(session);
    session.Close();
    m_state = GetOpenDocument()->GetCmdStack().GetState();
    if (!m_isShown) {
        ShowFilmAgain();
    }
}

void ClipDrag::Finish() {
    if (!m_isShown || IsFilmChangedByOthers()) {
        m_isShown = false;
        return;
    }
    TakeBack();
    if (m_zone == Body) {
        AutoXFadeEdit edit;
        edit.AddSelection(m_clips);
        edit.AddTrack(m_track);
        Edit(edit.GetTransaction());
        edit.Finish();
    } else {
        RippleEdit edit(m_zone == End ? RippleEdit::AtEnd : RippleEdit::AtStart, false, m_clips);
        Edit(edit.GetTransaction());
        edit.Finish();
    }
}

void ClipDrag::Cancel() {
    if (m_isShown && !IsFilmChangedByOthers()) {
        TakeBack();
        ShowFilmAgain();
    }
}

} // namespace TimelineUI
