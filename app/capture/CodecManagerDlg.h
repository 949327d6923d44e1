#pragma once

// Which installed decoder reads which codec. The topmost of a codec is tried first; without one the program's own is
// used. Those that have ended the program stand below, and are tried again once they are removed.

#include "engine/mining/DecoderManager.h"
#include "platform/windows/Dialog.h"
#include "platform/windows/ListCtrl.h"

class CCodecManagerDlg : public CDialog {
public:
    explicit CCodecManagerDlg(CWnd* parent);

private:
    using Choice = OrvanAV::CDecoderManager::Choice;
    struct Row {
        CString codec; // empty: it has ended the program
        Choice choice;
    };

    void DoDataExchange(CDataExchange* exchange) override;
    bool OnInitDialog() override;
    void OnOK() override; // the choices hold from now on
    void OnAdd();         // all that could read a file
    void OnMove(int step);
    void OnUp() { OnMove(-1); }
    void OnDown() { OnMove(1); }
    void OnRemove();
    void ShowState();
    DECLARE_MESSAGE_MAP()

    void ShowRows(int selected);
    bool CanMove(int row, int step) const; // only among those of one codec

    CListCtrl m_list;
    std::vector<Row> m_rows;
};
