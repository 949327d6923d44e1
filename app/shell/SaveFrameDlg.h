#pragma once

// Asks how and where the picture at the caret shall be saved, and remembers the choices.

#include "ui/fills/DialogWithHelp.h"

class CSaveFrameDlg : public DialogWithHelp {
public:
    CSaveFrameDlg();

    // After OK
    CString path;
    const char* GetFormat() const; // "png"
    bool isTransparent;
    bool stretchesPixels = true;
    bool addsToMedia;

private:
    bool OnInitDialog() override;
    void DoDataExchange(CDataExchange* exchange) override;
    void OnOK() override;
    void OnFormat();
    void OnPathEdited();
    void OnTransparent();
    void OnBrowse();

    void ShowTransparent();
    void ProposePath();

    CComboBox m_formats;
    int m_format;
    bool m_wantsTransparent; // also while the format cannot
    CString m_folder;
    bool m_isProposed = true; // the user has not touched the name

    DECLARE_MESSAGE_MAP()
};
