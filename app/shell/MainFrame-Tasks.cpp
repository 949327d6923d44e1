#include "app/program/BackgroundTasks.h"
#include "app/shell/MainFrame.h"
#include "ui/program/Ids.h"

// The main window is where the background tasks report, and it holds them while the user watches.

namespace {

constexpr UINT RestMilliseconds = 1000;

} // namespace

LRESULT CMainFrame::OnTaskAdded(WPARAM id, LPARAM) {
    GetBackgroundTasks().OnTaskAdd(static_cast<UINT>(id));
    return 0;
}

LRESULT CMainFrame::OnTaskStarted(WPARAM, LPARAM) {
    m_statusBar.StartPolling();
    return 0;
}

LRESULT CMainFrame::OnTaskNotify(WPARAM wParam, LPARAM lParam) {
    GetBackgroundTasks().OnNotify(wParam, lParam);
    return 0;
}

LRESULT CMainFrame::OnTaskDone(WPARAM, LPARAM) {
    GetBackgroundTasks().OnTaskEnd();
    return OnTaskProgress(0, 0);
}

LRESULT CMainFrame::OnTaskRevoked(WPARAM id, LPARAM) {
    GetBackgroundTasks().OnTaskRevoke(static_cast<UINT>(id));
    return 0;
}

LRESULT CMainFrame::OnTaskProgress(WPARAM, LPARAM) {
    if (!m_statusBar.GetTaskText().IsEmpty()) {
        m_statusBar.Poll();
    }
    return 0;
}

void CMainFrame::OnCancelTask() {
    GetBackgroundTasks().Cancel();
}

LRESULT CMainFrame::OnEngineState(WPARAM plays, LPARAM engine) {
    GetBackgroundTasks().SetForegroundTaskActive(static_cast<std::uintptr_t>(engine), plays != 0);
    return 0;
}

void CMainFrame::NoteRenderActivity() const {
    PostMessage(WM_RENDER_ACTIVITY);
}

LRESULT CMainFrame::OnRenderActivity(WPARAM, LPARAM) {
    GetBackgroundTasks().SetForegroundTaskActive(reinterpret_cast<std::uintptr_t>(this), true);
    SetTimer(TIMER_RESUME_TASKS, RestMilliseconds);
    return 0;
}

void CMainFrame::OnRenderRest() {
    GetBackgroundTasks().SetForegroundTaskActive(reinterpret_cast<std::uintptr_t>(this), false);
}
