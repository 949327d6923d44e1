#include "app/shell/StatusBar.h"

#include "app/program/BackgroundTasks.h"
#include "ui/program/Ids.h"

#include <utility>

namespace {

constexpr UINT ZoomPane = 33205;
constexpr UINT CancelPane = 33206;
constexpr UINT NormalPanes[] = {ZoomPane, 0};
constexpr UINT ProgressPanes[] = {ZoomPane, CancelPane, 0};
constexpr int ZoomPaneWidth = 80;
constexpr int CancelPaneWidth = 20;
constexpr int LeastHeight = 22;
constexpr int ImageBorder = 2;

constexpr UINT_PTR PollTimer = 300;
constexpr UINT PollMilliseconds = 1000;

constexpr UINT ZoomCommands[] = {ID_TIMELINE_ZOOM_IN, ID_TIMELINE_ZOOM_OUT, ID_TIMELINE_ZOOM_ALL,
                                 ID_TIMELINE_SCROLL_TO_CARET};

void AddButton(OUIHotButtonBar& bar, PngHotToolbarButton& button, UINT command) {
    button.Create(&bar, command);
    button.SetImageBorder(ImageBorder, ImageBorder);
    bar.AddButton(&button);
    bar.ResizeToContent();
}

} // namespace

BEGIN_MESSAGE_MAP(KVStatusBar, OUICustomStatusBar)
ON_MESSAGE(WM_TIMER, OnTimer)
END_MESSAGE_MAP()

bool KVStatusBar::Create(CFrameWnd* frame) {
    if (!OUICustomStatusBar::Create(frame) || !m_zoomBar.Create(this, ZoomPane) ||
        !m_cancelBar.Create(this, CancelPane)) {
        return false;
    }
    SendMessage(SB_SETMINHEIGHT, LeastHeight);
    SetProgressLayout(false);
    return true;
}

void KVStatusBar::AddButtons() {
    for (std::size_t i = 0; i < m_zoomButtons.size(); ++i) {
        AddButton(m_zoomBar, m_zoomButtons[i], ZoomCommands[i]);
    }
    AddButton(m_cancelBar, m_cancelButton, ID_CANCEL_TASK);
    RegisterWndToPane(CommandToIndex(ZoomPane), &m_zoomBar);
}

void KVStatusBar::OnIdleUpdateCmdUI(bool) {
    for (PngHotToolbarButton& button : m_zoomButtons) {
        button.Update();
    }
}

void KVStatusBar::SetProgressLayout(bool on) {
    constexpr int CancelIndex = 1;
    SetIndicators(on ? std::span<const UINT>(ProgressPanes) : NormalPanes);
    SetPaneInfo(0, ZoomPane, 0, ZoomPaneWidth);
    if (on) {
        SetPaneInfo(CancelIndex, CancelPane, 0, CancelPaneWidth);
    }
    RegisterWndToPane(CancelIndex, on ? &m_cancelBar : nullptr);
    m_cancelBar.ShowWindow(on ? SW_SHOW : SW_HIDE);
}

// --- Background tasks ------------------------------------------------------------------------------------------------
void KVStatusBar::StartPolling() {
    if (!std::exchange(m_isPolling, true)) {
        SetTimer(PollTimer, PollMilliseconds);
    }
}

void KVStatusBar::OnTimer(UINT_PTR id) {
    if (id == PollTimer) {
        Poll();
    } else {
        OUICustomStatusBar::OnTimer(id);
    }
}

void KVStatusBar::Poll() {
    CString text;
    int percent = 0;
    const bool runs = GetBackgroundTasks().GetProgress(text, percent);
    if (runs != (CommandToIndex(CancelPane) >= 0)) {
        SetProgressLayout(runs);
    }
    const bool isAnother = std::exchange(m_taskText, text) != text;
    if (!runs) {
        EndProgress();
        KillTimer(PollTimer);
        m_isPolling = false;
        return;
    }
    if (isAnother) {
        StartProgress(text, 0, 99);
    }
    SetProgress(percent);
    m_cancelButton.Enable(GetBackgroundTasks().CanCancel());
}
