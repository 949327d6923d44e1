#include "app/shell/StatusBar.h"

#include "app/shell/Ids.h"

namespace {

constexpr UINT ZoomPane = 33205;
constexpr UINT panes[] = {ZoomPane, 0};
constexpr int ZoomPaneWidth = 80;
constexpr int LeastHeight = 22;

constexpr UINT zoomCommands[] = {ID_TIMELINE_ZOOM_IN, ID_TIMELINE_ZOOM_OUT, ID_TIMELINE_ZOOM_ALL,
                                 ID_TIMELINE_SCROLL_TO_CARET};

} // namespace

bool KVStatusBar::Create(CFrameWnd* frame) {
    if (!OUICustomStatusBar::Create(frame)) {
        return false;
    }
    SendMessage(SB_SETMINHEIGHT, LeastHeight);
    SetIndicators(panes);
    SetPaneInfo(0, ZoomPane, 0, ZoomPaneWidth);
    return m_zoomBar.Create(this, ZoomPane);
}

void KVStatusBar::AddButtons() {
    for (std::size_t i = 0; i < m_zoomButtons.size(); ++i) {
        m_zoomButtons[i].Create(&m_zoomBar, zoomCommands[i]);
        m_zoomButtons[i].SetImageBorder(2, 2);
        m_zoomBar.AddButton(&m_zoomButtons[i]);
    }
    m_zoomBar.ResizeToContent();
    RegisterWndToPane(CommandToIndex(ZoomPane), &m_zoomBar);
}

void KVStatusBar::OnIdleUpdateCmdUI(bool) {
    for (PngHotToolbarButton& button : m_zoomButtons) {
        button.Update();
    }
}
