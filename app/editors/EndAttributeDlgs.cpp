#include "app/editors/EndAttributeDlgs.h"

#include "app/document/CmdStack.h"
#include "app/document/KestravaDoc.h"
#include "app/document/SourceRangeMap.h"
#include "app/editors/ChoosePresets.h"
#include "app/edits/AnimationCmds.h"
#include "app/edits/ReplaceCmds.h"
#include "app/program/MainWindow.h"
#include "app/storyboard/Storyboard.h"
#include "ui/program/Ids.h"
#include "ui/program/Program.h"

using namespace OrvanAV;
using namespace Timeline;

namespace {

enum : UINT { DurationId = 100, InterpolationId = 102, ApplyToAllId = 103 };

template<class Get>
auto GetShared(const std::vector<const EndAttribute*>& ends, Get get) {
    using Shared = std::optional<decltype(get(*ends.front()))>;
    const Shared first = ends.empty() ? Shared() : get(*ends.front());
    const bool isShared = std::ranges::all_of(ends, [&](const EndAttribute* end) { return get(*end) == first; });
    return isShared ? first : Shared();
}

} // namespace

void ShowDuration(CTimeLabelSpinEdit& field, const std::vector<const EndAttribute*>& ends) {
    const auto duration = GetShared(ends, [](const EndAttribute& end) { return end.GetTimelineRange().Size(); });
    if (duration) {
        field.SetValue(CTPos(*duration));
    } else {
        field.ClearValue();
    }
}

// --- EndAttributeDlg -------------------------------------------------------------------------------------------------
BEGIN_MESSAGE_MAP(EndAttributeDlg, BaseEnvelopeDlg)
ON_CONTROL(CN_VALUE_CHANGED, DurationId, OnDurationChange)
ON_CONTROL(CN_COMBO_CHOSEN, InterpolationId, OnInterpolationChange)
END_MESSAGE_MAP()

EndAttributeDlg::EndAttributeDlg(UINT headingId) : BaseEnvelopeDlg(headingId, 88), m_duration(EditorText::Duration) {
    m_section.AddItem(m_duration, DurationId);
    m_section.AddItem(m_interpolation, InterpolationId);
}

Timeline::CEnvelope* EndAttributeDlg::GetEnvelope() const {
    const std::vector<const EndAttribute*> ends = GetEnds();
    return ends.size() == 1 ? ends.front()->GetEnvelope() : nullptr;
}

void EndAttributeDlg::UpdateControls() {
    BaseEnvelopeDlg::UpdateControls();
    ShowDuration(m_duration, GetEnds());
    m_interpolation.SetValue(GetShared(GetEnds(), [](const EndAttribute& end) { return end.GetMode(); }));
}

void EndAttributeDlg::OnDurationChange() {
    SetDuration(CTDur(m_duration.GetValue()));
}

void EndAttributeDlg::OnInterpolationChange() {
    if (const std::optional<KeyInterpolation> curve = m_interpolation.GetValue()) {
        SetInterpolation(*curve);
    }
}

// --- TransitionDlg ---------------------------------------------------------------------------------------------------
IMPLEMENT_DYNAMIC(TransitionDlg, BaseEnvelopeDlg)

BEGIN_MESSAGE_MAP(TransitionDlg, EndAttributeDlg)
ON_COMMAND(ApplyToAllId, OnApplyToAll)
END_MESSAGE_MAP()

TransitionDlg::TransitionDlg() : EndAttributeDlg(EditorText::Transition), m_applyToAll(EditorText::ApplyToAll) {
    m_section.AddItem(m_applyToAll, ApplyToAllId);
}

void TransitionDlg::GetContextCommands(std::vector<UINT>& commands) const {
    commands.push_back(ID_TRANSITION_GALLERY);
}

std::vector<const EndAttribute*> TransitionDlg::GetEnds() const {
    return {m_transitions.begin(), m_transitions.end()};
}

CString TransitionDlg::GetName() const {
    return m_transitions.GetSingle() ? NameWithKind(m_transitions.GetSingle()->GetName()) : CString();
}

bool TransitionDlg::CanUseGallery() const {
    return std::ranges::all_of(m_transitions, &CTransition::IsVideo);
}

void TransitionDlg::UpdateControls() {
    EndAttributeDlg::UpdateControls();
    m_interpolation.SetHidden(IsStoryboardMode());
    m_duration.EnableControls(std::ranges::all_of(m_transitions, [](const CTransition* transition) {
        return !transition->IsOverlap() || (IsStoryboardMode() && !transition->IsOut());
    }));
    const CTimeObject* const clip = m_transitions.GetOwner();
    m_applyToAll.EnableControls(clip && (clip->GetLeftSibling() || clip->GetRightSibling()));
}

void TransitionDlg::SetDuration(CTDur duration) {
    if (IsStoryboardMode()) { // the clips move
        Storyboard::SetTransitionDuration(m_transitions, duration);
        return Refresh();
    }
    auto* const change = new TransitionDurationCmd(m_transitions);
    change->SetDuration(duration);
    ExecuteCmd(change);
}

void TransitionDlg::SetInterpolation(KeyInterpolation curve) {
    ExecuteCmd(new TransitionInterCmd(m_transitions, curve));
}

void TransitionDlg::OnGallery() {
    ChooseTransition(m_transitions);
}

// The other transitions at the same end of a clip become like it. In a film of plain cuts, these get it.
void TransitionDlg::OnApplyToAll() {
    const CTransition& model = *m_transitions.GetSingle();
    const SourceRangeMap clips(static_cast<const CTrack&>(*model.GetOwnerObject()->GetParent()));
    const CSource* const outermost = (model.IsOut() ? std::prev(clips.end()) : clips.begin())->source;
    TransitionSelection seen, cuts;
    for (const auto& [range, clip] : clips) {
        CTransition* const other = clip->GetTransition(model.IsOut());
        if (other != &model && other->GetDuration() != 0) {
            seen.Add(other);
        } else if (other != &model && clip != outermost) { // it would begin or end with black
            cuts.Add(other);
        }
    }
    CmdTransaction transaction(GetOpenDocument(), LoadResourceString(EditorText::ApplyToAll));
    if (!seen.IsEmpty()) {
        transaction.Do(new ChangeTransitionCmd(seen, &model, ChangeTransitionCmd::KeepDuration));
    } else if (IsStoryboardMode()) {
        Storyboard::MakeOverlaps(cuts);
        transaction.Do(new ChangeTransitionCmd(cuts, &model, ChangeTransitionCmd::KeepDuration));
    } else if (!cuts.IsEmpty()) {
        transaction.Do(new ChangeTransitionCmd(cuts, &model, ChangeTransitionCmd::NewDuration));
    }
}

// --- AnimationDlg ----------------------------------------------------------------------------------------------------
IMPLEMENT_DYNAMIC(AnimationDlg, BaseEnvelopeDlg)

AnimationDlg::AnimationDlg() : EndAttributeDlg(EditorText::Animation) {}

void AnimationDlg::SetDuration(CTDur duration) {
    auto* const change = new AnimationDurationCmd(AnimationSelection(*m_animation));
    change->SetDuration(duration);
    ExecuteCmd(change);
}

void AnimationDlg::SetInterpolation(KeyInterpolation curve) {
    ExecuteCmd(new AnimationInterCmd(*m_animation, curve));
}

void AnimationDlg::OnGallery() {
    ChooseAnimationInstead(*m_animation);
}
