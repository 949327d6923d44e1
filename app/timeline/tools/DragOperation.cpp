#include "app/timeline/tools/DragOperation.h"

#include "app/document/KestravaDoc.h"
#include "app/timeline/TimelineControl.h"
#include "app/timeline/tools/ToolLayout.h"
#include "ui/program/AppAttributesMgr.h"

namespace TimelineUI {

using namespace OrvanAV;
using namespace Timeline;

static CTRange GetPictureRange(const DraggedClips& clips) {
    const SourceSelection deciding = GetDecidingClips(GetGroup(clips.clicked, clips.all));
    return (deciding.Contains(&clips.clicked) ? clips.clicked : *deciding.GetAt(0)).GetTimelineRange();
}

CDragOperation::CDragOperation(const DraggedClips& clips, RippleCmd::Kind kind)
    : m_kind(kind), m_clips(clips),
      m_changed(kind == RippleCmd::Resizes ? LeaveOutTheirCaptions(clips.all) : clips.all),
      m_range(clips.clicked.GetTimelineRange()), m_aligned(GetPictureRange(clips)),
      m_preview(clips.all, kind == RippleCmd::Moves) {}

void CDragOperation::Begin(const TimePoint& start) {
    m_start = start;
    if (AllowsAutoCrossfade() && GetAppAttributesMgr().GetBool(u"AutoTransitions")) {
        for (CSource* clip : m_clips.all) {
            m_fadingTracks.Add(static_cast<CTrack*>(clip->GetParent()));
        }
        m_overlaps = GetOverlaps();
    }
}

void CDragOperation::Update(const DragDelta& drag) {
    m_preview.TakeBack();
    m_delta = Adjust(drag);
    const CTDur shown = ShowInstead(m_delta) ? 0 : m_delta;
    m_preview.Show(
        [&] {
            if (shown != 0 && m_preview.Do(MakeCommand(shown))) {
                m_preview.Do(new AutoXFadeCmd(m_overlaps, GetOverlaps()));
            }
        },
        std::exchange(m_shownDelta, shown) != shown);
}

void CDragOperation::Finish(const DragDelta& drag) {
    m_preview.TakeBack();
    m_delta = Adjust(drag);
    m_preview.Commit([&] {
        const Kernel::CPtr<SourceCmd> command = MakeCommand(m_delta);
        if (!command->IsValid()) {
            return;
        }
        RippleEdit edit(CanRipple() ? m_clips.all : SourceSelection(), m_kind);
        if (AllowsAutoCrossfade()) {
            edit.AddSelection(m_clips.all);
        }
        Prepare(edit);
        edit.GetTransaction().Do(command);
        edit.Finish();
    });
}

CTDur CDragOperation::Adjust(const DragDelta& drag) {
    Follow(drag);
    CTDur delta = IsReversed() ? -drag.time : drag.time;
    Snapper snapper(m_clips.area.GetTimeline());
    Snap(snapper, delta);
    if (!snapper.HasTarget()) {
        if (!m_cuts) {
            m_cuts = GetCuts(m_clips.all);
        }
        for (const CTPos edge : GetEdges()) {
            snapper.SnapToCuts(edge + delta, *m_cuts);
        }
    }
    snapper.AddCorrection(delta);
    QuantizeDelta(delta);
    Clamp(delta);
    return delta;
}

Kernel::CPtr<SourceCmd> CDragOperation::MakeCommand(CTDur delta) const {
    Kernel::CPtr<SourceCmd> command = CreateCommand(delta);
    command->SetSelection(m_changed);
    return command;
}

OverlapMap CDragOperation::GetOverlaps() const {
    OverlapMap overlaps;
    for (const CTrack* track : m_fadingTracks) {
        overlaps.merge(track->GetOverlaps());
    }
    return overlaps;
}

const ClipTargets& CDragOperation::GetNeighbours(const CTimeObject& track) {
    return m_neighbours.try_emplace(&track, static_cast<const CTrack&>(track), m_clips.all).first->second;
}

} // namespace TimelineUI
