#include "platform/uikit/HotButton.h"

#include "platform/uikit/Tip.h"
#include "platform/uikit/Util.h"
#include "platform/windows/DC.h"
#include "platform/windows/Look.h"

namespace {

constexpr int TextGap = 4;

CSize TextSize(const CString& text) {
    CClientDC dc(nullptr);
    dc.SelectStockObject(DEFAULT_GUI_FONT);
    return dc.GetTextExtent(text);
}

} // namespace

CString OUIHotButtonBase::GetStatusHint() const {
    return PromptOf(m_tips);
}
CString OUIHotButtonBase::GetTooltip() const {
    return TipOf(m_tips);
}

void OUIHotButtonBase::SetText(const CString& text) {
    m_text = text;
    Invalidate();
}

void OUIHotButtonBase::SetCheck(int check) {
    if (std::exchange(m_check, check) != check) {
        Invalidate();
    }
}

void OUIHotButtonBase::Enable(bool enable) {
    if (std::exchange(m_enabled, enable) != enable) {
        Invalidate();
    }
}

void OUIHotButtonBase::SetColours(COLORREF light, COLORREF dark) {
    m_edge = {light, dark};
}

CSize OUIHotButtonBase::GetBestSize() const {
    CSize size = m_imageSize;
    if (const CString text = GetText(); !text.IsEmpty()) {
        const CSize letters = TextSize(text);
        size.cx += letters.cx + (size.cx ? TextGap : 0);
        size.cy = std::max(size.cy, letters.cy);
    }
    return size + m_border + m_border;
}

bool OUIHotButtonBase::OnLButtonDown(UINT, CPoint point) {
    if (m_hidden || !IsEnabled() || !m_rect.PtInRect(point)) {
        return false;
    }
    SetState(true, true);
    return true;
}

bool OUIHotButtonBase::OnMouseMove(UINT, CPoint point) {
    const bool over = !m_hidden && IsEnabled() && m_rect.PtInRect(point);
    SetState(m_pressed, over);
    return over || m_pressed;
}

bool OUIHotButtonBase::OnLButtonUp(UINT, CPoint point) {
    if (!m_pressed) {
        return false;
    }
    const bool clicked = IsEnabled() && m_rect.PtInRect(point);
    SetState(false, clicked);
    if (clicked) {
        if (m_style & Toggle) {
            SetCheck(!IsChecked());
        }
        OnClick(); // may end the button
    }
    return clicked;
}

void OUIHotButtonBase::OnMouseLeave() {
    SetState(m_pressed, false);
}

void OUIHotButtonBase::SetState(bool pressed, bool hot) {
    if (pressed != m_pressed || hot != m_hot) {
        m_pressed = pressed;
        m_hot = hot;
        Invalidate();
    }
}

int OUIHotButtonBase::GetImageOpacity() const {
    if (!IsEnabled()) {
        return 112;
    }
    return m_pressed ? (m_hot ? 191 : 132) : (m_hot ? 255 : 196);
}

void OUIHotButtonBase::Draw(CDC& dc) {
    if (m_hidden) {
        return;
    }
    DrawBackground(dc);
    const bool down = (m_pressed && m_hot) || IsChecked(); // in between it only has its frame
    if ((m_border.cx || m_border.cy) && IsEnabled() && (m_hot || down || m_check)) {
        if (m_edge) {
            dc.Draw3dRect(&m_rect, down ? m_edge->second : m_edge->first, down ? m_edge->first : m_edge->second);
        } else {
            OUIUtil::DrawButtonFrame(dc, m_rect, down);
        }
    }
    const CString text = GetText();
    const int left = m_rect.left + (text.IsEmpty() ? (m_rect.Width() - m_imageSize.cx) / 2 : m_border.cx);
    DrawImage(dc, left, m_rect.top + (m_rect.Height() - m_imageSize.cy) / 2);
    if (!text.IsEmpty()) {
        DrawTextW(dc,
                  {left + m_imageSize.cx + (m_imageSize.cx ? TextGap : 0), m_rect.top, m_rect.right, m_rect.bottom});
    }
}

void OUIHotButtonBase::DrawTextW(CDC& dc, CRect rect) {
    const COLORREF before = dc.SetTextColor(GetSysColor(IsEnabled() ? COLOR_BTNTEXT : COLOR_GRAYTEXT));
    dc.DrawText(GetText(), &rect, DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX);
    dc.SetTextColor(before);
}

bool OUIFakeHotButton::Create(const CString& tips, const CRect& rect, CWnd* parent, UINT id) {
    SetTooltips(tips);
    m_parent = parent;
    m_id = id;
    SetRect(rect);
    return true;
}

void OUIFakeHotButton::Invalidate() {
    if (m_parent && m_parent->m_hWnd) {
        m_parent->InvalidateRect(&GetRect(), false);
    }
}

void OUIFakeHotButton::OnClick() {
    const CWnd* const parent = m_parent;
    const UINT id = m_id;
    if (m_notify) {
        m_notify->OnHotButton(*this, OUIHotButtonNotify::Clicked);
    }
    if (parent && parent->m_hWnd) {
        parent->SendMessage(WM_COMMAND, id);
    }
}
