#include "app/capture/NarrationDlg.h"

#include "app/capture/Texts.h"
#include "app/document/KestravaDoc.h"
#include "app/edits/Tracks.h"
#include "app/preview/PreviewPane.h"
#include "app/program/MainWindow.h"
#include "engine/playback/RenderEngine.h"
#include "platform/base/Translation.h"
#include "platform/uikit/Monitors.h"
#include "platform/windows/FrameWnd.h"
#include "platform/windows/Input.h"
#include "platform/windows/WinApp.h"
#include "ui/controls/RulerUnit.h"
#include "ui/controls/UiHelpers.h"
#include "ui/program/AppAttributesMgr.h"
#include "ui/program/Ids.h"
#include "ui/program/Program.h"

#include <algorithm>

using namespace OrvanAV;
using namespace Capture;

namespace {

constexpr UINT DialogId = 41300;
constexpr UINT MuteId = 1020, AgainId = 1021;
constexpr DWORD LongestStart = 3000; // milliseconds until a film plays at the latest

constexpr DWORD Tab = WS_VISIBLE | WS_TABSTOP;
constexpr Resources::DialogControl Controls[] = {
    {u"STATIC", 0xFFFF, u"&Microphone:", WS_VISIBLE, 7, 10, 44, 8},
    {u"COMBOBOX", CCaptureDialog::MicrophoneId, u"", Tab | CBS_DROPDOWNLIST, 54, 7, 150, 60},
    {u"STATIC", 0xFFFF, u"&Level:", WS_VISIBLE, 7, 29, 44, 8},
    {u"msctls_trackbar32", CCaptureDialog::LevelId, u"", Tab | TBS_NOTICKS, 54, 26, 150, 14},
    {u"BUTTON", MuteId, u"M&ute the film while recording", Tab | BS_AUTOCHECKBOX, 54, 45, 150, 10},
    {u"BUTTON", CCaptureDialog::RecordId, u"&Record", Tab | BS_DEFPUSHBUTTON, 54, 62, 60, 16},
    {u"BUTTON", AgainId, u"&Again", Tab, 118, 62, 46, 16},
    {u"STATIC", CCaptureDialog::TimeId, u"0:00", WS_VISIBLE | SS_CENTERIMAGE, 172, 62, 34, 16},
    {u"STATIC", CCaptureDialog::StatusId, u"", WS_VISIBLE | SS_NOPREFIX, 7, 86, 197, 24},
    {u"STATIC", CCaptureDialog::LevelsId, u"", WS_VISIBLE, 214, 7, 40, 103},
};
constexpr Resources::Dialog Dialogs[] = {
    {DialogId, u"Record Narration", WS_POPUP | WS_CAPTION | WS_SYSMENU, 261, 117, Controls}};
const Resources::Add addDialogs(Dialogs);

CFrameWnd* GetMainFrame() {
    return static_cast<CFrameWnd*>(AfxGetMainWnd());
}

// Why the voice will not be heard in the film: a text, or 0. Muting a track is also how people hear the film alone
// before they speak on.
UINT GetSilenceReason() {
    const Timeline::CTimeObject* object = FindTrack(NamedTrack::Narration);
    if (!object) { // there will be one
        object = GetOpenDocument()->GetTimeline()->GetAudioMaster();
        if (object->GetChild() && object->GetChild()->GetMediaObject()->GetSoloed()) {
            return Text_OtherTrackSolo;
        }
    }
    for (; object; object = object->GetParent()) {
        const Timeline::CMediaObject* const sound = object->GetMediaObject();
        if (sound && sound->IsMuted()) {
            return Text_TrackMuted;
        }
        if (sound && !sound->IsSoloed() && sound->GetSoloed()) {
            return Text_OtherTrackSolo;
        }
    }
    return 0;
}

} // namespace

CNarrationDlg* CNarrationDlg::s_open = nullptr;

