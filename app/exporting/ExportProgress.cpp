#include "app/exporting/ExportProgress.h"

#include "app/document/KestravaDoc.h"
#include "app/exporting/Texts.h"
#include "app/shell/AppAttributesMgr.h"
#include "app/shell/Shell.h"
#include "engine/foundation/TimeText.h"
#include "engine/playback/RenderEngine.h"
#include "platform/common/FileName.h"
#include "platform/windows/Dialog.h"

using namespace OrvanAV;

namespace {

class ExportProgressDlg : public CDialog {
public:
    explicit ExportProgressDlg(CExportFile& file) : CDialog(Dialog_Progress), m_file(file) {}

    bool OnInitDialog() override;
    void OnOK() override {} // Enter changes nothing while it exports
    void OnCancel() override;

private:
    enum Control : UINT { FileName = 100, Progress, TimeLeft, Pause };

    void OnTimer(UINT_PTR);
    void OnPause();
    LRESULT OnNotice(WPARAM notice, LPARAM result);
    double GetPart() const;
    void End(HRESULT result);
    DECLARE_MESSAGE_MAP()

    CExportFile& m_file;
    CProgressCtrl m_progress;
    DWORD m_begin = 0;
    DWORD m_paused = 0; // for how long, and since when; 0: it runs
    DWORD m_pauseBegin = 0;
    bool m_isRunning = false;
};

BEGIN_MESSAGE_MAP(ExportProgressDlg, CDialog)
ON_MESSAGE(WM_TIMER, OnTimer)
ON_COMMAND(Pause, OnPause)
ON_MESSAGE(CExportFile::Message, OnNotice)
END_MESSAGE_MAP()

constexpr DWORD visible = WS_VISIBLE, button = WS_VISIBLE | WS_TABSTOP;
constexpr Resources::DialogControl controls[] = {
    {u"STATIC", 100, u"", visible, 10, 10, 240, 10},
    {u"msctls_progress32", 101, u"", visible, 10, 24, 240, 12},
    {u"STATIC", 102, u"", visible, 10, 42, 240, 10},
    {u"BUTTON", 103, u"&Pause", button, 144, 62, 50, 14},
    {u"BUTTON", IDCANCEL, u"Cancel", button, 200, 62, 50, 14},
};
constexpr Resources::Dialog dialogs[] = {
    {Dialog_Progress, u"Exporting", WS_POPUP | WS_CAPTION | WS_SYSMENU, 260, 84, controls}};
const Resources::Add addDialogs(dialogs);

constexpr int steps = 1'000; // of the bar

bool ExportProgressDlg::OnInitDialog() {
    CDialog::OnInitDialog();
    m_progress.SubclassDlgItem(Progress, this);
    m_progress.SetRange(0, steps);
    SetDlgItemText(FileName, OCFileName::GetFile(m_file.GetPathName()));
    m_begin = GetTickCount();
    m_isRunning = m_file.Start(m_hWnd);
    if (!m_isRunning) {
        PostMessage(CExportFile::Message, CExportFile::Notice_Status, ExportResult_NotBuilt);
    }
    SetTimer(1, 250);
    return true;
}

double ExportProgressDlg::GetPart() const {
    const CTRange& range = m_file.GetRange();
    return std::clamp((m_file.GetPos() - range.GetLeft()).GetSeconds() / std::max(range.Size().GetSeconds(), 1e-6), 0.0,
                      1.0);
}

void ExportProgressDlg::OnTimer(UINT_PTR) {
    if (!m_isRunning || m_pauseBegin) {
        return;
    }
    const double part = GetPart(), seconds = (GetTickCount() - m_begin - m_paused) / 1000.0;
    m_progress.SetPos(static_cast<int>(part * steps));
    if (part > 0.01 && seconds > 1) { // before, it would be a guess
        CString text;
        text.Format(LoadResourceString(Text_TimeLeft).View().data(), static_cast<int>(part * 100),
                    FormatTPos(CTPos(seconds * (1 - part) / part), 0));
        SetDlgItemText(TimeLeft, text);
    }
}

void ExportProgressDlg::OnPause() {
    if (m_pauseBegin) {
        m_paused += GetTickCount() - std::exchange(m_pauseBegin, 0);
        m_file.Resume();
    } else {
        m_pauseBegin = GetTickCount();
        m_file.Suspend();
    }
    SetDlgItemText(Pause, LoadResourceString(m_pauseBegin ? Text_Resume : Text_Pause));
}

LRESULT ExportProgressDlg::OnNotice(WPARAM notice, LPARAM result) {
    if (notice == CExportFile::Notice_Status) {
        End(static_cast<HRESULT>(result));
    }
    return 0;
}

void ExportProgressDlg::End(HRESULT result) {
    m_isRunning = false;
    KillTimer(1);
    if (SUCCEEDED(result)) {
        return EndDialog(IDOK);
    }
    const CString reason = m_file.GetReason();
    m_file.Exit();
    CString text;
    text.Format(LoadResourceString(Text_Failed).View().data(), m_file.GetPathName(), reason);
    AfxMessageBox(text, MB_OK | MB_ICONERROR);
    EndDialog(IDCANCEL);
}

void ExportProgressDlg::OnCancel() {
    m_isRunning = false;
    EndDialog(IDCANCEL);
}

} // namespace

bool ExportFilm(CKestravaDoc& document, CExportConfig& config, const CString& path, const CTRange& range, int quality) {
    CRenderEngine* const engine = document.GetRenderEngine();
    const bool useProxies = quality <= 1 && GetAppAttributesMgr().GetBool(u"Use Proxy Files", false);
    document.UpdateRender();
    engine->StopMiningFile(path);
    int result = IDCANCEL;
    {
        CExportFile file(&config, path);
        file.Init(engine, range, quality, useProxies);
        ExportProgressDlg dialog(file);
        result = static_cast<int>(dialog.DoModal());
    }
    engine->StartMiningFile(path);
    document.UpdateRender(); // the whole film again
    document.Seek(document.GetCaret());
    engine->Pause(); // shows it
    if (result == IDOK) {
        ShowStatusMessage(LoadResourceString(Text_Done) + path, 10'000);
    }
    return result == IDOK;
}
