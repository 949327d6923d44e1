#include "app/edits/ClipEdits.h"

#include "app/document/KestravaDoc.h"
#include "app/edits/DeleteCmds.h"
#include "app/edits/SelectionHolder.h"
#include "ui/program/AppAttributesMgr.h"

using namespace OrvanAV;
using namespace Timeline;

namespace {

bool HasAutoTransitions() {
    return GetAppAttributesMgr().GetBool(u"AutoTransitions");
}

} // namespace

// --- AutoXFadeEdit ---------------------------------------------------------------------------------------------------
AutoXFadeEdit::AutoXFadeEdit() : m_transaction(GetOpenDocument(), {}) {}

void AutoXFadeEdit::AddTrack(CTrack* track, bool record) {
    if (track && HasAutoTransitions() && m_tracks.Add(track) && record) {
        m_before.merge(track->GetOverlaps());
    }
}

void AutoXFadeEdit::AddTracks(const std::set<CTrack*>& tracks, bool record) {
    for (CTrack* track : tracks) {
        AddTrack(track, record);
    }
}

void AutoXFadeEdit::AddSelection(const SourceSelection& clips) {
    for (const CSource* clip : clips) {
        AddTrack(const_cast<CTrack*>(dynamic_cast<const CTrack*>(clip->GetParent())));
    }
}

void AutoXFadeEdit::AddOverlaps(const OverlapMap& before) {
    if (HasAutoTransitions()) {
        m_before.insert(before.begin(), before.end());
    }
}

void AutoXFadeEdit::AddMoving(const SourceSelection& clips) {
    AddSelection(clips);
    m_moving.AddAll(clips.GetAll());
}

void AutoXFadeEdit::Finish() {
    CutBeforeZero(m_moving);
    OverlapMap after;
    for (const CTrack* track : m_tracks) {
        after.merge(track->GetOverlaps());
    }
    m_transaction.Do(Kernel::CPtr<AutoXFadeCmd>(new AutoXFadeCmd(m_before, after)));
}

// --- RippleEdit ------------------------------------------------------------------------------------------------------
RippleEdit::RippleEdit(const SourceSelection& clips, Kind kind)
    : m_clips(kind == Resizes ? LeaveOutTheirCaptions(clips) : clips) {
    AddSelection(clips);
    if (kind == Resizes) {
        FindCaptions(clips);
        m_sounds = GetSoundsOfPictures(m_clips);
    }
    if (clips.IsEmpty() || !GetAppAttributesMgr().GetBool(u"Rippling")) {
        return;
    }
    if (kind == Moves) {
        m_ripples.emplace_back(new RippleCmd)->SetMoving(clips);
        m_movedFrom = GetDecidingClips(clips).GetRange().GetLeft();
        return;
    }
    std::vector<CSource*> row = RippleCmd::GetLeaders(clips).GetAll();
    std::ranges::stable_sort(row, std::greater(),
                             [](const CSource* clip) { return clip->GetTimelineRange().GetLeft(); });
    const auto ends = std::make_shared<RippledEdit::Ends>();
    for (CSource* clip : row) {
        ends->emplace(clip, clip->GetTimelineEnd());
        m_ripples.emplace_back(new RippleCmd)->SetResized(*clip, GetGroup(*clip, clips), ends);
    }
}

void RippleEdit::FindCaptions(const SourceSelection& clips) {
    for (CSource* caption : clips) {
        if (m_clips.Contains(caption)) {
            continue;
        }
        const CTRange range = caption->GetTimelineRange();
        const Caption* known = nullptr;
        for (const CSource* clip : m_clips) {
            const CTRange clipRange = clip->GetTimelineRange();
            if (clip->GetLinkID() == caption->GetLinkID() && clip->GetMediaObject()->IsVideo() &&
                (!known || (!known->clipRange.Contains(range.GetLeft()) && clipRange.Contains(range.GetLeft())))) {
                if (known) {
                    m_captions.pop_back();
                }
                known = &m_captions.emplace_back(caption, clip, range, clipRange);
            }
        }
    }
}

