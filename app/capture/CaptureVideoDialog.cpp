#include "app/capture/CaptureVideoDialog.h"

#include "app/capture/CameraSettingsDlg.h"
#include "app/capture/DeviceSettings.h"
#include "app/capture/InterruptedRecording.h"
#include "app/capture/TapeDlg.h"
#include "app/capture/Texts.h"
#include "platform/base/File.h"
#include "platform/base/Path.h"
#include "platform/common/FileName.h"
#include "platform/common/KnownFiles.h"
#include "platform/devices/InputLevel.h"
#include "ui/controls/UiHelpers.h"
#include "ui/program/AppAttributesMgr.h"

#include <algorithm>

using namespace OrvanAV;
using namespace Capture;

namespace {

constexpr UINT DialogId = 41301;
enum Control : UINT {
    ViewId = 1030,
    FormatId,
    InputLabelId,
    InputId,
    StandardId,
    CameraSettingsId,
    LineLabelId,
    LineId,
    SidesId,
    HearId,
    FileTypeId,
    QualityId,
    FolderId,
    BrowseId,
    LostId,
    ListId,
    DeleteId,
    TapeId,
    StopsId,
    MinutesId,
    MinutesArrows,
    SplitId,
    TimelineId
};

constexpr DWORD Tab = WS_VISIBLE | WS_TABSTOP;
constexpr int Labels = 320, Fields = 368, Right = 509, Half = (Right - Fields - 4) / 2, Second = Right - Half;
constexpr Resources::DialogControl Controls[] = {
    {u"STATIC", ViewId, u"", WS_VISIBLE, 7, 7, 256, 144},
    {u"STATIC", CCaptureDialog::LevelsId, u"", WS_VISIBLE, 270, 7, 40, 144},
    {u"BUTTON", CCaptureDialog::RecordId, u"&Record", Tab | BS_DEFPUSHBUTTON, 7, 158, 60, 16},
    {u"STATIC", CCaptureDialog::TimeId, u"0:00", WS_VISIBLE | SS_CENTERIMAGE, 75, 158, 40, 16},
    {u"STATIC", LostId, u"", WS_VISIBLE | SS_CENTERIMAGE, 118, 158, 192, 16},
    {u"STATIC", CCaptureDialog::StatusId, u"", WS_VISIBLE | SS_NOPREFIX, 7, 181, 303, 24},

    {u"STATIC", 0xFFFF, u"&Camera:", WS_VISIBLE, Labels, 10, Fields - Labels, 8},
    {u"COMBOBOX", CCaptureDialog::CameraId, u"", Tab | CBS_DROPDOWNLIST, Fields, 7, Right - Fields, 60},
    {u"STATIC", 0xFFFF, u"Si&ze:", WS_VISIBLE, Labels, 27, Fields - Labels, 8},
    {u"COMBOBOX", FormatId, u"", Tab | CBS_DROPDOWNLIST, Fields, 24, Right - Fields, 100},
    {u"STATIC", InputLabelId, u"&Input:", 0, Labels, 44, Fields - Labels, 8},
    {u"COMBOBOX", InputId, u"", WS_TABSTOP | CBS_DROPDOWNLIST, Fields, 41, Half, 60},
    {u"COMBOBOX", StandardId, u"", WS_TABSTOP | CBS_DROPDOWNLIST, Second, 41, Half, 60},
    {u"BUTTON", CameraSettingsId, u"Camera Se&ttings...", Tab, Fields, 58, Half, 14},

    {u"STATIC", 0xFFFF, u"&Microphone:", WS_VISIBLE, Labels, 83, Fields - Labels, 8},
    {u"COMBOBOX", CCaptureDialog::MicrophoneId, u"", Tab | CBS_DROPDOWNLIST, Fields, 80, Right - Fields, 60},
    {u"COMBOBOX", SidesId, u"", Tab | CBS_DROPDOWNLIST, Fields, 97, Half, 60},
    {u"COMBOBOX", LineId, u"", WS_TABSTOP | CBS_DROPDOWNLIST, Second, 97, Half, 60},
    {u"STATIC", 0xFFFF, u"&Level:", WS_VISIBLE, Labels, 116, Fields - Labels, 8},
    {u"msctls_trackbar32", CCaptureDialog::LevelId, u"", Tab | TBS_NOTICKS, Fields, 113, Right - Fields, 14},
    {u"BUTTON", HearId, u"&Hear it now: wear headphones", Tab | BS_AUTOCHECKBOX, Fields, 129, Right - Fields, 10},

    {u"STATIC", 0xFFFF, u"Sa&ve as:", WS_VISIBLE, Labels, 151, Fields - Labels, 8},
    {u"COMBOBOX", FileTypeId, u"", Tab | CBS_DROPDOWNLIST, Fields, 148, Right - Fields, 60},
    {u"STATIC", 0xFFFF, u"&Quality:", WS_VISIBLE, Labels, 168, Fields - Labels, 8},
    {u"COMBOBOX", QualityId, u"", Tab | CBS_DROPDOWNLIST, Fields, 165, Right - Fields, 60},
    {u"STATIC", 0xFFFF, u"Folder:", WS_VISIBLE | SS_CENTERIMAGE, Labels, 182, Fields - Labels, 14},
    {u"STATIC", FolderId, u"", WS_VISIBLE | SS_PATHELLIPSIS | SS_CENTERIMAGE, Fields, 182, Right - Fields - 52, 14},
    {u"BUTTON", BrowseId, u"Bro&wse...", Tab, Right - 48, 182, 48, 14},
    {u"BUTTON", StopsId, u"Stop a&fter", Tab | BS_AUTOCHECKBOX, Labels, 201, 46, 10},
    {u"EDIT", MinutesId, u"", Tab | WS_BORDER | ES_NUMBER, Fields, 200, 34, 12},
    {u"msctls_updown32", MinutesArrows, u"",
     WS_VISIBLE | UDS_ALIGNRIGHT | UDS_AUTOBUDDY | UDS_ARROWKEYS | UDS_SETBUDDYINT, 0, 0, 0, 0},
    {u"STATIC", 0xFFFF, u"minutes", WS_VISIBLE, Fields + 38, 202, 50, 8},
    {u"BUTTON", SplitId, u"A &new file for each scene", Tab | BS_AUTOCHECKBOX, Labels, 217, Right - Labels, 10},

    {u"STATIC", 0xFFFF, u"Recordin&gs for the film:", WS_VISIBLE, 7, 210, 150, 8},
    {u"LISTBOX", ListId, u"", Tab | WS_BORDER | WS_VSCROLL | LBS_NOTIFY, 7, 220, 303, 61},
    {u"BUTTON", DeleteId, u"&Delete", Tab, Labels, 233, 48, 14},
    {u"BUTTON", TapeId, u"Fr&om Tape...", Tab, Right - 60, 233, 60, 14},
    {u"BUTTON", TimelineId, u"&Put them on the timeline, too", Tab | BS_AUTOCHECKBOX, Labels, 251, Right - Labels, 10},
    {u"BUTTON", IDCANCEL, u"Close", Tab, Right - 60, 265, 60, 16},
};
constexpr Resources::Dialog Dialogs[] = {
    {DialogId, u"Capture", WS_POPUP | WS_CAPTION | WS_SYSMENU, Right + 7, 288, Controls}};
const Resources::Add addDialogs(Dialogs);

CString Describe(const CameraFormat& format) {
    return LoadAndFormat(Text_PictureFormat, format.size.cx, format.size.cy, format.frameRate);
}

// The largest that looks smooth, and that every computer can compress while it comes.
int FindUsualFormat(const std::vector<CameraFormat>& formats) {
    const auto found = std::ranges::find_if(
        formats, [](const CameraFormat& one) { return one.frameRate >= 24 && one.size.cy <= 1080; });
    return found != formats.end() ? static_cast<int>(found - formats.begin()) : 0;
}

} // namespace

