#include "platform/uikit/ControlBar.h"

IMPLEMENT_DYNAMIC(OUIControlBar, CWnd)

BEGIN_MESSAGE_MAP(OUIControlBar, CWnd)
ON_MESSAGE(WM_IDLEUPDATECMDUI, OnIdleUpdate)
ON_MESSAGE(WM_ERASEBKGND, OnEraseBkgnd)
END_MESSAGE_MAP()

void OUIControlBar::ShowControlBar(bool show) {
    m_isShown = show;
    ShowWindow(show ? SW_SHOWNA : SW_HIDE);
    if (auto* const floating = dynamic_cast<CMiniFrameWnd*>(GetParent())) { // which would be below a frame to come
        floating->ShowWindow(show && m_frame->IsWindowVisible() ? SW_SHOWNA : SW_HIDE);
    }
    FrameLayout();
}

void OUIControlBar::FrameLayout() {
    if (m_frame && m_frame->m_hWnd) {
        m_frame->RecalcLayout();
    }
}

LRESULT OUIControlBar::OnIdleUpdate(WPARAM disable, LPARAM) {
    if (IsWindowVisible()) {
        OnIdleUpdateCmdUI(disable != 0);
    }
    return 0;
}
