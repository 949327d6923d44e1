#pragma once

// Edits all of one gradient, of colours or of transparency: its type, its stops, and what each stop holds.

#include "ui/fills/DialogWithHelp.h"
#include "ui/fills/FillFields.h"
#include "ui/fills/FillSwatch.h"
#include "ui/fills/GradientBar.h"

class GradientEditDlg : public DialogWithHelp {
public:
    explicit GradientEditDlg(const OrvanGDI::CFillGradient& gradient, CWnd* parent = nullptr, bool linearOnly = false);
    const OrvanGDI::CFillGradient& GetGradient() const { return *m_gradient; }

private:
    bool OnInitDialog() override;
    void OnType();
    void OnLocation();
    void OnTransparency();
    void OnTint();
    void OnSwatch();
    void OnMoreColours();
    void Refresh();
    DECLARE_MESSAGE_MAP()

    void ShowGradient(); // all but the fields, in which the user may be typing
    void SetColour(const OrvanGDI::CColour& colour);
    const OrvanGDI::CColour& GetColour() const { return m_bar.GetCurrentStop().GetColour(); }

    Cloned<OrvanGDI::CFillGradient> m_gradient;
    const bool m_linearOnly;
    GradientBar m_bar;
    FillPreview m_preview, m_colour;
    FillSwatch m_swatches;
    GradientTypeCombo m_type;
    CTintComboCtrl m_tint;
    PercentField m_location, m_transparency;
};

// With the dialog for any colour. The tint stays out of it, and is kept. False: cancelled.
bool AskForColour(OrvanGDI::CColour& colour);
