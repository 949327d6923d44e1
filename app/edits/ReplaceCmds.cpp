#include "app/edits/ReplaceCmds.h"

#include "app/document/CropAspect.h"
#include "app/document/Hints.h"
#include "app/document/SelectionCreators.h"
#include "app/edits/SelectionHolder.h"
#include "app/edits/Texts.h"
#include "ui/program/AppAttributesMgr.h"
#include "ui/program/Program.h"

#include <ranges>

using namespace OrvanAV;
using namespace Timeline;

namespace {

// Lengths as they are in the source's owner become those of the new owner.
CTimeXForm GetScale(const COwnable* source, const CTimeObject& target) {
    const CTimeObject* const owner = source ? source->GetOwnerObject() : nullptr;
    return {(owner ? owner->GetTimelineXForm().GetScale() : 1) / target.GetTimelineXForm().GetScale(), 0};
}

CTDur GetDurationSetting(const char16_t* name) {
    return CTDur(GetAppAttributesMgr().GetLongLong(name));
}

void ScaleKeys(EndAttribute& end, const CTimeXForm& scale) {
    if (end.GetEnvelope()) {
        end.GetEnvelope()->TransformTimes(scale);
    }
}

void FitKeys(EndAttribute& end) {
    if (end.GetEnvelope()) {
        end.GetEnvelope()->FitToOwner();
    }
}

} // namespace

// --- Transitions -----------------------------------------------------------------------------------------------------
ChangeTransitionCmd::ChangeTransitionCmd(const TransitionSelection& replaced, const CTransition* source,
                                         DurationMode mode) {
    for (const CTransition* old : replaced) {
        auto* const clip = dynamic_cast<CSource*>(old->GetOwnerObject());
        if (!clip || (source && source->IsVideo() != old->IsVideo())) {
            continue;
        }
        const CTimeXForm scale = GetScale(source, *clip);
        std::unique_ptr<CTransition> fresh = source ? source->Clone() : clip->CreateTransition();
        CTDur duration = old->GetDuration();
        if (mode == NoDuration && !old->IsOverlap()) {
            duration = 0;
        } else if (mode == NewDuration && !old->IsOverlap()) {
            duration = source && source->GetDuration() != 0
                           ? scale.ApplyTo(source->GetDuration(), Round_HalfUp)
                           : GetScale(nullptr, *clip).ApplyTo(GetDurationSetting(u"Overlap Duration"), Round_HalfUp);
        }
        fresh->SetDuration(duration);
        ScaleKeys(*fresh, scale);
        m_places.push_back({clip, old->IsOut(), std::move(fresh)});
        m_owners.Add(clip);
    }
}

CString ChangeTransitionCmd::GetDescription(int) const {
    return LoadResourceString(Text_ReplaceTransition);
}

std::unique_ptr<Selection> ChangeTransitionCmd::CreateResultSelection() const {
    auto fresh = std::make_unique<TransitionSelection>();
    for (const Place& place : m_places) {
        fresh->Add(place.clip->GetTransition(place.out));
    }
    return fresh;
}

void ChangeTransitionCmd::Change() {
    Exchange();
    for (const Place& place : m_places) {
        FitKeys(*place.clip->GetTransition(place.out));
    }
}

void ChangeTransitionCmd::Exchange() {
    for (Place& place : m_places) {
        place.other = place.clip->SetTransition(std::move(place.other), place.out);
    }
}

void ChangeTransitionCmd::TellBefore() const {
    Unselect(*CreateResultSelection()); // those that are about to go
    Notify(Hint_BeforeChange);
}
void ChangeTransitionCmd::TellAfter() const {
    Notify(Hint_AfterChange);
    Notify(Hint_RowsChanged);
}

// --- Animations ------------------------------------------------------------------------------------------------------
ChangeAnimationCmd::ChangeAnimationCmd(CAnimation* replaced, const CAnimation* source, bool ignoreCurrentDuration)
    : ChangeAnimationCmd(dynamic_cast<CDrawObject*>(replaced->GetOwnerObject()), replaced->IsOut(), source,
                         ignoreCurrentDuration) {}

ChangeAnimationCmd::ChangeAnimationCmd(CDrawObject* object, bool out, const CAnimation* source,
                                       bool ignoreCurrentDuration)
    : m_object(dynamic_cast<CTextObject*>(object)), m_out(out) {
    if (!m_object) {
        return;
    }
    m_selection.Add(m_object);
    const CAnimation* const current = m_object->GetAnimation(out);
    const CTimeXForm scale = GetScale(source, *m_object);
    CTDur duration = current && !ignoreCurrentDuration ? current->GetDuration() : CTDur(0);
    if (source && duration == 0) {
        duration = scale.ApplyTo(source->GetDuration(), Round_HalfUp);
    }
    if (duration == 0 && !ignoreCurrentDuration) {
        duration = GetScale(nullptr, *m_object).ApplyTo(GetDurationSetting(u"Animation Duration"), Round_HalfUp);
    }
    m_other = source ? source->Clone() : m_object->CreateDefaultAnimation();
    m_other->SetDuration(duration);
    if (!out && m_other->IsOut()) {
        m_other->SetOut(false); // else it would play at the end
    }
    ScaleKeys(*m_other, scale);
}

ChangeAnimationCmd::~ChangeAnimationCmd() = default;

CString ChangeAnimationCmd::GetDescription(int) const {
    return LoadResourceString(Text_ReplaceAnimation);
}

