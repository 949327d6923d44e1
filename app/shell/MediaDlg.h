#pragma once

// Lists the files that the film's clips come from.

#include "platform/windows/Dialog.h"

class CKestravaTimeline;

class CMediaDlg : public CDialog {
public:
    explicit CMediaDlg(CKestravaTimeline& timeline);
    const CString& GetText() const { return m_text; } // each file once, on a line of its own

private:
    void DoDataExchange(CDataExchange* exchange) override;
    void OnCopyText();

    CString m_text;

    DECLARE_MESSAGE_MAP()
};
