#include "app/capture/RipCDDlg.h"

#include "app/capture/Texts.h"
#include "platform/common/FileName.h"
#include "ui/controls/UiHelpers.h"

#include <algorithm>
#include <utility>

using namespace OrvanAV;
using namespace Capture;

namespace {

constexpr UINT DialogId = 41302;
enum Control : UINT {
    DriveId = 1001,
    TracksId,
    PreviousId,
    PlayId,
    StopId,
    NextId,
    PlaceId,
    PlayedTimeId,
    FileTypeId,
    FolderId,
    BrowseId,
    RipId,
    ProgressId,
    StatusId
};
constexpr UINT_PTR TickTimer = 1;
constexpr UINT TickMilliseconds = 200;
constexpr int TitleColumn = 1, LengthColumn = 2;

constexpr DWORD Tab = WS_VISIBLE | WS_TABSTOP;
constexpr Resources::DialogControl Controls[] = {
    {u"STATIC", 0xFFFF, u"&Drive:", WS_VISIBLE, 7, 9, 42, 8},
    {u"COMBOBOX", DriveId, u"", Tab | CBS_DROPDOWNLIST, 52, 7, 221, 60},
    {u"SysListView32", TracksId, u"", Tab | WS_BORDER | LVS_REPORT | LVS_SINGLESEL | LVS_NOSORTHEADER, 7, 26, 266, 120},
    {u"BUTTON", PreviousId, u"Pre&vious", Tab, 7, 151, 46, 14},
    {u"BUTTON", PlayId, u"&Play", Tab, 56, 151, 46, 14},
    {u"BUTTON", StopId, u"S&top", Tab, 105, 151, 46, 14},
    {u"BUTTON", NextId, u"&Next", Tab, 154, 151, 46, 14},
    {u"STATIC", PlayedTimeId, u"", WS_VISIBLE | SS_CENTERIMAGE, 206, 151, 67, 14},
    {u"msctls_trackbar32", PlaceId, u"", Tab | TBS_NOTICKS, 4, 167, 272, 14},
    {u"STATIC", 0xFFFF, u"&Save as:", WS_VISIBLE, 7, 190, 42, 8},
    {u"COMBOBOX", FileTypeId, u"", Tab | CBS_DROPDOWNLIST, 52, 188, 221, 60},
    {u"STATIC", 0xFFFF, u"Folder:", WS_VISIBLE | SS_CENTERIMAGE, 7, 206, 42, 14},
    {u"STATIC", FolderId, u"", WS_VISIBLE | SS_PATHELLIPSIS | SS_CENTERIMAGE, 52, 206, 165, 14},
    {u"BUTTON", BrowseId, u"Bro&wse...", Tab, 223, 206, 50, 14},
    {u"STATIC", StatusId, u"", WS_VISIBLE | SS_NOPREFIX, 7, 227, 266, 18},
    {u"msctls_progress32", ProgressId, u"", 0, 7, 252, 146, 12},
    {u"BUTTON", RipId, u"&Rip", Tab | BS_DEFPUSHBUTTON, 159, 250, 54, 16},
    {u"BUTTON", IDCANCEL, u"Close", Tab, 219, 250, 54, 16},
};
constexpr Resources::Dialog Dialogs[] = {{DialogId, u"Rip CD", WS_POPUP | WS_CAPTION | WS_SYSMENU, 280, 273, Controls}};
const Resources::Add addDialogs(Dialogs);

CString FormatSeconds(std::int64_t seconds) {
    return FormatText(u"%d:%02d", seconds / 60, seconds % 60);
}
int GetSeconds(const AudioDisc::Track& track) {
    return track.length * AudioDisc::SectorSamples / AudioDisc::SampleRate;
}

// Files are named after the song, where the disc tells.
CString GetFileNamePrefix(const AudioDisc::Track& track) {
    const CString invalid = OCFileName::GetInvalidCharacters();
    CString name = track.title;
    for (const char16_t character : invalid.View()) {
        name.Replace(character, u'_');
    }
    return name.IsEmpty() ? LoadResourceString(Text_Capture) : name + u" ";
}

} // namespace

