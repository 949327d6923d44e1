#include "platform/uikit/HotButtonBar.h"

#include "platform/uikit/MemoryDC.h"
#include "platform/uikit/Tip.h"
#include "platform/windows/Input.h"
#include "platform/windows/Look.h"

#include <utility>

namespace {

constexpr int SeparatorWidth = 8;

} // namespace

BEGIN_MESSAGE_MAP(OUIHotButtonBar, CWnd)
ON_MESSAGE(WM_DESTROY, OnDestroy)
ON_MESSAGE(WM_PAINT, OnPaint)
ON_MESSAGE(WM_ERASEBKGND, OnEraseBkgnd)
ON_MESSAGE(WM_MOUSEMOVE, OnMouseMove)
ON_MESSAGE(WM_MOUSELEAVE, OnMouseLeave)
ON_MESSAGE(WM_LBUTTONDOWN, OnLButtonDown)
ON_MESSAGE(WM_LBUTTONDBLCLK, OnLButtonDown)
ON_MESSAGE(WM_LBUTTONUP, OnLButtonUp)
ON_MESSAGE(WM_CAPTURECHANGED, OnCaptureChanged)
ON_MESSAGE(WM_GETDLGCODE, OnGetDlgCode)
ON_MESSAGE(WM_SETFOCUS, OnSetFocus)
ON_MESSAGE(WM_KILLFOCUS, OnKillFocus)
ON_MESSAGE(WM_KEYDOWN, OnKeyDown)
END_MESSAGE_MAP()

bool OUIHotButtonBar::Create(CWnd* parent, UINT id) {
    return CWnd::Create(nullptr, u"", WS_CHILD | WS_VISIBLE | WS_CLIPSIBLINGS, CRect(CPoint(), m_size), parent, id);
}

void OUIHotButtonBar::AddButton(OUIHotButtonBase* button, int index) {
    m_buttons.insert(index < 0 ? m_buttons.end() : m_buttons.begin() + index, button);
}

void OUIHotButtonBar::ResizeToContent(int gap) {
    m_size = {};
    for (const OUIHotButtonBase* button : m_buttons) {
        m_size.cy = std::max(m_size.cy, button && !button->IsHidden() ? button->GetBestSize().cy : 0);
    }
    for (OUIHotButtonBase* button : m_buttons) {
        if (!button) {
            m_size.cx += SeparatorWidth;
        } else if (!button->IsHidden()) {
            const int left = m_size.cx ? m_size.cx + gap : 0;
            m_size.cx = left + button->GetBestSize().cx;
            button->SetRect({left, 0, m_size.cx, m_size.cy});
        }
    }
    if (m_hWnd) {
        SetWindowPos(nullptr, 0, 0, m_size.cx, m_size.cy, SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE);
        Invalidate(false);
    }
}

bool OUIHotButtonBar::OnCommand(WPARAM wParam, LPARAM) {
    GetOwner()->SendMessage(WM_COMMAND, wParam, reinterpret_cast<LPARAM>(m_hWnd));
    return true;
}

void OUIHotButtonBar::OnPaint() {
    CPaintDC paint(this);
    OUIMemoryDC dc(paint, paint.m_ps.rcPaint);
    dc.FillSolidRect(&paint.m_ps.rcPaint, GetSysColor(COLOR_3DFACE));
    dc.SelectStockObject(DEFAULT_GUI_FONT);
    dc.SetBkMode(TRANSPARENT);
    for (OUIHotButtonBase* button : m_buttons) {
        if (button) {
            button->Draw(dc);
        }
    }
}

OUIHotButtonBase* OUIHotButtonBar::At(CPoint point) const {
    const auto found = std::ranges::find_if(m_buttons, [=](const OUIHotButtonBase* button) {
        return button && !button->IsHidden() && button->GetRect().PtInRect(point);
    });
    return found == m_buttons.end() ? nullptr : *found;
}

void OUIHotButtonBar::SetHot(OUIHotButtonBase* button) {
    if (m_hot && m_hot != button) {
        m_hot->OnMouseLeave();
    }
    m_hot = button;
    ShowPrompt(*this, button ? button->GetStatusHint() : CString());
}

void OUIHotButtonBar::OnMouseMove(UINT keys, CPoint point) {
    TrackMouseLeave();
    OUIHotButtonBase* const hot = m_pressed ? m_pressed : At(point);
    if (hot != m_hot) {
        SetHot(hot);
        ShowTipSoon(hot ? hot->GetTooltip() : CString());
    }
    if (hot) {
        hot->OnMouseMove(keys, point);
    }
}

void OUIHotButtonBar::OnDestroy() {
    if (m_hot) {
        HideTip(); // it would stay on the screen
    }
    CWnd::OnDestroy();
}

void OUIHotButtonBar::OnMouseLeave() {
    SetHot(nullptr);
    HideTip();
}

void OUIHotButtonBar::OnLButtonDown(UINT keys, CPoint point) {
    HideTip();
    OUIHotButtonBase* const button = At(point);
    if (button && button->OnLButtonDown(keys, point)) {
        m_pressed = button;
        SetCapture();
    }
}

void OUIHotButtonBar::OnLButtonUp(UINT keys, CPoint point) {
    if (OUIHotButtonBase* const button = std::exchange(m_pressed, nullptr)) {
        ReleaseCapture();
        button->OnLButtonUp(keys, point);
    }
}

void OUIHotButtonBar::OnCaptureChanged(CWnd*) {
    if (OUIHotButtonBase* const button = std::exchange(m_pressed, nullptr)) {
        button->OnLButtonUp(0, {-1, -1}); // outside: no click
    }
}

// --- Keys ------------------------------------------------------------------------------------------------------------
void OUIHotButtonBar::GoToNext(bool previous) {
    std::vector<OUIHotButtonBase*> buttons;
    std::ranges::copy_if(m_buttons, std::back_inserter(buttons), [](const OUIHotButtonBase* button) {
        return button && !button->IsHidden() && button->IsEnabled();
    });
    if (buttons.empty()) {
        return;
    }
    if (previous) {
        std::ranges::reverse(buttons);
    }
    const auto now = std::ranges::find(buttons, m_hot);
    SetHot(now == buttons.end() || now + 1 == buttons.end() ? buttons.front() : now[1]);
    m_hot->OnMouseMove(0, m_hot->GetRect().CenterPoint());
}

void OUIHotButtonBar::OnKeyDown(UINT key, UINT repeats, UINT flags) {
    if (key == VK_LEFT || key == VK_UP || key == VK_RIGHT || key == VK_DOWN) {
        GoToNext(key == VK_LEFT || key == VK_UP);
    } else if (key == VK_SPACE && m_hot) {
        const CPoint middle = m_hot->GetRect().CenterPoint();
        m_hot->OnLButtonDown(MK_LBUTTON, middle);
        m_hot->OnLButtonUp(0, middle);
    } else {
        CWnd::OnKeyDown(key, repeats, flags);
    }
}
