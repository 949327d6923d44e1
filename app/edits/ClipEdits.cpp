#include "app/edits/ClipEdits.h"

#include "app/document/KestravaDoc.h"
#include "app/edits/Companions.h"
#include "app/edits/DeleteCmds.h"
#include "app/edits/FilmTimes.h"
#include "app/edits/Tracks.h"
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

void AutoXFadeEdit::AddTrack(CTrack* track) {
    if (track && HasAutoTransitions() && m_tracks.Add(track)) {
        m_before.merge(track->GetOverlaps());
    }
}

void AutoXFadeEdit::AddTracks(const std::set<CTrack*>& tracks) {
    for (CTrack* track : tracks) {
        AddTrack(track);
    }
}

void AutoXFadeEdit::AddSelection(const SourceSelection& clips) {
    for (const CSource* clip : clips) {
        AddTrack(const_cast<CTrack*>(dynamic_cast<const CTrack*>(clip->GetParent())));
    }
}

void AutoXFadeEdit::AddMoving(const SourceSelection& clips) {
    AddSelection(clips);
    m_moving.AddAll(clips.GetAll());
}

void AutoXFadeEdit::Ripple(RippleCmd& ripple) {
    ripple.Collect();
    AddMoving(*ripple.GetSelection());
    m_transaction.Do(&ripple);
    for (CSource* clip : ripple.GetHidden()) {
        MoveToFreeTrack(m_transaction, *clip);
    }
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
RippleEdit::RippleEdit(const SourceSelection& clips, RippleCmd::Kind kind)
    : m_clips(kind == RippleCmd::Resizes ? LeaveOutTheirCaptions(clips) : clips) {
    AddSelection(clips);
    if (kind == RippleCmd::Resizes) {
        m_sounds = GetSoundsOfPictures(m_clips);
        FindCaptions();
    }
    if (!clips.IsEmpty() && GetAppAttributesMgr().GetBool(u"Rippling")) {
        m_ripple = new RippleCmd;
        m_ripple->SetEditedSources(m_clips, kind);
    }
}

void RippleEdit::FindCaptions() {
    SourceSelection linked = m_clips;
    AddLinkedClips(linked);
    LinkedPictures pictures;
    for (CSource* clip : linked) {
        pictures.Add(*clip, clip->GetTimelineRange());
    }
    for (CSource* caption : linked) {
        const CTRange range = caption->GetTimelineRange();
        CSource* const clip = IsCaption(caption) ? pictures.FindFor(*caption, range) : nullptr;
        if (m_clips.Contains(clip) && !m_clips.Contains(caption)) {
            m_captions.push_back({caption, clip, range, clip->GetTimelineRange()});
        }
    }
}

// They are not cut with their clips, but end with them. One that began with its clip still does.
void RippleEdit::FitCaptions() {
    const CTDur frame = FilmTimes::GetFrame();
    const Kernel::CPtr<PlaceTitlesCmd> place = new PlaceTitlesCmd;
    for (const auto& [caption, clip, range, clipRange] : m_captions) {
        const CTRange now = clip->GetTimelineRange(), captionNow = caption->GetTimelineRange();
        if (!clip->GetParent() || !caption->GetParent() || now.Size() == clipRange.Size()) {
            continue;
        }
        const auto* const title = dynamic_cast<const CDrawSource*>(caption);
        const CTransition& transition = *clip->GetTransition(false);
        const CTDur distance = range.GetLeft() - clipRange.GetLeft();
        const bool beginsWithIt = distance < frame + (transition.IsOverlap() ? transition.GetDuration() : CTDur());
        const CTDur longer = title && title->IsMatchingClip() ? now.Size() - clipRange.Size() : CTDur();
        const CTDur length = std::max(range.Size() + longer, frame);
        CTPos start = beginsWithIt ? now.GetLeft() + distance : captionNow.GetLeft();
        start = std::max(start < now.GetRight() ? start : CTPos(now.GetRight() - length), now.GetLeft());
        const CTRange fitted(start, std::min(start + length, now.GetRight()));
        if (fitted != captionNow) {
            place->SetPlace(caption, fitted);
        }
    }
    GetTransaction().Do(place);
}

void RippleEdit::Finish() {
    const SourceSelection cutOff = GetCutOffSounds(m_sounds);
    GetTransaction().Do(Kernel::CPtr<DeleteTimeObjectCmd>(new DeleteTimeObjectCmd(cutOff)));
    SourceSelection changed = m_clips;
    changed.RemoveAll(cutOff);
    AddMoving(changed); // sound may begin before 0 until the film makes room
    if (m_ripple) {
        Ripple(*m_ripple);
    }
    FitCaptions();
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