BEGIN_MESSAGE_MAP(CRipCDDlg, CDialog)
ON_MESSAGE(WM_DESTROY, OnDestroy)
ON_MESSAGE(WM_TIMER, OnTimer)
ON_CONTROL(CBN_SELCHANGE, DriveId, OnDrive)
ON_NOTIFY(LVN_ITEMCHANGED, TracksId, ShowState)
ON_NOTIFY(NM_DBLCLK, TracksId, OnDoubleClick)
ON_MESSAGE(WM_HSCROLL, OnHScroll)
ON_COMMAND(PreviousId, OnPrevious)
ON_COMMAND(PlayId, OnPlay)
ON_COMMAND(StopId, OnStop)
ON_COMMAND(NextId, OnNext)
ON_COMMAND(RipId, OnRip)
ON_COMMAND(BrowseId, OnBrowse)
END_MESSAGE_MAP()

CRipCDDlg::CRipCDDlg(CWnd* parent) : CDialog(DialogId, parent), m_media(LoadResourceString(Text_Capture)) {}

void CRipCDDlg::DoDataExchange(CDataExchange* exchange) {
    DDX_Control(exchange, DriveId, m_drives);
    DDX_Control(exchange, TracksId, m_tracks);
    DDX_Control(exchange, FileTypeId, m_fileTypes);
    DDX_Control(exchange, ProgressId, m_progress);
    DDX_Control(exchange, PlaceId, m_place);
}

bool CRipCDDlg::OnInitDialog() {
    CDialog::OnInitDialog();
    m_tracks.SetExtendedStyle(LVS_EX_CHECKBOXES | LVS_EX_FULLROWSELECT);
    m_tracks.InsertColumn(0, LoadResourceString(Text_TrackNumber), LVCFMT_LEFT, 55);
    m_tracks.InsertColumn(TitleColumn, LoadResourceString(Text_TrackTitle), LVCFMT_LEFT, 270);
    m_tracks.InsertColumn(LengthColumn, LoadResourceString(Text_TrackLength), LVCFMT_RIGHT);
    m_tracks.SetColumnWidth(LengthColumn, LVSCW_AUTOSIZE_USEHEADER);
    m_fileTypes.SetItemData(m_fileTypes.AddString(LoadResourceString(Text_Wav)), CExportOptions::Wav);
    m_fileTypes.SetItemData(m_fileTypes.AddString(LoadResourceString(Text_WindowsMediaAudio)),
                            CExportOptions::WindowsMediaVideo);
    m_fileTypes.SetCurSel(0);
    SetDlgItemText(FolderId, m_media.GetPath());
    SetDefID(RipId);
    m_disc.emplace(static_cast<CCDControlEvents&>(*this));
    SetTimer(TickTimer, TickMilliseconds);
    ShowState();
    return true;
}

void CRipCDDlg::OnDestroy() {
    m_disc.reset();
    CDialog::OnDestroy();
}

// --- The disc --------------------------------------------------------------------------------------------------------
void CRipCDDlg::OnDrivesChanged() {
    const CString chosen = m_drives.GetWindowText();
    m_drives.ResetContent();
    for (const AudioDrive& drive : m_disc->GetCDDrives()) {
        m_drives.AddString(drive.name);
    }
    m_drives.SetCurSel(std::max(m_drives.FindStringExact(-1, chosen), 0));
    if (m_drives.GetWindowText() != chosen) {
        OnDrive();
    }
    ShowState();
}

void CRipCDDlg::OnDrive() {
    if (const int index = m_drives.GetCurSel(); index >= 0) {
        m_disc->OpenDevice(m_disc->GetCDDrives()[static_cast<std::size_t>(index)].path);
    }
    ShowState();
}

void CRipCDDlg::OnMediaChanged() {
    m_rippedRow = m_playedRow = -1;
    m_tracks.DeleteAllItems();
    const std::vector<AudioDisc::Track>& tracks = m_disc->GetTracks();
    for (std::size_t i = 0; i < tracks.size(); ++i) {
        if (tracks[i].isAudio) {
            const int row = m_tracks.InsertItem(m_tracks.GetItemCount(), FormatText(u"%d", i + 1));
            const bool hasArtist = !tracks[i].artist.IsEmpty();
            m_tracks.SetItemText(row, TitleColumn,
                                 tracks[i].title + (hasArtist ? u" - " + tracks[i].artist : CString()));
            m_tracks.SetItemText(row, LengthColumn, FormatSeconds(GetSeconds(tracks[i])));
            m_tracks.SetItemData(row, i);
            m_tracks.SetCheck(row);
        }
    }
    m_tracks.SetItemState(0, LVIS_SELECTED | LVIS_FOCUSED, LVIS_SELECTED | LVIS_FOCUSED);
    ShowState();
}

