#pragma once

// Asks which of the blank discs in the drives is meant.

#include "platform/discs/BurnEngine.h"
#include "platform/windows/Dialog.h"

class CDetectMediaDlg : public CDialog {
public:
    CDetectMediaDlg(bool isDvd, CWnd* parent);

    bool OnInitDialog() override;
    void OnOK() override;
    ULONGLONG GetCapacity() const { return m_chosen; } // in bytes

private:
    const bool m_isDvd;
    CListBox m_media;
    std::vector<ULONGLONG> m_capacities; // as listed
    ULONGLONG m_chosen = 0;
};
