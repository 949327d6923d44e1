#pragma once

// Asks for a name; an empty one is not taken.

#include "platform/windows/Dialog.h"

class CRenameDialog : public CDialog {
public:
    CRenameDialog(const CString& caption, const CString& name);
    const CString& GetName() const { return m_name; }

    bool OnInitDialog() override;
    void DoDataExchange(CDataExchange* exchange) override;

private:
    void OnChange();

    const CString m_caption;
    CString m_name;

    DECLARE_MESSAGE_MAP()
};