BEGIN_MESSAGE_MAP(CCaptureVideoDialog, CCaptureDialog)
ON_CONTROL(CBN_SELCHANGE, CameraId, OnCamera)
ON_CONTROL(CBN_SELCHANGE, FormatId, OnPicture)
ON_CONTROL(CBN_SELCHANGE, InputId, OnPicture)
ON_CONTROL(CBN_SELCHANGE, StandardId, OnPicture)
ON_CONTROL(CBN_SELCHANGE, SidesId, OnSides)
ON_CONTROL(CBN_SELCHANGE, LineId, OnLine)
ON_CONTROL(CBN_SELCHANGE, QualityId, OnOption)
ON_COMMAND(CameraSettingsId, OnCameraSettings)
ON_COMMAND(HearId, OnHear)
ON_CONTROL(LBN_SELCHANGE, ListId, ShowState)
ON_COMMAND(BrowseId, OnBrowse)
ON_COMMAND(DeleteId, OnDelete)
ON_COMMAND(TapeId, OnTape)
ON_COMMAND(StopsId, OnOption)
ON_COMMAND(SplitId, OnOption)
ON_COMMAND(TimelineId, OnOption)
ON_CONTROL(EN_CHANGE, MinutesId, OnOption)
END_MESSAGE_MAP()

