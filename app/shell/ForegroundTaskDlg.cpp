#include "app/shell/ForegroundTaskDlg.h"

#include "app/document/KestravaDoc.h"
#include "app/program/BackgroundTasks.h"
#include "app/program/MainWindow.h"
#include "engine/playback/RenderEngine.h"
#include "ui/program/Ids.h"

namespace {

constexpr UINT DialogId = 1434;
constexpr UINT ProgressId = 1153;
constexpr UINT_PTR RefreshTimer = 100;
constexpr UINT RefreshMilliseconds = 500;

constexpr Resources::DialogControl Controls[] = {
    {u"msctls_progress32", ProgressId, u"", WS_VISIBLE, 7, 7, 224, 11},
    {u"BUTTON", IDCANCEL, u"Cancel", WS_VISIBLE | WS_TABSTOP, 93, 25, 50, 14},
};
constexpr Resources::Dialog Dialogs[] = {{DialogId, u"", WS_POPUP | WS_CAPTION, 238, 46, Controls}};
const Resources::Add addDialogs(Dialogs);

} // namespace

BEGIN_MESSAGE_MAP(CForegroundTaskDlg, CDialog)
ON_MESSAGE(WM_TIMER, OnTimer)
ON_MESSAGE(WM_TASK_NOTIFY, OnTaskNotify)
ON_MESSAGE(WM_TASK_DONE, OnTaskDone)
END_MESSAGE_MAP()

CForegroundTaskDlg::CForegroundTaskDlg() : CDialog(DialogId) {}

void CForegroundTaskDlg::Run(std::unique_ptr<CTask> task) {
    GetBackgroundTasks().Suspend();
    PlayFilm(0);
    GetRenderEngine()->FlushMine();
    AddTask(std::move(task));
    DoModal();
    GetBackgroundTasks().Resume();
}

void CForegroundTaskDlg::DoDataExchange(CDataExchange* exchange) {
    DDX_Control(exchange, ProgressId, m_progress);
}

bool CForegroundTaskDlg::OnInitDialog() {
    CDialog::OnInitDialog();
    m_progress.SetRange(0, 100);
    SetTimer(RefreshTimer, RefreshMilliseconds);
    SetNotifyWnd(m_hWnd, WM_TASK_ADDED, WM_TASK_STARTED, WM_TASK_DONE, WM_TASK_NOTIFY);
    OnTaskAdd(0);
    if (!ShowProgress()) { // there was nothing to do
        EndDialog(IDOK);
    }
    return true;
}

bool CForegroundTaskDlg::ShowProgress() {
    CString text;
    int percent = 0;
    if (!GetProgress(text, percent)) {
        return false;
    }
    SetWindowText(text);
    m_progress.SetPos(percent);
    return true;
}

void CForegroundTaskDlg::OnTimer(UINT_PTR) {
    ShowProgress();
}

void CForegroundTaskDlg::OnCancel() {
    if (CanCancel()) {
        Cancel();
    }
}

LRESULT CForegroundTaskDlg::OnTaskNotify(WPARAM wParam, LPARAM lParam) {
    CTaskManager::OnNotify(wParam, lParam);
    return 0;
}

LRESULT CForegroundTaskDlg::OnTaskDone(WPARAM, LPARAM) {
    OnTaskEnd();
    EndDialog(IDOK);
    return 0;
}
