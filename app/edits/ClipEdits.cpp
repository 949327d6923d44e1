#include "app/edits/ClipEdits.h"

#include "app/document/KestravaDoc.h"
#include "app/edits/Companions.h"
#include "app/edits/DeleteCmds.h"
#include "app/edits/FilmLayout.h"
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
        m_sounds = GetSoundsOfPictures(m_clips);
    }
    if (!clips.IsEmpty()) {
        m_layout = std::make_unique<FilmLayout>(m_clips, kind == Drops   ? FilmLayout::Drops
                                                         : kind == Moves ? FilmLayout::Moves
                                                                         : FilmLayout::Changes);
    }
}

RippleEdit::~RippleEdit() = default;

void RippleEdit::Finish() {
    const SourceSelection cutOff = GetCutOffSounds(m_sounds);
    GetTransaction().Do(Kernel::CPtr<DeleteTimeObjectCmd>(new DeleteTimeObjectCmd(cutOff)));
    SourceSelection changed = m_clips;
    changed.RemoveAll(cutOff);
    AddMoving(changed); // sound may begin before 0 until the film makes room
    if (m_layout) {
        m_layout->Apply(*this);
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
