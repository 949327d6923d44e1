#include "app/edits/ClipEdits.h"

#include "app/document/KestravaDoc.h"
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

void AutoXFadeEdit::Finish() {
    OverlapMap after;
    for (const CTrack* track : m_tracks) {
        after.merge(track->GetOverlaps());
    }
    m_transaction.Do(Kernel::CPtr<AutoXFadeCmd>(new AutoXFadeCmd(m_before, after)));
}

// --- RippleEdit ------------------------------------------------------------------------------------------------------
RippleEdit::RippleEdit(Anchor anchor, bool noEndBound, bool withLinked)
    : RippleEdit(anchor, noEndBound, GetSelected(withLinked)) {}

RippleEdit::RippleEdit(Anchor anchor, bool noEndBound, const SourceSelection& clips)
    : m_anchor(anchor), m_clips(clips) {
    AddSelection(m_clips);
    if (!m_clips.IsEmpty() && GetAppAttributesMgr().GetBool(u"Rippling")) {
        m_ripple = new RippleCmd(anchor == AtStart, noEndBound);
        m_ripple->SetEditedSources(m_clips);
        m_before = GetAnchorPos();
    }
}

SourceSelection RippleEdit::GetSelected(bool withLinked) {
    const SelectionHolder* const holder = SelectionHolder::Current();
    const SourceSelection* const clips = holder ? holder->GetSourceSelection(withLinked) : nullptr;
    return clips ? *clips : SourceSelection();
}

CTPos RippleEdit::GetAnchorPos() const {
    const CTRange range = m_clips.GetRange();
    return m_anchor == AtStart ? range.GetLeft() : range.GetRight();
}

void RippleEdit::Finish() {
    if (m_ripple) {
        m_ripple->SetShift(m_shift.value_or(GetAnchorPos() - m_before));
        m_ripple->SetOwner(this);
        GetTransaction().Do(m_ripple);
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
