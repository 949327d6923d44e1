#include "app/editors/ChoosePresets.h"

#include "app/document/KestravaDoc.h"
#include "app/editors/Texts.h"
#include "app/edits/DeleteCmds.h"
#include "app/edits/InsertCmds.h"
#include "app/edits/ReplaceCmds.h"
#include "app/edits/Selected.h"
#include "app/edits/Texts.h"
#include "app/panes/ChooserDlg.h"
#include "app/panes/GalleriesPane.h"
#include "app/program/MainWindow.h"
#include "app/storyboard/Storyboard.h"
#include "ui/program/Program.h"

using namespace Timeline;

namespace {

void ExecuteAndSelect(const Kernel::CPtr<CKestravaCmd>& command) {
    if (ExecuteCmd(command, GetOpenDocument())) {
        SelectAndNotify(command->CreateResultSelection());
    }
}

CEffect* InsertEffect(const Selection& preset, CEffectGroup& group, CEffectBase* before) {
    const Kernel::CPtr<InsertEffectCmd> insert = new InsertEffectCmd(preset, false, true, &group);
    insert->SetInsertBefore(before);
    ExecuteCmd(insert, GetOpenDocument());
    return static_cast<const EffectSelection&>(*insert->CreateResultSelection()).GetSingle();
}

} // namespace

// The new ones last as long as the old ones, unless those are not seen at all.
void ChooseTransition(TransitionSelection transitions) {
    if (CTransitionChooserDlg dialog; dialog.DoModal() == IDOK) {
        const CmdTransaction transaction(GetOpenDocument(), LoadResourceString(Text_ReplaceTransition));
        if (IsStoryboardMode()) {
            Storyboard::MakeOverlaps(transitions);
        }
        const bool areSeen = std::ranges::any_of(transitions, [](auto* one) { return one->GetDuration() != 0; });
        const auto mode = areSeen ? ChangeTransitionCmd::KeepDuration : ChangeTransitionCmd::NewDuration;
        ExecuteAndSelect(new ChangeTransitionCmd(transitions, &dialog.GetTransition(), mode));
    }
}

void ChooseAnimationInstead(CAnimation& animation) {
    if (CAnimationChooserDlg dialog; dialog.DoModal() == IDOK) {
        ExecuteAndSelect(new ChangeAnimationCmd(&animation, &dialog.GetAnimation(), false));
    }
}

void ChooseEnvelopeInstead(Timeline::CEnvelope& envelope) {
    if (CEnvelopeChooserDlg dialog(envelope.GetKindName()); dialog.DoModal() == IDOK) {
        ExecuteAndSelect(new ChangeEnvelopeCmd(envelope, &dialog.GetEnvelope(), true, false));
    }
}

bool ChooseAnimation(DrawObjectSelection objects, bool out) {
    CAnimationChooserDlg dialog;
    if (dialog.DoModal() != IDOK) {
        return false;
    }
    SetAnimation(objects, out, &dialog.GetAnimation());
    return true;
}

void SetAnimation(DrawObjectSelection objects, bool out, const CAnimation* animation) {
    CmdTransaction transaction(GetOpenDocument(), {});
    for (CDrawObject* object : objects) {
        transaction.Do(new ChangeAnimationCmd(object, out, animation, !animation));
    }
}

void ChooseEffect(CEffectGroup& group) {
    if (CEffectChooserDlg dialog(group.IsAudio()); dialog.DoModal() == IDOK) {
        InsertEffect(dialog.GetChosen(), group, nullptr);
    }
}

CEffect* ChooseEffectInstead(CEffect& effect) {
    CEffectChooserDlg dialog(effect.IsAudio());
    if (dialog.DoModal() != IDOK) {
        return nullptr;
    }
    auto& group = static_cast<CEffectGroup&>(*effect.GetParent());
    CEffectBase* const next = effect.GetRightSibling();
    CmdTransaction transaction(GetOpenDocument(), LoadResourceString(EditorText::ReplaceEffect));
    transaction.Do(new DeleteEffectCmd(EffectSelection(effect)));
    return InsertEffect(dialog.GetChosen(), group, next);
}

bool HasGalleryCategory(const Timeline::CEnvelope& envelope) {
    return GetGalleriesPane()->HasCategory(envelope.GetKindName());
}
