#pragma once

// Asks for a name. OK waits until there is one.

#include "platform/windows/Dialog.h"

class CEntryNameDlg : public CDialog {
public:
    static constexpr UINT NameId = 1091; // of its field

    CEntryNameDlg(const CString& title, const CString& prompt, const CString& name, CWnd* parent = nullptr);
    const CString& GetName() const { return m_name; } // without blanks at its ends

private:
    bool OnInitDialog() override;
    void OnOK() override;
    void OnChanged();

    const CString m_title;
    const CString m_prompt;
    CString m_name;

    DECLARE_MESSAGE_MAP()
};