// One that began with its clip still does. Others keep their place over the picture, and their length, as far as there
// is something left of the clip.
void RippleEdit::FitCaptions() {
    const CTDur frame = GetOpenDocument()->GetTimeline()->GetVideoUnitDuration();
    const Kernel::CPtr<PlaceTitlesCmd> place = new PlaceTitlesCmd;
    for (const auto& [caption, clip, range, clipRange] : m_captions) {
        const CTRange now = clip->GetTimelineRange();
        if (now == clipRange) {
            continue;
        }
        const auto* const title = dynamic_cast<const CDrawSource*>(caption);
        const CTransition& transition = *clip->GetInTransition();
        const CTDur distance = range.GetLeft() - clipRange.GetLeft();
        const bool beginsWithIt = distance < frame + (transition.IsOverlap() ? transition.GetDuration() : CTDur());
        const CTDur longer = title && title->IsMatchingClip() ? now.Size() - clipRange.Size() : CTDur();
        const CTDur length = std::max(range.Size() + longer, frame);
        CTPos start = beginsWithIt ? now.GetLeft() + distance : range.GetLeft();
        start = std::max(start < now.GetRight() ? start : CTPos(now.GetRight() - length), now.GetLeft());
        const CTRange fitted(start, std::min(start + length, now.GetRight()));
        if (fitted != range) {
            place->SetPlace(caption, fitted);
        }
    }
    GetTransaction().Do(place);
}

void RippleEdit::Finish() {
    const SourceSelection leftAlone = GetSoundsLeftAlone(m_sounds);
    GetTransaction().Do(Kernel::CPtr<DeleteTimeObjectCmd>(new DeleteTimeObjectCmd(leftAlone)));
    SourceSelection changed = m_clips;
    changed.RemoveAll(leftAlone);
    AddMoving(changed); // sound may begin before 0 until the film makes room
    FitCaptions();
    for (const Kernel::CPtr<RippleCmd>& ripple : m_ripples) {
        if (m_movedFrom) {
            ripple->SetShift(GetDecidingClips(m_clips).GetRange().GetLeft() - *m_movedFrom);
        }
        ripple->SetOwner(this);
        GetTransaction().Do(ripple);
    }
    AutoXFadeEdit::Finish();
}

// --- AutoXFadeCmd ----------------------------------------------------------------------------------------------------
AutoXFadeCmd::AutoXFadeCmd(const OverlapMap& before, const OverlapMap& after) {
    for (const auto& [transition, overlap] : after) {
        const auto old = before.find(transition);
        if (old == before.end() || old->second.first != overlap.first) {
            Add(transition, {overlap.first, true, true});
        }
    }
    for (const auto& [transition, overlap] : before) {
        if (!after.contains(transition)) {
            Add(transition, {0, false, false});
        }
    }
}

void AutoXFadeCmd::Add(CTransition* transition, const State& state) {
    m_selection.Add(transition);
    m_states.Keep(transition, state);
}

AutoXFadeCmd::State AutoXFadeCmd::Get(const CTransition& transition) {
    const auto* const sound = dynamic_cast<const CAudioTransition*>(&transition);
    return {transition.GetDuration(), sound && sound->IsFadeCurve(), transition.IsOverlap()};
}

void AutoXFadeCmd::Set(CTransition& transition, const State& state) {
    transition.SetDuration(state.duration);
    transition.SetOverlap(state.overlap);
    if (auto* const sound = dynamic_cast<CAudioTransition*>(&transition)) {
        sound->SetFadeCurve(state.fadeCurve);
    }
}

void AutoXFadeCmd::Change() {
    m_states.Exchange(Get, Set);
    for (CTransition* transition : m_selection) {
        if (transition->GetEnvelope()) {
            FitTiedKeys(*transition->GetEnvelope(), m_keys);
        }
    }
}

void AutoXFadeCmd::Exchange() {
    m_states.Exchange(Get, Set);
    for (EnvelopeKeys& keys : m_keys) {
        keys.Exchange();
    }
}
