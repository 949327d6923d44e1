#pragma once

// The pages "Format" and "Animation" of selected texts and titles.

#include "app/document/Selections.h"
#include "app/editors/EditorButton.h"
#include "app/editors/EmbeddedParams.h"
#include "app/preview/TextDoravaBar.h"
#include "ui/rows/MappedCtrls.h"
#include "ui/rows/PropSection.h"

// Its bar follows what is selected by itself.
class TextFormatDlg : public PropDlg {
    DECLARE_DYNAMIC(TextFormatDlg)
public:
    TextFormatDlg();
    void AddObject(Timeline::CDrawObject*) {}
    void MergeFrom(PropDlg&) override {}
    void OnIdleUpdate() override { m_bar.UpdateFromSelection(); }

private:
    void InitControls() override;

    CTextDoravaBar m_bar;
    CGenericDlgCtrl m_barItem;
};

class TextObjectAnimationDlg : public PropDlg {
    DECLARE_DYNAMIC(TextObjectAnimationDlg)
public:
    TextObjectAnimationDlg();
    void AddObject(Timeline::CDrawObject* object) { m_objects.Add(object); }
    void MergeFrom(PropDlg& other) override { m_objects = static_cast<TextObjectAnimationDlg&>(other).m_objects; }
    void OnActivate(bool current) override;

private:
    // For one end of the texts.
    struct Panel {
        explicit Panel(bool out);
        void Show(const AnimationSelection& animations, CWnd& dialog);

        const UINT titleId;
        CPropSection section;
        CHorzContainer buttons;
        EditorButton gallery, reset, select;
        CTimeLabelSpinEdit duration;
        EmbeddedParams parameters;
    };

    AnimationSelection GetAnimations(bool out) const;
    void UpdateControls() override;

    void OnGallery(UINT id);
    void OnReset(UINT id);
    void OnSelect(UINT id);
    void OnInDuration() { SetDuration(false); }
    void OnOutDuration() { SetDuration(true); }
    void SetDuration(bool out);
    DECLARE_MESSAGE_MAP()

    DrawObjectSelection m_objects;
    Panel m_panels[2]{Panel(false), Panel(true)};
};
