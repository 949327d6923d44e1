#include "app/docking/PreviewFrame.h"

#include "app/docking/PaneManager.h"
#include "app/program/MainWindow.h"
#include "platform/uikit/Monitors.h"
#include "platform/uikit/MouseWheel.h"
#include "platform/windows/WinApp.h"

#include <algorithm>

BEGIN_MESSAGE_MAP(CPreviewFrame, CFrameWnd)
ON_MESSAGE(WM_CLOSE, OnClose)
ON_MESSAGE(WM_SIZE, OnSize)
ON_MESSAGE(WM_MOUSEWHEEL, OnMouseWheel)
END_MESSAGE_MAP()

bool CPreviewFrame::Create(CWnd* owner) {
    const CString windowClass = AfxRegisterWndClass(0);
    return CFrameWnd::Create(windowClass, u"PreviewFrame", WS_POPUP, CRect(), owner, 0);
}

// Desktops fill the monitor on which a window comes up.
void CPreviewFrame::Fill(int monitor) {
    const std::vector<OUIMonitor> monitors = OUIEnumDisplayMonitors();
    if (!monitors.empty()) {
        const int last = static_cast<int>(monitors.size()) - 1;
        MoveWindow(monitors[static_cast<std::size_t>(std::clamp(monitor, 0, last))].rect);
    }
    ShowWindow(SW_SHOWMAXIMIZED);
}

bool CPreviewFrame::PreTranslateMessage(MSG* message) {
    if (message->message == WM_KEYDOWN && message->wParam == VK_ESCAPE && !IsFilmPlaying()) {
        return PostMessage(WM_CLOSE); // there is nothing left to stop
    }
    return CFrameWnd::PreTranslateMessage(message) || AfxGetMainWnd()->PreTranslateMessage(message);
}

void CPreviewFrame::OnClose() {
    GetPaneManager().SetFullScreenPreview(false);
}

void CPreviewFrame::OnSize(UINT, int width, int height) {
    m_content.MoveWindow(0, 0, width, height);
}

bool CPreviewFrame::OnMouseWheel(UINT keys, SHORT delta, CPoint screen) {
    return OUIMouseWheel::Instance().HandleMessage(keys, delta, screen.x, screen.y);
}
