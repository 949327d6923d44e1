// The commands that open a chooser: for an effect, an envelope, a transition, an animation.

#include "app/editors/ChoosePresets.h"
#include "app/edits/Selected.h"
#include "app/panes/ChooserDlg.h"
#include "app/shell/PasteInsert.h"
#include "ui/program/BaseCmdTarget.h"
#include "ui/program/Ids.h"
#include "ui/program/Program.h"

using namespace Timeline;

namespace {

template<class Kind, class Object>
bool CanInsert() {
    Object any;
    return PasteInsert(Kind(any), true);
}

// The envelopes of the selected object, or of the object to which a selected attribute belongs; or null.
const CEnvelopeGroup* GetSelectedEnvelopes() {
    struct : CVisitor {
        Visit_Result VisitMediaObject(CMediaObject* object) override { return Take(object); }
        Visit_Result VisitOwnable(COwnable* attribute) override { return Take(attribute->GetMediaObject()); }
        Visit_Result Take(const CMediaObject* object) {
            envelopes = object ? object->GetEnvelopeGroup() : nullptr;
            return envelopes ? Visit_Stop : Visit_Continue;
        }
        const CEnvelopeGroup* envelopes = nullptr;
    } found;
    if (const Selection* const selection = GetSelected()) {
        selection->Traverse(found);
    }
    return found.envelopes;
}

class PresetCmdTarget : public BaseCmdTarget {
    void OnInsertEffect(UINT command) {
        if (CEffectChooserDlg dialog(command == ID_INSERT_AUDIO_EFFECT); dialog.DoModal() == IDOK) {
            PasteInsert(dialog.GetChosen(), false);
        }
    }
    void OnUpdateInsertEffect(CCmdUI* item) {
        const bool audio = item->m_nID == ID_INSERT_AUDIO_EFFECT;
        item->Enable(CEffectChooserDlg::HasEffects(audio) &&
                     (audio ? CanInsert<EffectGroupSelection, CAudioEffectGroup>()
                            : CanInsert<EffectGroupSelection, CVideoEffectGroup2>()));
    }

    void OnApplyEnvelope() {
        const CEnvelopeGroup& envelopes = *GetSelectedEnvelopes();
        CEnvelopeChooserDlg dialog([&](const Timeline::CEnvelope& envelope) { return envelopes.CanAccept(envelope); });
        if (dialog.DoModal() == IDOK && !PasteInsert(dialog.GetChosen(), false)) {
            SayImpossible();
        }
    }
    void OnUpdateApplyEnvelope(CCmdUI* item) {
        item->Enable(GetSelectedEnvelopes() && (CanInsert<NodeEnvSelection, COpacityEnvelope>() ||
                                                CanInsert<NodeEnvSelection, Timeline::CVolumeEnvelope>()));
    }

    void OnReplaceTransition() { ChooseTransition(*GetSelectedAs<TransitionSelection>()); }
    void OnUpdateReplaceTransition(CCmdUI* item) {
        const auto* const transitions = GetSelectedAs<TransitionSelection>();
        item->Enable(transitions && std::ranges::any_of(*transitions, &CTransition::IsVideo));
    }

    // The preview shows a selected title at rest, except beside the page of its animations.
    void OnSetAnimation(UINT command) {
        if (ChooseAnimation(GetSelectedTexts(), command == ID_SET_OUT_ANIMATION)) {
            SendCommand(ID_SHOW_ANIMATIONS);
        }
    }
    void OnUpdateSetAnimation(CCmdUI* item) { item->Enable(!GetSelectedTexts().IsEmpty()); }

    DECLARE_MESSAGE_MAP()
};

BEGIN_MESSAGE_MAP(PresetCmdTarget, BaseCmdTarget)
ON_COMMAND_AND_UPDATE(ID_INSERT_VIDEO_EFFECT, InsertEffect)
ON_COMMAND_AND_UPDATE(ID_INSERT_AUDIO_EFFECT, InsertEffect)
ON_COMMAND_AND_UPDATE(ID_APPLY_ENVELOPE, ApplyEnvelope)
ON_COMMAND_AND_UPDATE(ID_TRANSITION_REPLACE, ReplaceTransition)
ON_COMMAND_AND_UPDATE(ID_TRANSITION_GALLERY, ReplaceTransition)
ON_COMMAND_AND_UPDATE(ID_SET_IN_ANIMATION, SetAnimation)
ON_COMMAND_AND_UPDATE(ID_SET_OUT_ANIMATION, SetAnimation)
END_MESSAGE_MAP()

const BaseCmdTarget::Add<PresetCmdTarget> add(BaseCmdTarget::Insert);

} // namespace
