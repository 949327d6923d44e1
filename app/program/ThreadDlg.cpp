#include "app/program/ThreadDlg.h"

#include "platform/windows/Controls.h"

namespace {

enum Control : UINT { Template = 172, ProgressId = 1138, MessageId };
constexpr Resources::DialogControl Controls[] = {
    {u"STATIC", MessageId, u"", WS_VISIBLE | SS_NOPREFIX, 7, 7, 230, 26},
    {u"msctls_progress32", ProgressId, u"", 0, 7, 39, 170, 10},
    {u"BUTTON", IDCANCEL, u"Cancel", WS_VISIBLE | WS_TABSTOP, 187, 37, 50, 14},
};
constexpr Resources::Dialog Dialogs[] = {{Template, u"", WS_POPUP | WS_BORDER, 244, 58, Controls}};
const Resources::Add addDialogs(Dialogs);

} // namespace

BEGIN_MESSAGE_MAP(CThreadDlg, CDialog)
ON_MESSAGE(OCWorkerThread::Notification, OnThread)
END_MESSAGE_MAP()

CThreadDlg::CThreadDlg(OCWorkerThread& thread, bool showsProgress, const CString& text)
    : CDialog(Template), m_thread(thread), m_showsProgress(showsProgress), m_text(text) {}

bool CThreadDlg::OnInitDialog() {
    CDialog::OnInitDialog();
    SetDlgItemText(MessageId, m_text);
    GetDlgItem(ProgressId)->ShowWindow(m_showsProgress ? SW_SHOW : SW_HIDE);
    m_thread.SetNotifyWindow(m_hWnd);
    m_thread.Start();
    return true;
}

LRESULT CThreadDlg::OnThread(WPARAM what, LPARAM value) {
    switch (what) {
    case OCWorkerThread::Aborted:
    case OCWorkerThread::Finished:
        EndDialog(what == OCWorkerThread::Finished ? IDOK : IDCANCEL);
        break;
    case OCWorkerThread::Progress:
        static_cast<CProgressCtrl*>(GetDlgItem(ProgressId))->SetPos(static_cast<int>(value));
        break;
    case OCWorkerThread::Text:
        SetDlgItemText(MessageId, *std::unique_ptr<CString>(reinterpret_cast<CString*>(value)));
        break;
    }
    return 0;
}
