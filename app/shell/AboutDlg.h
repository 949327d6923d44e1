#pragma once

// Shows the program's picture and its version.

#include "platform/windows/Dialog.h"

class AboutDlgBase : public CDialog {
protected:
    explicit AboutDlgBase(UINT templateId) : CDialog(templateId) {}
    bool OnInitDialog() override;
    virtual CString GetMessage() const = 0; // below the version

private:
    bool OnEraseBkgnd(CDC* dc);
    DECLARE_MESSAGE_MAP()
};

// A click anywhere closes it.
class AboutDlg : public AboutDlgBase {
public:
    AboutDlg();

private:
    CString GetMessage() const override;
    void OnLButtonDown(UINT, CPoint) { OnOK(); }
    DECLARE_MESSAGE_MAP()
};
