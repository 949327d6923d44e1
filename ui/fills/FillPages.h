#pragma once

// The pages of the dialogs for fills and for transparencies. Each edits a copy of its own.

#include "platform/windows/Dialog.h"
#include "ui/controls/ColourControls.h"
#include "ui/fills/FillFields.h"
#include "ui/fills/FillPreview.h"
#include "ui/fills/FillSwatch.h"

class CBaseFillPage : public CDialog {
public:
    bool Create(CWnd* parent) { return CDialog::Create(m_templateId, parent); }

    const OrvanGDI::CFill& GetObject() const { return *m_object; }
    void SetObject(const OrvanGDI::CFill& object); // of a kind that the page can show

    virtual FillSwatch* GetSwatchWindow() { return nullptr; } // null: nothing can be added to a gallery
    virtual bool CanEdit() const { return true; }
    virtual void Edit() {} // in a dialog that can do more

protected:
    CBaseFillPage(UINT templateId, const OrvanGDI::CFill& object, FillPreview::ToolMode tool)
        : CDialog(templateId), m_object(object), m_preview(tool) {}

    bool OnInitDialog() final;
    virtual void InitControls() = 0;
    virtual void Refresh() = 0; // all but the preview

    Cloned<OrvanGDI::CFill> m_object;
    FillPreview m_preview;
};

// One colour, or none.
class CFillDlgSolid : public CBaseFillPage {
public:
    CFillDlgSolid();
    FillSwatch* GetSwatchWindow() override { return &m_swatches; }
    void Edit() override;

private:
    void InitControls() override;
    void Refresh() override;
    void OnSwatch();
    void OnTint();
    void OnHovered();
    void OnPicked();
    DECLARE_MESSAGE_MAP()

    FillSwatch m_swatches;
    CTintComboCtrl m_tint;
    CEyedropperCtrl m_eyedropper;
};

// One level of transparency.
class TransDlgSolid : public CBaseFillPage {
public:
    TransDlgSolid();
    bool CanEdit() const override { return false; }

private:
    void InitControls() override;
    void Refresh() override;
    void OnHScroll(UINT code, UINT position, CScrollBar* bar);
    void OnTyped();
    DECLARE_MESSAGE_MAP()

    void SetPercent(int percent);

    CSliderCtrl m_slider;
    PercentField m_percent;
};

// Edits a gradient, of colours or of transparency, which has no stops at first.
class CFillDlgGradient : public CBaseFillPage {
public:
    explicit CFillDlgGradient(bool transparency);
    const OrvanGDI::CFillGradient& GetGradient() const { return static_cast<OrvanGDI::CFillGradient&>(*m_object); }
    FillSwatch* GetSwatchWindow() override { return &m_swatches; }
    void Edit() override;

private:
    void InitControls() override;
    void Refresh() override;
    void OnSwatch();
    void OnType();
    void OnTint();
    void OnZoom(UINT id);
    void OnDragged() { SetObject(m_preview.GetFill()); }
    DECLARE_MESSAGE_MAP()

    FillSwatch m_swatches;
    GradientTypeCombo m_type;
    CTintComboCtrl m_tint; // transparencies have none
    int m_zoomDivisor = 1;
};