const AudioDisc::Track& CRipCDDlg::GetTrack(int row) const {
    return m_disc->GetTracks()[m_tracks.GetItemData(row)];
}

// --- Playing: from one checked track to the next ---------------------------------------------------------------------
bool CRipCDDlg::IsHeard() const {
    return m_disc->GetState() == CCDControl::Playing || m_disc->GetState() == CCDControl::Paused;
}

void CRipCDDlg::PlayRow(int row, CTPos from) {
    if (IsRipping() || row < 0 || row >= m_tracks.GetItemCount()) {
        return;
    }
    m_playedRow = row;
    m_disc->PlayTrack(m_tracks.GetItemData(row), from);
    m_place.SetRange(0, GetSeconds(GetTrack(row)));
    m_tracks.SetItemState(row, LVIS_SELECTED | LVIS_FOCUSED, LVIS_SELECTED | LVIS_FOCUSED);
    ShowState();
}

void CRipCDDlg::OnPlay() {
    if (m_disc->GetState() == CCDControl::Playing) {
        m_disc->Pause();
    } else if (m_disc->GetState() == CCDControl::Paused && m_tracks.GetSelectionMark() == m_playedRow) {
        m_disc->Resume();
    } else {
        PlayRow(m_tracks.GetSelectionMark());
    }
    ShowState();
}

void CRipCDDlg::OnStop() {
    m_disc->Stop();
    ShowState();
}

// The first press goes to the beginning, as with every player.
void CRipCDDlg::OnPrevious() {
    constexpr std::int64_t AtBeginning = 3'000; // milliseconds
    const bool isInside = IsHeard() && m_disc->GetPosition().GetMilliseconds() > AtBeginning;
    PlayRow((IsHeard() ? m_playedRow : m_tracks.GetSelectionMark()) - !isInside);
}

void CRipCDDlg::OnNext() {
    PlayRow((IsHeard() ? m_playedRow : m_tracks.GetSelectionMark()) + 1);
}

void CRipCDDlg::OnStopped() {
    PlayRow(FindCheckedRow(m_playedRow + 1));
    ShowState();
}

void CRipCDDlg::OnHScroll(UINT code, UINT, CScrollBar*) {
    m_isSeeking = code == SB_THUMBTRACK; // the drive is slow: it goes there when the slider is let go
    if (!m_isSeeking && IsHeard()) {
        PlayRow(m_playedRow, Seconds(m_place.GetPos()));
    }
}

void CRipCDDlg::OnTimer(UINT_PTR id) {
    if (id != TickTimer) {
        return CDialog::OnTimer(id);
    }
    const std::int64_t seconds = m_disc->GetPosition().GetMilliseconds() / 1000;
    if (IsHeard()) {
        const std::int64_t left = std::max<std::int64_t>(GetSeconds(GetTrack(m_playedRow)) - seconds, 0);
        SetDlgItemText(PlayedTimeId, FormatSeconds(seconds) + u"   -" + FormatSeconds(left));
        if (!m_isSeeking) {
            m_place.SetPos(static_cast<int>(seconds));
        }
    }
    if (IsRipping()) {
        m_progress.SetPos(static_cast<int>(100 * seconds / std::max(GetSeconds(GetTrack(m_rippedRow)), 1)));
    }
}

// --- Ripping: one checked track after the other ----------------------------------------------------------------------
int CRipCDDlg::FindCheckedRow(int from) const {
    for (int row = from; row < m_tracks.GetItemCount(); ++row) {
        if (m_tracks.GetCheck(row)) {
            return row;
        }
    }
    return -1;
}

void CRipCDDlg::OnRip() {
    if (IsRipping()) {
        m_disc->Stop();
        m_rippedRow = -1;
        ShowState();
    } else {
        m_damage.Empty();
        m_media.UpdateFolder();
        SetDlgItemText(FolderId, m_media.GetPath());
        RipNext(0);
    }
}

