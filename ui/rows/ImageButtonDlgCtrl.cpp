#include "ui/rows/ImageButtonDlgCtrl.h"

#include "platform/windows/DC.h"
#include "platform/windows/Look.h"
#include "ui/program/ImageLists.h"
#include "ui/program/Program.h"

BEGIN_MESSAGE_MAP(CHotButtonDlgCtrl, OUIHotButtonBar)
ON_MESSAGE(WM_PAINT, OnPaint)
ON_MESSAGE(WM_SIZE, OnSize)
ON_MESSAGE(WM_ENABLE, OnEnable)
ON_MESSAGE(WM_SETFOCUS, OnFocusChanged)
ON_MESSAGE(WM_KILLFOCUS, OnFocusChanged)
END_MESSAGE_MAP()

void CHotButtonDlgCtrl::SetText(UINT textId) {
    SetText(textId ? LoadResourceString(textId) : CString());
}

void CHotButtonDlgCtrl::SetText(const CString& text) {
    m_button.SetText(text);
}

bool CHotButtonDlgCtrl::CreateWnd(int id, CWnd* parent) {
    AddButton(&m_button);
    if (!Create(parent, static_cast<UINT>(id))) {
        return false;
    }
    ModifyStyle(0, WS_TABSTOP);
    return m_button.Create(LoadResourceString(m_tipsId), {}, this, static_cast<UINT>(id));
}

SizeLimits CHotButtonDlgCtrl::Measure() const {
    return {m_button.GetBestSize(), m_button.GetBestSize()};
}

bool CHotButtonDlgCtrl::PreTranslateMessage(MSG* message) {
    // A click leaves the keyboard where it is, so nothing else would commit what is being typed.
    if (const auto* const edit = dynamic_cast<const CNotifyEdit*>(GetFocus());
        message->message == WM_LBUTTONDOWN && edit && edit->IsEdited()) {
        NotifyParentOfChange(*edit);
    }
    if (!IsActivationKey(*message)) {
        return OUIHotButtonBar::PreTranslateMessage(message);
    }
    const CPoint middle = m_button.GetRect().CenterPoint();
    const HWND window = m_hWnd;
    m_button.OnLButtonDown(0, middle);
    m_button.OnLButtonUp(0, middle);
    if (IsWindow(window)) { // the click may have ended the dialog
        m_button.OnMouseLeave();
    }
    return true;
}

void CHotButtonDlgCtrl::OnPaint() {
    OUIHotButtonBar::OnPaint();
    if (GetFocus() == this) {
        CClientDC(this).FrameRect(&m_button.GetRect(), GetSysColorBrush(COLOR_HIGHLIGHT));
    }
}

void CHotButtonDlgCtrl::OnSize(UINT, int width, int height) {
    m_button.SetRect({0, 0, width, height});
    Invalidate(false);
}

CImageButtonDlgCtrl::CImageButtonDlgCtrl(UINT tipsId, int image, bool toggles)
    : CHotButtonDlgCtrl(m_button, tipsId), m_button(toggles ? UINT{OUIHotButtonBase::Toggle} : 0) {
    SetImage(GetImageLists().GetDialogIcons(), image);
}