std::unique_ptr<Selection> ChangeAnimationCmd::CreateResultSelection() const {
    CAnimation* const animation = m_object ? m_object->GetAnimation(m_out) : nullptr;
    return animation ? std::make_unique<AnimationSelection>(*animation) : nullptr;
}

void ChangeAnimationCmd::Change() {
    Exchange();
    if (m_object && m_object->GetAnimation(m_out)) {
        FitKeys(*m_object->GetAnimation(m_out));
    }
}

void ChangeAnimationCmd::Exchange() {
    if (m_object) {
        m_other = m_object->SetAnimation(std::move(m_other), m_out);
    }
}

void ChangeAnimationCmd::TellBefore() const {
    if (const std::unique_ptr<Selection> old = CreateResultSelection()) {
        Unselect(*old);
    }
    if (m_object) {
        Notify(Hint_BeforeChange);
    }
}

void ChangeAnimationCmd::TellAfter() const {
    if (m_object) {
        Notify(Hint_AnimationReplaced);
        Notify(Hint_AfterChange);
        Notify(Hint_RowsChanged);
    }
}

// --- Envelopes -------------------------------------------------------------------------------------------------------
// An upright film shows less than half of a wide picture, so "from all of it to half" would stand still. Then these are
// parts of what it can show.
static void KeepMoving(CKeyframeEnvelope& crop, const CVideoFileSource& clip) {
    const CropAspect aspect(clip);
    const auto getKey = [&](int key) { return dynamic_cast<const CCropParams&>(*crop.GetKeyParams(key)); };
    const CCropParams first = getKey(0);
    const O2DDblRect shown = aspect.GetSrcRect(first);
    const auto keys = std::views::iota(0, crop.GetKeyCount());
    if (std::ranges::all_of(keys, [&](int key) { return aspect.GetSrcRect(getKey(key)) == shown; }) &&
        !std::ranges::all_of(keys, [&](int key) { return getKey(key).IsEqual(first); })) {
        for (const int key : keys) {
            CCropParams closer = getKey(key);
            closer.SetArea(closer.GetArea() * shown.Width() * shown.Height());
            crop.SetKeyParams(key, closer);
        }
    }
}

ChangeEnvelopeCmd::ChangeEnvelopeCmd(Timeline::CEnvelope& target, const Timeline::CEnvelope* source, bool relative,
                                     bool paste)
    : m_target(target), m_source(source ? source->Clone() : nullptr), m_relative(relative), m_paste(paste),
      m_keys(target), m_muted(target.IsMuted()), m_selection(SelectionOf(target)) {}

CString ChangeEnvelopeCmd::GetDescription(int) const {
    return LoadResourceString(m_paste ? Text_PasteKeys : Text_ReplaceEnvelope);
}

bool ChangeEnvelopeCmd::IsValid() const {
    return !m_source || m_target.MergeKeys(*m_source, m_paste, true);
}

void ChangeEnvelopeCmd::Change() {
    if (!m_source) {
        m_target.Reset(m_target.GetAttributeRange().GetLeft());
        m_target.SetMuted(false);
        return;
    }
    if (const CTimeObject* const owner = m_target.GetTimeObject()) {
        const bool fromClip = m_pastePosition >= 0 && owner->IsSource();
        if (fromClip) {
            m_source->TransformTimes({1, -m_pastePosition.GetSamples()});
        }
        const CTimeXForm toTimeline = m_target.GetTimelineXForm();
        m_source->RetimeForTarget(*owner, fromClip || m_relative, &toTimeline);
        const auto* const clip = dynamic_cast<const CVideoFileSource*>(owner);
        if (auto* const crop = dynamic_cast<CCropEnvelope*>(m_source.get()); crop && clip && m_relative) {
            KeepMoving(*crop, *clip);
        }
    }
    m_target.MergeKeys(*m_source, m_paste, false);
    if (m_paste) {
        m_target.UpdateKeyOffsetsFromOwner();
    } else {
        m_target.FitToOwner();
        m_target.SetMuted(m_source->IsMuted());
    }
}

void ChangeEnvelopeCmd::Exchange() {
    m_keys.Exchange();
    const bool muted = m_target.IsMuted();
    m_target.SetMuted(m_muted);
    m_muted = muted;
}

void ChangeEnvelopeCmd::TellAfter() const {
    Notify(Hint_AfterChange);
    Notify(Hint_AttributeSelected);
}

// --- Settings of made pictures ---------------------------------------------------------------------------------------
ChangeProcSourceCmd::ChangeProcSourceCmd(CVideoProcSource& clip, const CVideoProcSource& source)
    : m_target(clip.GetParamsEnvelope()), m_source(source.GetParamsEnvelope()), m_keys(m_target), m_selection(clip) {
    m_source.TransformTimes({source.GetTimelineXForm().GetScale() / clip.GetTimelineXForm().GetScale(), 0});
}

CString ChangeProcSourceCmd::GetDescription(int) const {
    return LoadResourceString(Text_ReplaceProcSource);
}

bool ChangeProcSourceCmd::IsValid() const {
    return m_target.MergeKeys(m_source, false, true, nullptr);
}

void ChangeProcSourceCmd::Change() {
    m_target.MergeKeys(m_source, false, false, nullptr);
    m_target.FitToOwner();
}

void ChangeProcSourceCmd::TellAfter() const {
    Notify(Hint_AfterChange);
    SendHint(Hint_AttributeSelected, KeyframeEnvSelection(m_target));
}
