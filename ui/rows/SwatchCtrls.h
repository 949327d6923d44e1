#pragma once

// Controls of a property dialog that show a colour or a fill.

#include "ui/controls/ColourControls.h"
#include "ui/controls/FillButton.h"
#include "ui/rows/ImageButtonDlgCtrl.h"

class CColourRectDlgCtrl : public TDlgCtrl<CColourRect> {
public:
    CColourRectDlgCtrl() { SetSizes({60, RowHeight}, {SizeLimits::Unlimited, RowHeight}); }

private:
    bool CreateWnd(int id, CWnd* parent) override {
        return Create(ChildStyle | WS_TABSTOP, {}, parent, static_cast<UINT>(id));
    }
};

class CFillButtonDlgCtrl : public CHotButtonDlgCtrl {
public:
    explicit CFillButtonDlgCtrl(UINT tipsId, UINT textId = 0) : CHotButtonDlgCtrl(m_button, tipsId) { SetText(textId); }
    void SetFill(const OrvanGDI::CFill* fill) { m_button.SetFill(fill); }

private:
    FillButton m_button;
};
