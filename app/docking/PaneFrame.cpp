#include "app/docking/PaneFrame.h"

#include "app/docking/PaneManager.h"
#include "platform/uikit/Monitors.h"
#include "platform/uikit/MouseWheel.h"

BEGIN_MESSAGE_MAP(CPaneFrame, CMiniFrameWnd)
ON_MESSAGE(WM_MOVE, OnMove)
ON_MESSAGE(WM_SIZE, OnSize)
ON_MESSAGE(WM_CLOSE, OnClose)
ON_MESSAGE(WM_ERASEBKGND, OnEraseBkgnd)
ON_MESSAGE(WM_MOUSEWHEEL, OnMouseWheel)
ON_MESSAGE(WM_NCLBUTTONDBLCLK, OnNcLButtonDblClk)
ON_MESSAGE(WM_NCRBUTTONUP, OnNcRButtonUp)
END_MESSAGE_MAP()

bool CPaneFrame::Create(const CRect& client, CWnd* owner) {
    constexpr DWORD Style = WS_POPUP | WS_CAPTION | WS_SYSMENU | WS_THICKFRAME | WS_CLIPCHILDREN;
    CRect window = client;
    AdjustWindowRectEx(&window, Style, false, WS_EX_TOOLWINDOW);
    const CRect caption = OUIMoveIntoMonitor({window.left, window.top, window.right, client.top});
    const CSize screen = OUIGetMonitor(caption).work.Size(); // it may have floated on a larger one
    const CSize size(std::min(window.Width(), screen.cx), std::min(window.Height(), screen.cy));
    return CMiniFrameWnd::Create(nullptr, m_pane.GetTitle(), Style, CRect(caption.TopLeft(), size), owner, 0);
}

CRect CPaneFrame::GetScreenClientRect() const {
    CRect rect;
    GetClientRect(&rect);
    ClientToScreen(&rect);
    return rect;
}

void CPaneFrame::FitPane() {
    if (m_pane.GetParent() == this) { // not while it fills a screen
        m_pane.MoveWindow(CRect({}, GetScreenClientRect().Size()));
    }
}

// The keys of the main window work here too.
bool CPaneFrame::PreTranslateMessage(MSG* message) {
    return GetParent()->PreTranslateMessage(message);
}

void CPaneFrame::OnMove(int, int) {
    m_manager.OnFrameMoved(m_pane, GetScreenClientRect());
}

void CPaneFrame::OnSize(UINT, int, int) {
    FitPane();
    m_manager.OnFrameMoved(m_pane, GetScreenClientRect());
}

void CPaneFrame::OnClose() {
    m_manager.TogglePane(m_pane.GetPaneId());
}

bool CPaneFrame::OnMouseWheel(UINT keys, SHORT delta, CPoint screen) {
    return OUIMouseWheel::Instance().HandleMessage(keys, delta, screen.x, screen.y);
}

void CPaneFrame::OnNcLButtonDblClk(UINT hit, CPoint) {
    if (hit == HTCAPTION) {
        m_manager.SetFloating(m_pane, false);
    }
}

void CPaneFrame::OnNcRButtonUp(UINT hit, CPoint screen) {
    if (hit == HTCAPTION) {
        m_manager.ShowPaneMenu(m_pane, screen);
    }
}
