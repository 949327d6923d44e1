#pragma once

// What the program begins with, and what File > New shows, until the user switches it off: a new project, in the usual
// or the wide shape, one that exists, or the tutorials.

#include "platform/windows/Dialog.h"

class StartupWizard : public CDialog {
public:
    enum Result { Closed = 100, NewProject, Opened }; // or IDCANCEL, when it was closed from outside

    StartupWizard();
    int DoModal() override;

    CString m_strTemplate; // of the new project

private:
    // A flat tile with one word or two.
    class Tile : public CButton {
        void DrawItem(DRAWITEMSTRUCT* item) override;
    };

    bool OnInitDialog() override;
    void OnCancel() override { EndDialog(Closed); }
    bool OnEraseBkgnd(CDC* dc);
    void OnNew();
    void OnOpen();
    void OnWidescreen();
    void OnReuse() { m_bReuse = m_reuse.GetCheck(); }
    DECLARE_MESSAGE_MAP()

    Tile m_new, m_open, m_tutorials, m_close;
    CButton m_widescreen, m_reuse;
    CStatic m_format;
    bool m_bReuse = true;
};

bool CloseStartupWizard(); // false: it is not open, or stays until the dialog that it has opened is closed