BEGIN_MESSAGE_MAP(CNarrationDlg, CCaptureDialog)
ON_MESSAGE(WM_DESTROY, OnDestroy)
ON_COMMAND(MuteId, OnMute)
ON_COMMAND(AgainId, OnAgain)
END_MESSAGE_MAP()

// --- The window ------------------------------------------------------------------------------------------------------
CNarrationDlg::CNarrationDlg()
    : CCaptureDialog(DialogId, GetMainFrame(), Translated(GetTrackName(NamedTrack::Narration))),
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

void CNarrationDlg::FinishAny() {
    if (s_open) {
        s_open->FinishRecording();
    }
}

// Where it was the last time, or else beside the film, which one wants to see.
bool CNarrationDlg::OnInitDialog() {
    CRect place, preview;
    GetWindowRect(&place);
    GetPreviewPane()->GetWindowRect(&preview);
    const CPoint last(GetAppAttributesMgr().GetInt(u"NarrationX"), GetAppAttributesMgr().GetInt(u"NarrationY"));
    for (const CPoint corner : {last, {preview.right, preview.top}}) {
        const CRect wanted(corner, place.Size());
        const auto shows = [&](const OUIMonitor& monitor) { return !(monitor.rect & wanted).IsRectEmpty(); };
        if (std::ranges::any_of(OUIEnumDisplayMonitors(), shows)) {
            MoveWindow(OUIMoveIntoMonitor(wanted));
            break;
        }
    }
    CheckDlgButton(MuteId, GetAppAttributesMgr().GetBool(u"Narration Mute"));
    return CCaptureDialog::OnInitDialog();
}