CCaptureVideoDialog::CCaptureVideoDialog(CWnd* parent)
    : CCaptureDialog(DialogId, parent, LoadResourceString(Text_Capture)) {}

bool CCaptureVideoDialog::OnInitDialog() {
    m_view.Create(this, ViewId + 100);
    m_view.MoveWindow(TakePlace(*this, ViewId));
    const auto list = [this](UINT id, UINT first, UINT last, int chosen) {
        auto& combo = *static_cast<CComboBox*>(GetDlgItem(static_cast<int>(id)));
        for (UINT text = first; text <= last; ++text) {
            combo.AddString(LoadResourceString(text));
        }
        combo.SetCurSel(std::clamp(chosen, 0, combo.GetCount() - 1));
    };
    list(SidesId, Text_BothSides, Text_MixedSides, 0);
    list(QualityId, Text_SmallFile, Text_BestQuality, GetAppAttributesMgr().GetInt(u"Capture Quality"));
    constexpr int Longest = 24 * 60;
    const AppAttributesMgr& settings = GetAppAttributesMgr();
    const int minutes = settings.GetInt(u"Capture Minutes");
    CheckDlgButton(StopsId, settings.GetBool(u"Capture Stops"));
    CheckDlgButton(SplitId, settings.GetBool(u"Capture Split By Shot"));
    CheckDlgButton(TimelineId, settings.GetBool(u"Capture To Timeline"));
    static_cast<CSpinButtonCtrl*>(GetDlgItem(MinutesArrows))->SetRange(1, Longest); // from here on OnOption is called
    SetDlgItemInt(MinutesId, minutes);
    return CCaptureDialog::OnInitDialog();
}

void CCaptureVideoDialog::OnOption() {
    AppAttributesMgr& settings = GetAppAttributesMgr();
    settings.Set(u"Capture Minutes", std::max(GetDlgItemInt(MinutesId), 1));
    settings.Set(u"Capture Stops", IsDlgButtonChecked(StopsId) == 1);
    settings.Set(u"Capture Split By Shot", IsSplitByShot());
    settings.Set(u"Capture To Timeline", IsDlgButtonChecked(TimelineId) == 1);
    settings.Set(u"Capture Quality", static_cast<int>(GetQuality()));
}

void CCaptureVideoDialog::OnCancel() {
    FinishRecording();
    CCaptureDialog::OnCancel();
}

