#pragma once

// The picture that says which version this is. A click anywhere closes it.

#include "platform/windows/Dialog.h"

class AboutDlg : public CDialog {
public:
    AboutDlg();

private:
    bool OnInitDialog() override;
    bool OnEraseBkgnd(CDC* dc);
    void OnLButtonDown(UINT, CPoint) { OnOK(); }
    DECLARE_MESSAGE_MAP()
};
