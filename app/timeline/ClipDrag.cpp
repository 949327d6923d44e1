#include "app/timeline/ClipDrag.h"

#include "app/document/KestravaDoc.h"
#include "app/edits/ClipCmds.h"
#include "app/edits/ClipEdits.h"
#include "app/edits/PositionCmds.h"
#include "app/shell/AppAttributesMgr.h"
#include "app/timeline/TimelineControl.h"
#include "engine/foundation/PictureUtilities.h"

namespace TimelineUI {

using namespace OrvanAV;
using Timeline::CSource;
using Timeline::CTrack;

ClipDrag::ClipDrag(Control& control, const SourceSelection& clips, const CSource& grabbed, Zone zone, int x)
    : m_control(control), m_clips(clips), m_zone(zone), m_pressX(x), m_range(grabbed.GetTimelineRange()),
      m_earliest(clips.GetRange().GetLeft()),
      m_oldTrack(const_cast<CTrack*>(dynamic_cast<const CTrack*>(grabbed.GetParent()))), m_track(m_oldTrack) {
    if (GetAppAttributesMgr().GetBool(u"Snapping On", true)) {
        CollectTargets();
    }
}

// The ends of all clips that stay where they are, the markers, the caret and the film's start.
void ClipDrag::CollectTargets() {
    m_snapTargets = {CTPos(0), m_control.GetCaretPos()};
    const auto add = [&](const CTRange& range) {
        m_snapTargets.insert(m_snapTargets.end(), {range.GetLeft(), range.GetRight()});
    };
    struct Collector : Timeline::CVisitor {
        using CVisitor::VisitSource;
        Timeline::Visit_Result VisitSource(CSource* source) override {
            clips.push_back(source);
            return Timeline::Visit_Continue;
        }
        std::vector<CSource*> clips;
    } all;
    all.Traverse(GetOpenDocument()->GetTimeline());
    for (const CSource* const clip : all.clips) {
        if (!m_clips.Contains(clip)) {
            add(clip->GetTimelineRange());
        }
    }
    for (const Timeline::CMarker* const marker : GetOpenDocument()->GetMarkers().GetAll()) {
        if (!marker->IsInfinitePos()) {
            m_snapTargets.push_back(marker->GetPos());
        }
    }
    std::ranges::sort(m_snapTargets);
}

CTDur ClipDrag::GetDelta(int x) const {
    const CTDur raw = m_control.PixelsToTime(x - m_pressX);
    std::vector<CTPos> ends; // that may lock in
    if (m_zone != End) {
        ends.push_back(m_range.GetLeft());
    }
    if (m_zone != Start) {
        ends.push_back(m_range.GetRight());
    }
    CTDur best = m_control.PixelsToTime(GetAppAttributesMgr().GetInt(u"Snap Pixels", 5)), delta = raw;
    bool snapped = false;
    for (const CTPos end : ends) {
        const auto after = std::ranges::lower_bound(m_snapTargets, end + raw);
        for (auto target = after == m_snapTargets.begin() ? after : after - 1;
             target != m_snapTargets.end() && target <= after; ++target) {
            const CTDur distance = *target - (end + raw);
            if (std::max(distance, -distance) < best) {
                best = std::max(distance, -distance);
                delta = raw + distance;
                snapped = true;
            }
        }
    }
    if (!snapped && GetAppAttributesMgr().GetBool(u"Quantize To Frames", true)) {
        CTPos position = ends.front() + raw;
        GetOpenDocument()->QuantizeToFrames(position, Quantize_Nearest);
        delta = position - ends.front();
    }
    return m_zone == Body ? std::max(delta, CTPos(0) - m_earliest) : delta;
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

void ClipDrag::TakeBack() {
    if (std::exchange(m_isShown, false)) {
        GetOpenDocument()->GetCmdStack().UndoAndForget();
    }
}

void ClipDrag::ShowFilmAgain() const {
    SourceSelection clips = m_clips;
    HintObject hint(Hint_AfterChange, &clips);
    GetOpenDocument()->SendHint(hint);
}

void ClipDrag::Move(int x, CTrack* track) {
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
    if (!m_isShown) {
        ShowFilmAgain();
    }
}

void ClipDrag::Finish() {
    if (!m_isShown) {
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
    if (m_isShown) {
        TakeBack();
        ShowFilmAgain();
    }
}

} // namespace TimelineUI
