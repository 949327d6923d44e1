#pragma once

// Edits a copy of the pen that outlines letters: its width, in thousandths of a point, its fill, and whether it lies
// behind them.

#include "engine/text/BrushPen.h"
#include "platform/uikit/HotButtonBar.h"
#include "ui/controls/FillButton.h"
#include "ui/fills/DialogWithHelp.h"
#include "ui/fills/FillFields.h"

class CLineStyleDlg : public DialogWithHelp {
public:
    explicit CLineStyleDlg(const OrvanAV::CPen& pen); // one that draws nothing becomes a black line without width
    const OrvanAV::CPen& GetPen() const { return m_pen; }

private:
    bool OnInitDialog() override;
    void OnHScroll(UINT code, UINT position, CScrollBar* bar);
    void OnWeight();
    void OnBehindFill();
    void OnFill();
    DECLARE_MESSAGE_MAP()

    void UpdateControls();

    OrvanAV::CPen m_pen; // always has a fill and a solid style
    CSizeSlider m_slider;
    OUIFlatUnitCombo m_weight;
    OUIHotButtonBar m_fillBar;
    FillButton m_fill;
};
