#include "app/edits/RippleCmd.h"

#include "app/document/KestravaDoc.h"
#include "app/edits/ClipEdits.h"
#include "app/edits/SelectionHolder.h"
#include "app/edits/Texts.h"
#include "app/edits/Tracks.h"
#include "ui/program/AppAttributesMgr.h"

#include <ranges>

using namespace OrvanAV;
using namespace Timeline;

void RippleCmd::SetEdited(RippledEdit::Kind kind, const SourceSelection& deciding, const SourceSelection& all) {
    m_edit.kind = kind;
    const CTRange range = deciding.GetRange();
    m_edit.start = range.GetLeft();
    m_edit.end = kind == RippledEdit::Moves ? range.GetLeft() : range.GetRight();
    if (std::ranges::all_of(deciding, IsCaption)) {
        return; // the pictures below it stay, and so does what was written over the others
    }
    m_edit.clips = deciding;
    for (CSource* clip : deciding) {
        m_edit.rows.Add(static_cast<CTrack*>(clip->GetParent()));
    }
    for (CSource* clip : all) {
        m_edit.tracks.Add(static_cast<CTrack*>(clip->GetParent()));
    }
}

// Where they begin on the lowest track: what is above goes with the pictures there.
static CTPos GetStartOfLowestRow(const SourceSelection& clips) {
    TrackEnum all;
    all.Traverse(CurrentFilm()->timeline.get());
    for (const CTrack* track : all.tracks[true] | std::views::reverse) {
        SourceSelection row;
        for (CSource* clip : clips) {
            if (clip->GetParent() == track) {
                row.Add(clip);
            }
        }
        if (!row.IsEmpty()) {
            return row.GetRange().GetLeft();
        }
    }
    return clips.GetRange().GetLeft(); // sounds
}

void RippleCmd::SetMoving(const SourceSelection& clips) {
    const SourceSelection deciding = GetDecidingClips(clips);
    SetEdited(RippledEdit::Moves, deciding, clips);
    SetStart(GetStartOfLowestRow(deciding));
    m_edit.movingEnd = deciding.GetRange().GetRight();
    m_edit.clips.AddAll(clips.GetAll());
}

void RippleCmd::SetLeaving(const SourceSelection& clips, const SourceSelection& all) {
    SetEdited(RippledEdit::Removes, clips, all);
}

void RippleCmd::SetResized(CSource& clip, const SourceSelection& all,
                           const std::shared_ptr<const RippledEdit::Ends>& ends) {
    SetEdited(RippledEdit::Resizes, SourceSelection(clip), all);
    m_edit.ends = ends;
    m_edit.map = clip.GetTimelineXForm();
    const SourceRangeMap around(static_cast<const CTrack&>(*clip.GetParent()), {m_edit.start, m_edit.end}, 0);
    for (const auto& [range, other] : around) {
        if (other == &clip || range.GetLeft() >= m_edit.start) {
            continue;
        }
        if (range.GetRight() < m_edit.end) {
            m_edit.transition = std::max(m_edit.transition, range.GetRight() - m_edit.start);
        } else {
            m_edit.spare = std::max(m_edit.spare, range.GetRight() - m_edit.end);
        }
    }
}

SourceSelection RippleCmd::GetLeaders(const SourceSelection& clips) {
    const SourceSelection lowest = GetLowestClips(GetDecidingClips(clips));
    if (GetAppAttributesMgr().GetInt(u"RippleMode") == Mode_Tracks) {
        return lowest;
    }
    SourceSelection leaders;
    for (CSource* clip : lowest) {
        const CTRange range = clip->GetTimelineRange();
        const auto isBeside = [&](const CSource* other) {
            return other->GetParent() != clip->GetParent() && other->GetTimelineRange().Overlaps(range);
        };
        if (!std::ranges::any_of(leaders, isBeside)) {
            leaders.Add(clip);
        }
    }
    return leaders;
}

void RippleCmd::AddTrack(CTrack* track, const SourceSelection& edited) {
    m_edit.tracks.Add(track);
    m_edit.rows.Add(track);
    m_edit.clips.AddAll(edited.GetAll());
}

CString RippleCmd::GetDescription(int) const {
    return DescribeEdit(Text_Ripple, Text_Ripple, m_selection);
}

