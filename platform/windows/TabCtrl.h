#pragma once

// A row of tabs. Its parent gets its id as a command when another is chosen, and shows what belongs to it.

#include "platform/windows/Wnd.h"

class CTabCtrl : public CWnd {
    DECLARE_DYNAMIC(CTabCtrl)
public:
    int AddItem(const CString& label); // answers its index
    int GetCurSel() const;             // -1: there are none
    void SetCurSel(int index);
};
