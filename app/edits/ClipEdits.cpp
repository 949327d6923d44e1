#include "app/edits/ClipEdits.h"

#include "app/document/KestravaDoc.h"
#include "app/edits/AnimationCmds.h"
#include "app/edits/Companions.h"
#include "app/edits/DeleteCmds.h"
#include "app/edits/FilmLayout.h"
#include "app/edits/FilmTimes.h"
#include "app/edits/SelectionHolder.h"
#include "ui/program/AppAttributesMgr.h"

#include <ranges>

using namespace OrvanAV;
using namespace Timeline;

namespace {

bool HasAutoTransitions() {
    return GetAppAttributesMgr().GetBool(u"AutoTransitions");
}

// Beside a photo or a title no other sound makes that of a clip fade: it does so for as long as its picture. One that
// begins before its picture, or ends behind it, is heard in full.
std::map<CTransition*, CTDur> GetSoundFades() {
    const CTDur little = TicksPerSecond / 5; // the sound of a file is seldom just as long as its pictures
    TrackEnum all;
    all.Traverse(CurrentFilm()->timeline.get());
    std::unordered_multimap<std::int32_t, const CSource*> sounds; // by their links
    for (const CTrack* track : all.tracks[false]) {
        for (const CTimeObject* child = track->GetChild(); child; child = child->GetRightSibling()) {
            const auto* const sound = static_cast<const CSource*>(child);
            if (sound->GetLinkID() != CSource::NotLinked) {
                sounds.emplace(sound->GetLinkID(), sound);
            }
        }
    }
    std::map<CTransition*, CTDur> fades;
    const auto add = [&](const SourceRangeMap::Entry& picture, bool out, CTDur overlap) {
        const auto getEnd = [=](const CTRange& range) { return out ? range.GetRight() : range.GetLeft(); };
        const auto [first, last] = sounds.equal_range(picture.source->GetLinkID());
        for (const CSource* sound : std::ranges::subrange(first, last) | std::views::values) {
            const CTDur apart = getEnd(sound->GetTimelineRange()) - getEnd(picture.range);
            CTransition* const fade = sound->GetTransition(out);
            if (std::abs(apart.GetSamples()) < little && !fade->IsOverlap() &&
                sound->IsOtherStreamOf(*picture.source)) {
                fades[fade] = overlap;
            }
        }
    };
    for (const CTrack* track : all.tracks[true]) {
        const SourceRangeMap row(*track);
        const SourceRangeMap::Entry* earlier = nullptr;
        for (const SourceRangeMap::Entry& later : row) {
            const CTDur overlap = earlier ? earlier->range.GetRight() - later.range.GetLeft() : CTDur();
            if (overlap > FilmTimes::GetHalfFrame() && later.range.GetRight() > earlier->range.GetRight()) {
                add(*earlier, true, overlap);
                add(later, false, overlap);
            }
            earlier = &later;
        }
    }
    return fades;
}

} // namespace

// --- AutoXFadeEdit ---------------------------------------------------------------------------------------------------
AutoXFadeEdit::AutoXFadeEdit() : m_transaction(GetOpenDocument(), {}) {
    if (HasAutoTransitions()) {
        for (const auto& [fade, length] : GetSoundFades()) {
            const CTDur other = fade->GetTimelineRange().Size() - length;
            m_soundFades.emplace(fade, std::abs(other.GetSamples()) < FilmTimes::Little);
        }
    }
}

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

void AutoXFadeEdit::Finish() {
    CutBeforeZero(m_moving);
    OverlapMap after;
    for (const CTrack* track : m_tracks) {
        after.merge(track->GetOverlaps());
    }
    m_transaction.Do(Kernel::CPtr<AutoXFadeCmd>(new AutoXFadeCmd(m_before, after)));
    if (HasAutoTransitions()) {
        FadeSounds();
    }
}

// A fade that was made here changes with the picture's, and goes with it. What somebody has chosen stays.
void AutoXFadeEdit::FadeSounds() {
    std::map<CTransition*, CTDur> lengths;
    for (const auto& [fade, wasMade] : m_soundFades) {
        if (wasMade && !fade->IsOverlap() && fade->GetOwnerObject()->GetTimeObject()->GetParent()) {
            lengths[fade] = 0;
        }
    }
    for (const auto& [fade, length] : GetSoundFades()) {
        if (lengths.contains(fade) || (!m_soundFades.contains(fade) && fade->GetDuration() == 0)) {
            lengths[fade] = length;
        }
    }
    for (const auto& [fade, length] : lengths) {
        const Kernel::CPtr<TransitionDurationCmd> change = new TransitionDurationCmd(TransitionSelection(*fade));
        change->SetDuration(length);
        m_transaction.Do(change);
    }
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