void CCaptureVideoDialog::ShowState() {
    CCaptureDialog::ShowState();
    SetDlgItemText(FolderId, GetMediaList().GetPath());
    const bool isIdle = !IsRecording();
    for (const UINT id : std::initializer_list<UINT>{CameraId, FormatId, InputId, StandardId, FileTypeId}) {
        auto& list = *static_cast<CComboBox*>(GetDlgItem(static_cast<int>(id)));
        list.EnableWindow(isIdle && list.GetCount() > 1);
    }
    GetDlgItem(QualityId)->EnableWindow(isIdle && GetCamera());
    GetDlgItem(SplitId)->EnableWindow(isIdle && GetCamera());
    GetDlgItem(SidesId)->EnableWindow(isIdle && !GetDevice(MicrophoneId).IsEmpty());
    GetDlgItem(BrowseId)->EnableWindow(isIdle);
    GetDlgItem(TapeId)->EnableWindow(isIdle);
    GetDlgItem(DeleteId)->EnableWindow(isIdle && static_cast<CListBox*>(GetDlgItem(ListId))->GetCurSel() >= 0);
}

void CCaptureVideoDialog::OnTick() {
    const CCapturer& capturer = GetManager().GetCapturer();
    CMediaType type;
    const std::shared_ptr<const DecodedPicture> picture = capturer.GetPicture(&type);
    m_view.Show(picture, type.pixelAspect);
    const int lost = HasBegun() ? capturer.GetDroppedFrames() : 0;
    const CString text = lost > 0 ? LoadAndFormat(Text_LostPictures, lost) : CString();
    if (GetDlgItemText(LostId) != text) {
        SetDlgItemText(LostId, text);
    }
    const AppAttributesMgr& settings = GetAppAttributesMgr();
    const auto minutes = static_cast<DWORD>(settings.GetInt(u"Capture Minutes"));
    if (HasBegun() && settings.GetBool(u"Capture Stops") && GetSeconds() >= minutes * 60) {
        StopCapture();
    }
}

// How large the file is, and for how long the disk has room when it goes on growing like this.
CString CCaptureVideoDialog::GetRecordingText(const CString& path) const {
    constexpr DWORD Settled = 5; // seconds
    const auto [state, file] = KnownFiles::Recall(path);
    ULONGLONG free = 0;
    if (GetFileSeconds() < Settled || state != KnownFiles::There || file.m_size <= 0 ||
        !GetDiskFreeSpaceExW(OCFileName::GetPath(path), free)) {
        return CCaptureDialog::GetRecordingText(path);
    }
    const auto size = static_cast<double>(file.m_size);
    const int minutes = static_cast<int>(static_cast<double>(free) / size * GetFileSeconds() / 60);
    const CString room =
        minutes >= 120 ? LoadAndFormat(Text_Hours, minutes / 60) : LoadAndFormat(Text_Minutes, minutes);
    return LoadAndFormat(Text_SizeAndRoom, OCFileName::GetFile(path), size / (1 << 20), room);
}

// --- Devices ---------------------------------------------------------------------------------------------------------
const CaptureDevice* CCaptureVideoDialog::GetCamera() const {
    const std::vector<CaptureDevice>& cameras = GetManager().GetDevices(CaptureKind::Camera);
    const auto found = std::ranges::find(cameras, GetDevice(CameraId), &CaptureDevice::name);
    return found != cameras.end() ? &*found : nullptr;
}

UINT CCaptureVideoDialog::GetDeviceAdvice() const {
    if (!GetDevice(CameraId).IsEmpty() || !GetDevice(MicrophoneId).IsEmpty()) {
        return 0;
    }
    return GetManager().GetDevices(CaptureKind::Camera).empty() && !HasMicrophone() ? Text_NoDevices
                                                                                    : Text_ChooseDevice;
}

void CCaptureVideoDialog::ListDevices() {
    CCaptureDialog::ListDevices(CameraId, CaptureKind::Camera, Text_NoPictures);
    CCaptureDialog::ListDevices(MicrophoneId, CaptureKind::Microphone, Text_NoSound);
    ListPictures();
    ListFileTypes();
}

