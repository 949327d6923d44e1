#include "ui/controls/FlyoutSlider.h"

#include "platform/windows/DC.h"
#include "platform/windows/Look.h"
#include "ui/controls/NotifyControls.h"

#include <utility>

namespace {
constexpr UINT FlyoutClosed = 1;
}

BEGIN_MESSAGE_MAP(FlyoutSlider, CWnd)
ON_MESSAGE(WM_PAINT, OnPaint)
ON_MESSAGE(WM_ENABLE, OnEnable)
ON_MESSAGE(WM_LBUTTONDOWN, OnLButtonDown)
ON_MESSAGE(WM_LBUTTONUP, OnLButtonUp)
ON_MESSAGE(WM_MOUSEMOVE, OnMouseMove)
ON_MESSAGE(WM_MOUSELEAVE, OnMouseLeave)
ON_MESSAGE(WM_HSCROLL, OnHScroll)
ON_COMMAND(FlyoutClosed, OnFlyoutClosed)
END_MESSAGE_MAP()

bool FlyoutSlider::Create(const CRect& rect, CWnd* parent, UINT id) {
    return CWnd::Create(AfxRegisterWndClass(0), u"", WS_CHILD | WS_VISIBLE, rect, parent, id);
}

void FlyoutSlider::SetLength(int length) {
    m_length = length;
    m_flyout.SetLength(length);
}

void FlyoutSlider::OnPaint() {
    CPaintDC dc(this);
    CRect rect;
    GetClientRect(&rect);
    if (m_border) {
        --rect.left; // it goes on from the frame of the field before it
    } else {
        dc.FillSolidRect(&rect, GetSysColor(COLOR_3DFACE));
        rect.DeflateRect(2, 2);
    }
    const UINT state = !IsWindowEnabled() ? DFCS_INACTIVE : m_open ? DFCS_PUSHED : m_hot ? DFCS_HOT : 0;
    dc.DrawFrameControl(&rect, DFC_SCROLL, DFCS_SCROLLRIGHT | state);
}

void FlyoutSlider::SetHot(bool hot) {
    if (std::exchange(m_hot, hot) != hot) {
        Invalidate(false);
    }
}

// The slider opens with its thumb just below the button.
void FlyoutSlider::OnLButtonDown(UINT, CPoint) {
    if (std::exchange(m_open, true)) {
        return;
    }
    RedrawWindow();
    CRect button;
    GetWindowRect(&button);
    const int thumb = (m_position - m_minimum) * m_length / std::max(m_maximum - m_minimum, 1);
    const CWnd* const focus = SetFocus();
    m_focusBefore = focus ? focus->m_hWnd : nullptr;
    m_flyout.SetRange(m_minimum, m_maximum);
    m_flyout.SetStart(m_position);
    m_flyout.Flyout(button.left - thumb, button.bottom, this);
    SetCapture();
}

// A press that goes on to the slider moves it at once.
void FlyoutSlider::OnMouseMove(UINT, CPoint point) {
    TrackMouseLeave();
    ClientToScreen(&point);
    const CWnd* const below = WindowFromPoint(point);
    SetHot(below == this);
    if (below == &m_flyout && GetCapture() == this) {
        m_flyout.StartDrag(point);
    }
}

void FlyoutSlider::OnLButtonUp(UINT, CPoint) {
    if (GetCapture() == this) {
        ReleaseCapture();
        TakePosition();
    }
}

void FlyoutSlider::OnHScroll(UINT code, UINT, CScrollBar*) {
    if (code == SB_THUMBPOSITION) {
        m_flyout.Close();
        if (IsWindow(m_focusBefore)) {
            FromHandle(m_focusBefore)->SetFocus();
        }
    }
    TakePosition();
}

void FlyoutSlider::TakePosition() {
    m_position = m_flyout.GetPos();
    NotifyParentOfChange(*this, CN_SLIDER_MOVED);
}

void FlyoutSlider::OnFlyoutClosed() {
    if (GetCapture() == this) {
        ReleaseCapture();
    }
    m_open = false;
    RedrawWindow();
}