bool RippleCmd::IsNoOp() const {
    if (m_edit.tracks.IsEmpty()) {
        return true;
    }
    const bool isResized = m_edit.kind == RippledEdit::Resizes;
    const CTDur by =
        isResized ? m_edit.clips.GetAt(0)->GetTimelineRange().Size() - (m_edit.end - m_edit.start) : m_edit.shift;
    return by == 0 || RipplePlan(m_edit).IsEmpty();
}

// --- Moving it -------------------------------------------------------------------------------------------------------
void RippleCmd::Do() {
    const RipplePlan plan(m_edit);
    // Linked clips stay together, and of each of them something stays behind 0, also when it was rounded.
    const CTDur least = CTDur(Seconds(0.001)) + 2;
    std::map<const CSource*, CTDur> decided;
    for (const RipplePlan::Follower& one : plan.GetClips()) {
        const CTDur by = std::max(one.by, least - CTDur(one.clip->GetTimelineEnd()));
        CTDur& together = decided.try_emplace(one.deciding, by).first->second;
        together = std::max(together, by);
    }
    for (const RipplePlan::Follower& one : plan.GetClips()) {
        m_selection.Add(one.clip);
        m_shifts[one.clip] = decided[one.deciding];
    }
    m_edit.shift = plan.GetShift();
    m_movedFrom = plan.GetMovedFrom();
    m_envelopes = plan.GetEnvelopes();
    for (const auto& [marker, by] : plan.GetMarkers()) {
        m_markers.Add(marker);
        m_markerPositions.Keep(marker, marker->GetStoredPos() + by);
    }
    AutoXFadeEdit* const owner = std::exchange(m_owner, nullptr);
    if (owner) {
        owner->AddMoving(m_selection);
    }
    PositionsCmd::Do();
    if (!owner) {
        CutBeforeZero(m_selection);
    }
    if (m_edit.kind == RippledEdit::Inserts) {
        for (const CSource* clip : m_edit.clips) {
            m_shifts[clip] = CTDur(Seconds(1e6)); // from elsewhere
        }
    }
    CmdTransaction apart(GetOpenDocument(), {});
    GoToFreeTracks(apart, plan.GetFreeClips(), m_shifts);
    m_shifts.clear();
}

void RippleCmd::Change() {
    PositionsCmd::Change();
    for (Timeline::CEnvelope* envelope : m_envelopes) {
        m_keys.emplace_back(*envelope);
        const CTimeXForm toLocal = envelope->GetTimelineXForm().GetInverse();
        envelope->ShiftKeys(toLocal.ApplyTo(m_movedFrom, Round_Nearest), toLocal.ApplyTo(m_edit.shift, Round_Nearest));
    }
    MoveMarkers();
}

void RippleCmd::ChangePositions() {
    for (CSource* clip : m_selection) {
        clip->Transform({1, m_shifts[clip].GetSamples()}, true);
    }
}

void RippleCmd::MoveMarkers() {
    MarkerSelection removed;
    ExchangeMarkerPositions();
    for (CMarker* marker : m_markers) {
        if (marker->GetPos() < 0) {
            removed.Add(marker);
        }
    }
    if (!removed.IsEmpty()) {
        Unselect(removed);
        m_markerLists.Save();
        for (const CMarker* marker : removed) {
            CurrentFilm()->markers.Remove(marker);
        }
        m_removedMarkers.Set(removed, true);
    }
}

void RippleCmd::ExchangeMarkerPositions() {
    m_markerPositions.Exchange([](const CMarker& marker) { return marker.GetStoredPos(); },
                               [](CMarker& marker, CTPos position) { marker.SetStoredPos(position); });
}

void RippleCmd::Exchange() {
    PositionsCmd::Exchange();
    for (EnvelopeKeys& keys : m_keys) {
        keys.Exchange();
    }
    ExchangeMarkerPositions();
    if (!m_removedMarkers.Get().IsEmpty()) {
        if (!m_removedMarkers.IsOut()) {
            Unselect(m_removedMarkers.Get());
        }
        m_markerLists.Exchange();
        m_removedMarkers.Exchange();
    }
}

void RippleCmd::Notify(int hint) const {
    PositionsCmd::Notify(hint);
    SendHint(hint, m_envelopes);
    SendHint(hint, m_markers);
}