void CCaptureVideoDialog::ListPictures() {
    auto& formats = *static_cast<CComboBox*>(GetDlgItem(FormatId));
    auto& inputs = *static_cast<CComboBox*>(GetDlgItem(InputId));
    auto& standards = *static_cast<CComboBox*>(GetDlgItem(StandardId));
    for (CComboBox* const list : {&formats, &inputs, &standards}) {
        list->ResetContent();
    }
    if (const CaptureDevice* const camera = GetCamera()) {
        for (const CameraFormat& format : camera->formats) {
            formats.AddString(Describe(format));
        }
        const int chosen = formats.FindStringExact(-1, GetDeviceSetting(camera->name, u"Format", CString()));
        formats.SetCurSel(chosen >= 0 ? chosen : FindUsualFormat(camera->formats));
        const auto list = [&](CComboBox& box, const std::vector<CString>& choices, const char16_t* setting) {
            for (const CString& choice : choices) {
                box.AddString(choice);
            }
            box.SetCurSel(std::max(box.FindStringExact(-1, GetDeviceSetting(camera->name, setting, CString())), 0));
        };
        list(inputs, camera->inputs, u"Input");
        if (!camera->standards.empty()) {
            standards.AddString(LoadResourceString(Text_AsItIs));
            list(standards, camera->standards, u"Standard");
        }
    }
    const bool hasInputs = inputs.GetCount() > 0, hasStandards = standards.GetCount() > 0; // few have
    GetDlgItem(InputLabelId)->ShowWindow(hasInputs || hasStandards ? SW_SHOW : SW_HIDE);
    inputs.ShowWindow(hasInputs ? SW_SHOW : SW_HIDE);
    standards.ShowWindow(hasStandards ? SW_SHOW : SW_HIDE);
}

CaptureSettings CCaptureVideoDialog::GetSettings() const {
    CaptureSettings settings = CCaptureDialog::GetSettings();
    if (const CaptureDevice* const camera = GetCamera()) {
        const int format = static_cast<CComboBox*>(GetDlgItem(FormatId))->GetCurSel();
        settings.camera = camera->name;
        settings.picture = format >= 0 ? camera->formats[static_cast<std::size_t>(format)] : CameraFormat();
        settings.input = GetDlgItemText(InputId);
        const auto& standards = *static_cast<CComboBox*>(GetDlgItem(StandardId));
        settings.standard = standards.GetCurSel() > 0 ? standards.GetWindowText() : CString(); // the first: as it is
    }
    return settings;
}

void CCaptureVideoDialog::OnCamera() {
    ListPictures();
    ListFileTypes();
    ChooseDevice(CaptureKind::Camera);
}

void CCaptureVideoDialog::OnPicture() {
    SetDeviceSetting(GetDevice(CameraId), u"Format", GetDlgItemText(FormatId));
    SetDeviceSetting(GetDevice(CameraId), u"Input", GetDlgItemText(InputId));
    SetDeviceSetting(GetDevice(CameraId), u"Standard", GetDlgItemText(StandardId));
    OpenDevices();
}

void CCaptureVideoDialog::OnOpenDevices() {
    const CaptureSettings& settings = GetManager().GetCapturer().GetSettings();
    ApplyCameraSettings(settings.camera);
    GetDlgItem(CameraSettingsId)
        ->EnableWindow(!settings.camera.IsEmpty() && !GetCameraControls(settings.camera).empty());
    static_cast<CComboBox*>(GetDlgItem(SidesId))->SetCurSel(static_cast<int>(settings.sides));
    auto& list = *static_cast<CComboBox*>(GetDlgItem(LineId));
    const InputLines lines = GetInputLines(settings.microphone);
    list.ResetContent();
    for (const CString& line : lines.all) {
        list.AddString(line);
    }
    list.SetCurSel(list.FindStringExact(-1, lines.chosen));
    list.ShowWindow(lines.all.empty() ? SW_HIDE : SW_SHOW);
}

