#include "ui/controls/NotifyControls.h"

#include <utility>

namespace {

WPARAM Notification(const CWnd& control, ControlNotification what) {
    return MakeLong(control.GetDlgCtrlID(), what);
}

bool IsKeyPress(const MSG& message, WPARAM key) {
    return message.message == WM_KEYDOWN && message.wParam == key;
}

} // namespace

void NotifyParentOfChange(const CWnd& control, ControlNotification what) {
    if (const CWnd* const parent = control.GetParent()) {
        parent->SendMessage(WM_COMMAND, Notification(control, what), reinterpret_cast<LPARAM>(control.m_hWnd));
    }
}

bool CEditSpin::OnChildNotify(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result) {
    const auto* const change = reinterpret_cast<const NMUPDOWN*>(lParam);
    if (message != WM_NOTIFY || change->hdr.code != UDN_DELTAPOS) {
        return CSpinButtonCtrl::OnChildNotify(message, wParam, lParam, result);
    }
    if (auto* const edit = dynamic_cast<CSpinEdit*>(GetBuddy())) {
        edit->Spin(change->iDelta);
    }
    *result = TRUE; // the value is the edit's: no position is counted here
    return true;
}

// --- CNotifyEdit -----------------------------------------------------------------------------------------------------
void CNotifyEdit::ShowText(const CString& text) {
    m_shown = text;
    if (m_hWnd) {
        SetWindowText(text);
    }
}

bool CNotifyEdit::IsEdited() const {
    return m_hWnd && GetWindowText() != m_shown;
}

bool CNotifyEdit::IsNewValue() {
    if (IsEdited() && !IsValue(GetWindowText())) {
        Revert();
    }
    return IsEdited();
}

void CNotifyEdit::Commit() {
    if (IsNewValue()) {
        NotifyParentOfChange(*this);
    }
}

bool CNotifyEdit::Revert() {
    const bool edited = IsEdited();
    if (edited) {
        SetWindowText(CString(m_shown));
    }
    return edited;
}

bool CNotifyEdit::PreTranslateMessage(MSG* message) {
    if (IsKeyPress(*message, VK_RETURN)) {
        SetSel(0, -1);
        Commit();
        return true;
    }
    return (IsKeyPress(*message, VK_ESCAPE) && Revert()) || CSpinEdit::PreTranslateMessage(message);
}

// What is selected stays so when the program writes, so that the next value can be typed at once.
LRESULT CNotifyEdit::WindowProc(UINT message, WPARAM wParam, LPARAM lParam) {
    if (message != WM_SETTEXT) {
        return CSpinEdit::WindowProc(message, wParam, lParam);
    }
    m_shown = reinterpret_cast<const char16_t*>(lParam);
    if (!IsEdited()) {
        return TRUE;
    }
    const LRESULT result = CSpinEdit::WindowProc(message, wParam, lParam);
    SetSel(0, GetFocus() == this ? -1 : 0); // else it would show the end of a long text
    return result;
}

bool CNotifyEdit::OnChildNotify(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result) {
    const bool leftAlone = message == WM_COMMAND && HIWORD(wParam) == EN_KILLFOCUS && !IsNewValue();
    return leftAlone || CSpinEdit::OnChildNotify(message, wParam, lParam, result);
}

// --- CNotifyCombo ----------------------------------------------------------------------------------------------------
bool CNotifyCombo::PreTranslateMessage(MSG* message) {
    if (IsKeyPress(*message, VK_RETURN) && !GetDroppedState()) {
        if (IsEditable()) {
            NotifyParentOfChange(*this, CN_COMBO_CHOSEN);
        }
        return true;
    }
    return CComboBox::PreTranslateMessage(message);
}

LRESULT CNotifyCombo::WindowProc(UINT message, WPARAM wParam, LPARAM lParam) {
    if (message == WM_MOUSEWHEEL && !GetDroppedState()) {
        return GetParent()->SendMessage(message, wParam, lParam);
    }
    const LRESULT result = CComboBox::WindowProc(message, wParam, lParam);
    if (message == CB_SETCURSEL || message == CB_SELECTSTRING || message == CB_RESETCONTENT) {
        m_known = GetCurSel();
    }
    return result;
}

bool CNotifyCombo::OnChildNotify(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result) {
    const UINT code = message == WM_COMMAND ? HIWORD(wParam) : 0;
    if (code == CBN_KILLFOCUS && IsEditable()) {
        NotifyParentOfChange(*this, CN_COMBO_CHOSEN);
        return true;
    }
    if (code == CBN_SELCHANGE && (std::exchange(m_known, GetCurSel()) != GetCurSel() || IsEditable())) {
        // Posted: the parent is to hear of the new selection first.
        GetParent()->PostMessage(WM_COMMAND, Notification(*this, CN_COMBO_CHOSEN), reinterpret_cast<LPARAM>(m_hWnd));
    }
    return CComboBox::OnChildNotify(message, wParam, lParam, result);
}

// --- CNotifyList -----------------------------------------------------------------------------------------------------
BEGIN_MESSAGE_MAP(CNotifyList, CListBox)
ON_CONTROL_REFLECT(LBN_SELCHANGE, OnSelChange)
END_MESSAGE_MAP()

void CNotifyList::OnSelChange() {
    if (GetCurSel() >= 0) {
        NotifyParentOfChange(*this, CN_LIST_CHOSEN);
    }
}