void CRipCDDlg::RipNext(int from) {
    m_rippedRow = FindCheckedRow(from);
    if (IsRipping()) {
        const auto type = static_cast<CExportOptions::FileType>(m_fileTypes.GetItemData(m_fileTypes.GetCurSel()));
        m_media.SetPrefix(GetFileNamePrefix(GetTrack(m_rippedRow)));
        const CCapturedMedia* const media = m_media.GetCapturedMedia(type == CExportOptions::Wav ? u"wav" : u"wma");
        if (!media || !m_disc->CaptureTrack(m_tracks.GetItemData(m_rippedRow), type, media->GetPathName())) {
            m_rippedRow = -1;
            AfxMessageBox(media ? m_disc->GetReason() : LoadAndFormat(Text_NoFolder, m_media.GetPath()), MB_ICONERROR);
        }
    }
    ShowState();
    if (!IsRipping() && !m_damage.IsEmpty()) {
        AfxMessageBox(LoadAndFormat(Text_CleanDisc, std::exchange(m_damage, {})), MB_ICONERROR);
    }
}

void CRipCDDlg::OnTrackCaptured(const CString& path) {
    if (!path.IsEmpty()) {
        m_media.Find(path)->SetDelete(false);
        m_files.push_back(path);
        m_tracks.SetCheck(m_rippedRow, false);
    } else if (m_disc->IsDamaged()) { // people do not wait beside it to go on with the next
        m_damage += LoadAndFormat(Text_TrackDamage, m_tracks.GetItemText(m_rippedRow, 0), m_disc->GetReason()) + u"\n";
    } else {
        m_rippedRow = -1;
        ShowState();
        AfxMessageBox(m_disc->GetReason(), MB_ICONERROR);
        return;
    }
    RipNext(m_rippedRow + 1);
}

void CRipCDDlg::OnBrowse() {
    m_media.AskForFolder(*this);
    SetDlgItemText(FolderId, m_media.GetPath());
}

// --- What can be done, and what is going on --------------------------------------------------------------------------
CString CRipCDDlg::GetStateText() const {
    if (m_disc->GetCDDrives().empty()) {
        return LoadResourceString(m_disc->HasDrives() ? Text_NoDrive : Text_SearchingDrives);
    }
    if (m_disc->IsLoading()) {
        return LoadResourceString(Text_ReadingDisc);
    }
    if (m_tracks.GetItemCount() == 0) {
        return LoadResourceString(Text_NoDisc);
    }
    if (IsRipping()) {
        return LoadAndFormat(Text_Ripping, m_tracks.GetItemText(m_rippedRow, 0));
    }
    return m_files.empty() ? LoadResourceString(Text_ChooseTracks) : LoadAndFormat(Text_Ripped, m_files.size());
}

void CRipCDDlg::ShowState() {
    if (!m_disc) {
        return;
    }
    const bool isPlaying = m_disc->GetState() == CCDControl::Playing;
    m_keepAwake.Set(IsRipping() || isPlaying ? KeepAwake::Working : KeepAwake::Nothing);
    SetDlgItemText(PlayId, LoadResourceString(isPlaying ? Text_Pause : Text_Play));
    SetDlgItemText(RipId, LoadResourceString(IsRipping() ? Text_Stop : Text_Rip));
    for (const UINT id : {PreviousId, PlayId, NextId}) {
        GetDlgItem(static_cast<int>(id))->EnableWindow(!IsRipping() && m_tracks.GetItemCount() > 0);
    }
    GetDlgItem(StopId)->EnableWindow(IsHeard());
    m_place.EnableWindow(IsHeard());
    if (!IsHeard()) {
        m_place.SetPos(0);
        SetDlgItemText(PlayedTimeId, {});
    }
    GetDlgItem(RipId)->EnableWindow(IsRipping() || FindCheckedRow() >= 0);
    for (CWnd* const control : {static_cast<CWnd*>(&m_drives), static_cast<CWnd*>(&m_fileTypes),
                                static_cast<CWnd*>(&m_tracks), GetDlgItem(BrowseId)}) {
        control->EnableWindow(!IsRipping());
    }
    m_progress.ShowWindow(IsRipping() ? SW_SHOW : SW_HIDE);
    SetDlgItemText(StatusId, GetStateText());
}