// It stays in front after each piece: whoever presses Ctrl+S or Ctrl+Z then means the film.
bool CNarrationDlg::PreTranslateMessage(MSG* message) {
    return CCaptureDialog::PreTranslateMessage(message) ||
           (GetKeyState(VK_CONTROL) < 0 && GetMainFrame()->PreTranslateMessage(message));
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

// --- What it says ----------------------------------------------------------------------------------------------------
CString CNarrationDlg::GetReadyText() const {
    const CTPos caret = GetOpenDocument()->GetCaret();
    if (caret > 0 && IsAtEnd(caret)) {
        return LoadResourceString(Text_NarrationAtEnd);
    }
    const UINT silence = GetSilenceReason();
    const UINT advice = silence                                     ? silence
                        : m_lastPiece && m_lastPiece->from == caret ? Text_RecordOrAgain
                        : IsFilmMuted()                             ? 0
                                                                    : UINT{Text_WearHeadphones};
    const CString text = LoadAndFormat(Text_NarrationReady, FormatTime(caret));
    return advice ? text + u" " + LoadResourceString(advice) : text;
}

CString CNarrationDlg::GetRecordingText(const CString&) const {
    return LoadResourceString(m_isFilmOver ? Text_FilmIsOver : Text_Speak);
}

void CNarrationDlg::ShowState() {
    CCaptureDialog::ShowState();
    GetDlgItem(AgainId)->EnableWindow(IsRecording() ? HasBegun() : m_lastPiece && GetManager().IsOpen());
}

// --- Recordings ------------------------------------------------------------------------------------------------------
bool CNarrationDlg::IsFilmMuted() const {
    return IsDlgButtonChecked(MuteId) == 1;
}

bool CNarrationDlg::IsAtEnd(CTPos position) {
    const CTDur shownLast(Seconds(0.1)); // the last picture
    return position + shownLast >= GetOpenDocument()->GetExtent().GetRight();
}

void CNarrationDlg::OnMute() {
    GetAppAttributesMgr().Set(u"Narration Mute", IsFilmMuted());
    if (IsRecording()) {
        GetRenderEngine()->MuteAudio(IsFilmMuted());
    }
}

// A film takes up to a second to start. What is said is to lie where it was said, so recording begins when it moves.
void CNarrationDlg::OnStartCapture() {
    CKestravaDoc& film = *GetOpenDocument();
    GetRenderEngine()->MuteAudio(IsFilmMuted());
    m_place = {.from = IsFilmPlaying() ? GetRenderEngine()->GetTimelineTime() : film.GetCaret()};
    if (m_replaced && m_replaced->from != m_place.from) { // the user has gone elsewhere meanwhile
        m_replaced.reset();
    }
    m_playTime = GetTickCount();
    m_ticksSpokenAfter = 0;
    m_isFilmOver = IsAtEnd(m_place.from);
    if (!m_isFilmOver) {
        PlayFilm(1);
    }
    OnTick();
}

void CNarrationDlg::OnTick() {
    if (!IsRecording()) {
        return;
    }
    const CTPos now = GetRenderEngine()->GetTimelineTime();
    if (HasBegun()) {
        constexpr double FaintestVoice = -35; // dB
        EndAtJump(now);
        m_isFilmOver |= IsAtEnd(now);
        m_ticksSpokenAfter += m_isFilmOver && GetManager().GetCapturer().GetLevels().GetLevel(0, 0) > FaintestVoice;
        return;
    }
    const DWORD waited = GetTickCount() - m_playTime;
    // Just after a jump the film may still tell its old place, which is farther than it can have played by now.
    const bool moves = now > m_place.from && now < m_place.from + CTDur(Seconds((waited + 100) / 1000.0));
    if (moves || IsAtEnd(m_place.from) || waited > LongestStart) {
        m_place.start = moves ? now : m_place.from;
        m_lastSeen = {m_place.start, GetTickCount()};
        BeginCapture();
    }
}

// What is said after the user has gone elsewhere belongs to another piece.
void CNarrationDlg::EndAtJump(CTPos now) {
    constexpr double Jump = 1; // seconds: a busy computer does not play evenly
    const auto [position, time] = std::exchange(m_lastSeen, {now, GetTickCount()});
    const double played = (now - position).GetSeconds(), passed = (m_lastSeen.time - time) / 1000.0;
    if (!m_isFilmOver && (played < -Jump || played > passed + Jump)) {
        m_isElsewhere = true;
        StopCapture();
    }
}

void CNarrationDlg::OnSaveCapturedMedia(const CString& path) {
    // People stop recording a moment after the film has ended. Only words make the film longer, not that silence.
    constexpr int ShortestWord = 8; // ticks
    if (!IsAtEnd(m_place.from) && m_ticksSpokenAfter < ShortestWord) {
        m_place.latestEnd = GetOpenDocument()->GetExtent().GetRight();
    }
    m_lastPiece = ImportNarration(path, m_place, std::exchange(m_replaced, std::nullopt));
    m_place = {.from = m_lastPiece->end, .start = m_lastPiece->end}; // of what follows, when the file was full
}

void CNarrationDlg::OnStopCapture() {
    GetRenderEngine()->MuteAudio(false);
    SendCommand(ID_PAUSE);
    if (!std::exchange(m_isElsewhere, false)) {
        GetOpenDocument()->Seek(m_place.start);
    }
    if (std::exchange(m_isAgain, false)) {
        PostMessage(WM_COMMAND, AgainId);
    }
}

void CNarrationDlg::OnAgain() {
    if (IsRecording()) {
        m_isAgain = true;
        StopCapture();
    } else if (m_lastPiece) {
        m_replaced = m_lastPiece;
        GetOpenDocument()->Seek(m_lastPiece->from);
        OnRecord();
    }
}

void CNarrationDlg::OnHint(HintObject& hint) {
    if (hint.GetID() == Hint_DocumentEmptied) {
        m_lastPiece.reset();
        m_replaced.reset();
    }
    if (!IsRecording()) {
        return;
    }
    const bool isPaused = hint.GetID() == Hint_Paused && HasBegun();
    if (isPaused) {
        m_isFilmOver |= IsAtEnd(GetRenderEngine()->GetTimelineTime());
    }
    if ((isPaused && !m_isFilmOver) || hint.GetID() == Hint_FormatChanged) {
        StopCapture();
    }
}