void CCaptureVideoDialog::OnCameraSettings() {
    CCameraSettingsDlg(GetDevice(CameraId), this).DoModal();
}

void CCaptureVideoDialog::OnSides() {
    SetDeviceSetting(GetDevice(MicrophoneId), u"Sides", static_cast<CComboBox*>(GetDlgItem(SidesId))->GetCurSel());
    OpenDevices();
}

void CCaptureVideoDialog::OnLine() {
    SetInputLine(GetDevice(MicrophoneId), GetDlgItemText(LineId));
}

void CCaptureVideoDialog::OnHear() {
    GetManager().SetAudible(IsDlgButtonChecked(HearId) == 1);
}

// --- Files -----------------------------------------------------------------------------------------------------------
void CCaptureVideoDialog::ListFileTypes() {
    auto& list = *static_cast<CComboBox*>(GetDlgItem(FileTypeId));
    const int before = list.GetCurSel() >= 0 ? static_cast<int>(list.GetItemData(list.GetCurSel())) : -1;
    list.ResetContent();
    const auto add = [&](CExportOptions::FileType type, UINT text) {
        const int index = list.AddString(LoadResourceString(text));
        list.SetItemData(index, type);
        if (index == 0 || type == before) {
            list.SetCurSel(index);
        }
    };
    if (GetCamera()) {
        add(CExportOptions::WindowsMediaVideo, Text_WindowsMedia);
        add(CExportOptions::Avi, Text_Avi);
    } else {
        add(CExportOptions::Wav, Text_Wav);
    }
}

CExportOptions::FileType CCaptureVideoDialog::GetFileType() const {
    const auto& list = *static_cast<CComboBox*>(GetDlgItem(FileTypeId));
    return static_cast<CExportOptions::FileType>(list.GetItemData(list.GetCurSel()));
}

bool CCaptureVideoDialog::IsSplitByShot() const {
    return IsDlgButtonChecked(SplitId) == 1;
}

RecordingQuality CCaptureVideoDialog::GetQuality() const {
    return static_cast<RecordingQuality>(static_cast<CComboBox*>(GetDlgItem(QualityId))->GetCurSel());
}

void CCaptureVideoDialog::OnBrowse() {
    GetMediaList().AskForFolder(*this);
    ShowState();
}

void CCaptureVideoDialog::OnSaveCapturedMedia(const CString& path) {
    auto& list = *static_cast<CListBox*>(GetDlgItem(ListId));
    list.SetCurSel(list.AddString(OCFileName::GetFile(path)));
    NoteRecorded(GetCapturedFiles());
}

void CCaptureVideoDialog::OnDelete() {
    auto& list = *static_cast<CListBox*>(GetDlgItem(ListId));
    const int index = list.GetCurSel();
    if (AfxMessageBox(LoadAndFormat(Text_AskDelete, list.GetText(index)), MB_YESNO | MB_DEFBUTTON2 | MB_ICONQUESTION) ==
        IDYES) {
        DeleteCapturedFile(static_cast<std::size_t>(index));
        NoteRecorded(GetCapturedFiles());
        list.DeleteString(index);
        list.SetCurSel(std::min(index, list.GetCount() - 1));
        ShowState();
    }
}

void CCaptureVideoDialog::OnTape() {
    const TelevisionPause pause; // it would have the port
    ConnectedCamcorder camcorder = WaitForCamcorder({TapeKind::Hdv, TapeKind::Dv});
    if (camcorder.deck) {
        const CKVCapturedMediaList& media = GetMediaList();
        CTapeCaptureDlg(
            std::move(camcorder), media.GetPath(), media.GetPrefix(),
            [this](const CString& path) { AddCapturedFile(path); }, this)
            .DoModal();
        ShowState(); // the last recording is chosen, and can be deleted
    }
}
