#include "app/preview/NotifyControls.h"

namespace {

WPARAM Notification(const CWnd& control, ControlNotification what) {
    return MakeLong(control.GetDlgCtrlID(), what);
}

} // namespace

void NotifyParentOfChange(const CWnd& control, ControlNotification what) {
    if (const CWnd* const parent = control.GetParent()) {
        parent->SendMessage(WM_COMMAND, Notification(control, what), reinterpret_cast<LPARAM>(control.m_hWnd));
    }
}

BEGIN_MESSAGE_MAP(CNotifyCombo, CComboBox)
ON_CONTROL_REFLECT(CBN_KILLFOCUS, OnChosen)
ON_CONTROL_REFLECT(CBN_CLOSEUP, OnCloseUp)
END_MESSAGE_MAP()

// Posted: the box shows the chosen text only afterwards.
void CNotifyCombo::OnCloseUp() {
    if (GetCurSel() >= 0) {
        GetParent()->PostMessage(WM_COMMAND, Notification(*this, CN_COMBO_CHOSEN), reinterpret_cast<LPARAM>(m_hWnd));
    }
}

bool CNotifyCombo::PreTranslateMessage(MSG* message) {
    if (message->message == WM_KEYDOWN && message->wParam == VK_RETURN) {
        OnChosen();
        return true;
    }
    return CComboBox::PreTranslateMessage(message);
}

BEGIN_MESSAGE_MAP(CNotifyList, CListBox)
ON_CONTROL_REFLECT(LBN_SELCHANGE, OnSelChange)
END_MESSAGE_MAP()

void CNotifyList::OnSelChange() {
    if (GetCurSel() >= 0) {
        NotifyParentOfChange(*this, CN_LIST_CHOSEN);
    }
}
