#include "platform/uikit/FloatingBar.h"

#include "platform/uikit/FrameWnd.h"
#include "platform/uikit/Monitors.h"
#include "platform/windows/Input.h"

BEGIN_MESSAGE_MAP(OUIFloatingBar, CMiniFrameWnd)
ON_MESSAGE(WM_CLOSE, OnClose)
ON_MESSAGE(WM_EXITSIZEMOVE, OnExitSizeMove)
ON_MESSAGE(WM_MOUSEACTIVATE, OnMouseActivate)
END_MESSAGE_MAP()

OUIFloatingBar::OUIFloatingBar(OUIFrameWnd& frame, OUIToolBar& bar) : m_frame(frame), m_bar(bar) {
    Create(nullptr, bar.GetWindowText(), WS_POPUP, CRect(), &frame, 0);
}

void OUIFloatingBar::Take(CPoint corner) {
    m_isFloating = true;
    m_bar.SetDocked(false, false);
    m_bar.SetParent(this);
    m_bar.MoveWindow(CRect(CPoint(), m_bar.GetFixedSize()));
    CRect place(corner, m_bar.GetFixedSize());
    AdjustWindowRectEx(&place, GetStyle(), false, GetExStyle());
    const CRect seen = OUIMoveIntoMonitor(place);
    m_corner = corner + (seen.TopLeft() - place.TopLeft());
    MoveWindow(seen);
    m_bar.ShowControlBar(m_bar.IsShown());
}

void OUIFloatingBar::Appear() {
    if (m_isFloating) {
        m_bar.ShowControlBar(m_bar.IsShown());
    }
}

void OUIFloatingBar::GiveBack() {
    m_isFloating = false;
    m_bar.SetParent(&m_frame);
    ShowWindow(SW_HIDE);
}

void OUIFloatingBar::OnExitSizeMove() {
    m_corner = {};
    ClientToScreen(&m_corner);
    m_frame.DragControlBar(m_bar, GetCursorPos(), CPoint() + (GetCursorPos() - m_corner));
}

bool OUIFloatingBar::PreTranslateMessage(MSG* message) {
    return m_frame.PreTranslateMessage(message);
}
