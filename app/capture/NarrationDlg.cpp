#include "app/capture/NarrationDlg.h"

#include "app/capture/CapturedMediaImport.h"
#include "app/document/KestravaDoc.h"
#include "app/storyboard/Texts.h"
#include "engine/playback/RenderEngine.h"
#include "platform/uikit/Monitors.h"
#include "platform/windows/FrameWnd.h"
#include "platform/windows/WinApp.h"
#include "ui/program/AppAttributesMgr.h"
#include "ui/program/Ids.h"
#include "ui/program/Program.h"

using namespace OrvanAV;

namespace {

constexpr UINT DialogId = 41300;
constexpr UINT MuteId = 1020;
constexpr DWORD LongestStart = 3000; // milliseconds until a film plays at the latest

constexpr DWORD tab = WS_VISIBLE | WS_TABSTOP;
constexpr Resources::DialogControl controls[] = {
    {u"STATIC", 0xFFFF, u"&Microphone:", WS_VISIBLE, 7, 9, 44, 8},
    {u"COMBOBOX", CCaptureDialog::MicrophoneId, u"", tab | CBS_DROPDOWNLIST, 54, 7, 150, 60},
    {u"STATIC", 0xFFFF, u"&Level:", WS_VISIBLE, 7, 29, 44, 8},
    {u"msctls_trackbar32", CCaptureDialog::LevelId, u"", tab | TBS_NOTICKS, 51, 26, 156, 14},
    {u"BUTTON", MuteId, u"M&ute the film while recording", tab | BS_AUTOCHECKBOX, 54, 45, 150, 10},
    {u"BUTTON", CCaptureDialog::RecordId, u"&Record", tab | BS_DEFPUSHBUTTON, 54, 62, 60, 16},
    {u"STATIC", CCaptureDialog::TimeId, u"0:00", WS_VISIBLE | SS_CENTERIMAGE, 122, 62, 40, 16},
    {u"STATIC", CCaptureDialog::StatusId, u"", WS_VISIBLE | SS_NOPREFIX, 7, 86, 197, 24},
    {u"STATIC", CCaptureDialog::LevelsId, u"", WS_VISIBLE, 214, 7, 40, 103},
};
constexpr Resources::Dialog dialogs[] = {
    {DialogId, u"Record Narration", WS_POPUP | WS_CAPTION | WS_SYSMENU, 261, 117, controls}};
const Resources::Add addDialogs(dialogs);

CFrameWnd* GetMainFrame() {
    return static_cast<CFrameWnd*>(AfxGetMainWnd());
}

} // namespace

CNarrationDlg* CNarrationDlg::s_open = nullptr;

BEGIN_MESSAGE_MAP(CNarrationDlg, CCaptureDialog)
ON_MESSAGE(WM_DESTROY, OnDestroy)
ON_COMMAND(MuteId, OnMute)
END_MESSAGE_MAP()

// --- The window ------------------------------------------------------------------------------------------------------
CNarrationDlg::CNarrationDlg()
    : CCaptureDialog(DialogId, GetMainFrame(), LoadResourceString(Storyboard::Text_Narration)),
      CHintObjectNotify(GetMainFrame()) {}

void CNarrationDlg::Open() {
    if (!s_open) {
        s_open = new CNarrationDlg; // it deletes itself
        s_open->Create(DialogId);
    }
    s_open->ShowWindow(SW_SHOW);
    s_open->SetActiveWindow();
}

void CNarrationDlg::CloseAny() {
    if (s_open) {
        s_open->OnCancel();
    }
}

bool CNarrationDlg::OnInitDialog() {
    CRect place;
    GetWindowRect(&place);
    const CPoint last(GetAppAttributesMgr().GetInt(u"NarrationX", 0), GetAppAttributesMgr().GetInt(u"NarrationY", 0));
    const CRect wanted(last, place.Size());
    for (const OUIMonitor& monitor : OUIEnumDisplayMonitors()) {
        if (CRect shared; shared.IntersectRect(monitor.rect, wanted)) {
            MoveWindow(OUIMoveIntoMonitor(wanted));
            break;
        }
    }
    return CCaptureDialog::OnInitDialog();
}

void CNarrationDlg::OnCancel() {
    if (!std::exchange(m_isClosing, true)) {
        FinishRecording();
        DestroyWindow();
    }
}

void CNarrationDlg::OnDestroy() {
    CRect place;
    GetWindowRect(&place);
    GetAppAttributesMgr().Set(u"NarrationX", place.left);
    GetAppAttributesMgr().Set(u"NarrationY", place.top);
    CCaptureDialog::OnDestroy();
}

void CNarrationDlg::PostNcDestroy() {
    s_open = nullptr;
    delete this;
}

// --- Recordings ------------------------------------------------------------------------------------------------------
bool CNarrationDlg::IsFilmMuted() const {
    return IsDlgButtonChecked(MuteId) == 1;
}

void CNarrationDlg::OnMute() {
    if (IsRecording()) {
        GetRenderEngine()->MuteAudio(IsFilmMuted());
    }
}

// A film takes up to a second to start. What is said is to lie where it was said, so recording begins when it moves.
void CNarrationDlg::OnStartCapture() {
    GetRenderEngine()->MuteAudio(IsFilmMuted());
    m_isFilmThere = true;
    m_start = GetRenderEngine()->GetTimelineTime();
    m_playTime = GetTickCount();
    SendCommand(ID_PLAY);
    OnTick();
}

void CNarrationDlg::OnTick() {
    if (!IsRecording() || HasBegun()) {
        return;
    }
    const CTPos now = GetRenderEngine()->GetTimelineTime();
    const bool isAtEnd = m_start >= GetOpenDocument()->GetExtent().GetRight(); // nothing will move
    if (now != m_start || isAtEnd || GetTickCount() - m_playTime > LongestStart) {
        m_start = now;
        BeginCapture();
    }
}

void CNarrationDlg::OnSaveCapturedMedia(const CString& path) {
    m_start = ImportNarration(path, m_isFilmThere ? std::optional(m_start) : std::nullopt);
}

void CNarrationDlg::OnStopCapture() {
    if (m_isFilmThere) {
        GetRenderEngine()->MuteAudio(false);
        SendCommand(ID_PAUSE);
        GetOpenDocument()->Seek(m_start);
    }
}

void CNarrationDlg::OnHint(HintObject& hint) {
    if (!IsRecording()) {
        return;
    }
    if (hint.GetID() == Hint_FormatChanged) {
        StopCapture();
    } else if (hint.GetID() == Hint_DocumentEmptied && m_isFilmThere) { // another one is being opened
        OnStopCapture();
        m_isFilmThere = false;
        StopCapture();
    }
}
