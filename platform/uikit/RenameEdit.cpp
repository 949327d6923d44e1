#include "platform/uikit/RenameEdit.h"

#include "platform/uikit/Fonts.h"
#include "platform/windows/Input.h"

#include <utility>

BEGIN_MESSAGE_MAP(CRenameEdit, CEdit)
ON_MESSAGE(WM_KILLFOCUS, OnKillFocus)
END_MESSAGE_MAP()

CRenameEditOwner::~CRenameEditOwner() {
    if (m_edit) {
        m_edit->m_owner = nullptr;
        m_edit->Finish(false);
    }
}

void CRenameEditOwner::StartRename(const CString& text, bool centred, const CRect& rect, CWnd* parent, UINT id) {
    m_edit = new CRenameEdit(this);
    m_edit->Create(text, centred, rect, parent, id);
}

bool CRenameEdit::Create(const CString& text, bool centred, const CRect& rect, CWnd* parent, UINT id) {
    const int height = OCGuiFont::Instance().GetFontHeight() + 6;
    const int top = rect.CenterPoint().y - height / 2;
    const DWORD style = WS_CHILD | WS_VISIBLE | WS_BORDER | ES_AUTOHSCROLL | (centred ? ES_CENTER : 0);
    if (!CEdit::Create(style, CRect(rect.left, top, rect.right, top + height), parent, id)) {
        return false;
    }
    SetFont(&OCGuiFont::Instance());
    SetWindowText(text);
    SetSel(0, -1);
    SetFocus();
    return true;
}

bool CRenameEdit::PreTranslateMessage(MSG* message) {
    const bool saves = message->wParam == 'S' && GetKeyState(VK_CONTROL) < 0 && GetKeyState(VK_MENU) >= 0;
    if (message->message != WM_KEYDOWN || saves) {
        return CEdit::PreTranslateMessage(message);
    }
    if (message->wParam == VK_RETURN || message->wParam == VK_ESCAPE) {
        Finish(message->wParam == VK_RETURN);
    } else { // straight to the box: letters are commands elsewhere
        TranslateMessage(message);
        DispatchMessage(message);
    }
    return true;
}

void CRenameEdit::OnKillFocus(CWnd* next) {
    CEdit::OnKillFocus(next);
    Finish(true);
}

void CRenameEdit::Finish(bool take) {
    if (std::exchange(m_finished, true)) {
        return;
    }
    const CString text = GetWindowText();
    CRenameEditOwner* const owner = std::exchange(m_owner, nullptr);
    if (owner) {
        owner->m_edit = nullptr;
    }
    if (take && owner) {
        owner->OnRenamed(text);
    } else if (take) {
        GetParent()->SendMessage(WM_COMMAND, static_cast<WPARAM>(GetDlgCtrlID()));
    }
    DestroyWindow();
}
