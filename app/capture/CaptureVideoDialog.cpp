#include "app/capture/CaptureVideoDialog.h"

#include "app/capture/TapeDlg.h"
#include "app/capture/Texts.h"
#include "app/preview/PreviewPane.h"
#include "app/program/MainWindow.h"
#include "platform/base/File.h"
#include "platform/base/Path.h"
#include "platform/common/AppRegistry.h"
#include "platform/common/FileName.h"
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
    BrightnessId, // the three stand in the order of PictureControl
    ContrastId,
    SaturationId,
    FileTypeId,
    FolderId,
    BrowseId,
    LostId,
    ListId,
    DeleteId,
    TapeId,
    StopsId,
    MinutesId,
    MinutesArrows,
    TimelineId
};
constexpr PictureControl pictureControls[] = {PictureControl::Brightness, PictureControl::Contrast,
                                              PictureControl::Saturation};
constexpr const char16_t* controlSettings[] = {u"Brightness", u"Contrast", u"Saturation"};
constexpr int Steps = 100; // of a slider

constexpr DWORD tab = WS_VISIBLE | WS_TABSTOP;
constexpr int labels = 320, fields = 368, right = 505;
constexpr Resources::DialogControl controls[] = {
    {u"STATIC", ViewId, u"", WS_VISIBLE, 7, 7, 256, 144},
    {u"STATIC", CCaptureDialog::LevelsId, u"", WS_VISIBLE, 270, 7, 40, 144},
    {u"BUTTON", CCaptureDialog::RecordId, u"&Record", tab | BS_DEFPUSHBUTTON, 7, 158, 60, 16},
    {u"STATIC", CCaptureDialog::TimeId, u"0:00", WS_VISIBLE | SS_CENTERIMAGE, 75, 158, 40, 16},
    {u"STATIC", LostId, u"", WS_VISIBLE | SS_CENTERIMAGE, 118, 158, 192, 16},
    {u"STATIC", CCaptureDialog::StatusId, u"", WS_VISIBLE | SS_NOPREFIX, 7, 181, 303, 24},

    {u"STATIC", 0xFFFF, u"&Camera:", WS_VISIBLE, labels, 9, fields - labels, 8},
    {u"COMBOBOX", CCaptureDialog::CameraId, u"", tab | CBS_DROPDOWNLIST, fields, 7, right - fields, 60},
    {u"STATIC", 0xFFFF, u"Si&ze:", WS_VISIBLE, labels, 27, fields - labels, 8},
    {u"COMBOBOX", FormatId, u"", tab | CBS_DROPDOWNLIST, fields, 25, right - fields, 100},
    {u"STATIC", 0xFFFF, u"&Brightness:", WS_VISIBLE, labels, 45, fields - labels, 8},
    {u"msctls_trackbar32", BrightnessId, u"", tab | TBS_NOTICKS, fields - 3, 42, right - fields + 6, 14},
    {u"STATIC", 0xFFFF, u"C&ontrast:", WS_VISIBLE, labels, 60, fields - labels, 8},
    {u"msctls_trackbar32", ContrastId, u"", tab | TBS_NOTICKS, fields - 3, 57, right - fields + 6, 14},
    {u"STATIC", 0xFFFF, u"Sat&uration:", WS_VISIBLE, labels, 75, fields - labels, 8},
    {u"msctls_trackbar32", SaturationId, u"", tab | TBS_NOTICKS, fields - 3, 72, right - fields + 6, 14},
    {u"STATIC", 0xFFFF, u"&Microphone:", WS_VISIBLE, labels, 95, fields - labels, 8},
    {u"COMBOBOX", CCaptureDialog::MicrophoneId, u"", tab | CBS_DROPDOWNLIST, fields, 93, right - fields, 60},
    {u"STATIC", 0xFFFF, u"&Level:", WS_VISIBLE, labels, 113, fields - labels, 8},
    {u"msctls_trackbar32", CCaptureDialog::LevelId, u"", tab | TBS_NOTICKS, fields - 3, 110, right - fields + 6, 14},
    {u"STATIC", 0xFFFF, u"Sa&ve as:", WS_VISIBLE, labels, 133, fields - labels, 8},
    {u"COMBOBOX", FileTypeId, u"", tab | CBS_DROPDOWNLIST, fields, 131, right - fields, 60},
    {u"STATIC", 0xFFFF, u"Folder:", WS_VISIBLE | SS_CENTERIMAGE, labels, 149, fields - labels, 14},
    {u"STATIC", FolderId, u"", WS_VISIBLE | SS_PATHELLIPSIS | SS_CENTERIMAGE, fields, 149, right - fields - 52, 14},
    {u"BUTTON", BrowseId, u"Bro&wse...", tab, right - 48, 149, 48, 14},
    {u"STATIC", InputLabelId, u"&Input:", 0, labels, 171, fields - labels, 8},
    {u"COMBOBOX", InputId, u"", WS_TABSTOP | CBS_DROPDOWNLIST, fields, 169, right - fields, 60},

    {u"BUTTON", StopsId, u"Stop a&fter", tab | BS_AUTOCHECKBOX, labels, 189, 46, 10},
    {u"EDIT", MinutesId, u"", tab | WS_BORDER | ES_NUMBER, fields, 188, 34, 12},
    {u"msctls_updown32", MinutesArrows, u"",
     WS_VISIBLE | UDS_ALIGNRIGHT | UDS_AUTOBUDDY | UDS_ARROWKEYS | UDS_SETBUDDYINT, 0, 0, 0, 0},
    {u"STATIC", 0xFFFF, u"minutes", WS_VISIBLE, fields + 38, 190, 50, 8},

    {u"STATIC", 0xFFFF, u"Recordin&gs for the film:", WS_VISIBLE, 7, 210, 150, 8},
    {u"LISTBOX", ListId, u"", tab | WS_BORDER | WS_VSCROLL | LBS_NOTIFY, 7, 220, 303, 48},
    {u"BUTTON", DeleteId, u"&Delete", tab, labels, 220, 48, 14},
    {u"BUTTON", TapeId, u"From &Tape...", tab, right - 60, 220, 60, 14},
    {u"BUTTON", TimelineId, u"&Put them on the timeline, too", tab | BS_AUTOCHECKBOX, labels, 238, right - labels, 10},
    {u"BUTTON", IDCANCEL, u"Close", tab, right - 60, 252, 60, 16},
};
constexpr Resources::Dialog dialogs[] = {
    {DialogId, u"Capture", WS_POPUP | WS_CAPTION | WS_SYSMENU, right + 7, 275, controls}};
const Resources::Add addDialogs(dialogs);

// What is chosen for a camera is kept under its name.
CString GetDeviceKey(const CString& device) {
    return u"DXFilters\\" + device;
}
template<class Value>
Value GetDeviceSetting(const CString& device, const CString& name, Value fallback) {
    OCAppRegistry::Instance().GetRegistry(OCAppRegistry::User)->Get(GetDeviceKey(device), name, fallback);
    return fallback;
}
template<class Value>
void SetDeviceSetting(const CString& device, const CString& name, const Value& value) {
    OCAppRegistry::Instance().GetRegistry(OCAppRegistry::User)->Set(GetDeviceKey(device), name, value);
}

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
ON_MESSAGE(WM_HSCROLL, OnHScroll)
ON_CONTROL(CBN_SELCHANGE, CameraId, OnCamera)
ON_CONTROL(CBN_SELCHANGE, FormatId, OnPicture)
ON_CONTROL(CBN_SELCHANGE, InputId, OnPicture)
ON_CONTROL(LBN_SELCHANGE, ListId, ShowState)
ON_COMMAND(BrowseId, OnBrowse)
ON_COMMAND(DeleteId, OnDelete)
ON_COMMAND(TapeId, OnTape)
ON_COMMAND(StopsId, OnOption)
ON_COMMAND(TimelineId, OnOption)
ON_CONTROL(EN_CHANGE, MinutesId, OnOption)
END_MESSAGE_MAP()

CCaptureVideoDialog::CCaptureVideoDialog(CWnd* parent)
    : CCaptureDialog(DialogId, parent, LoadResourceString(Text_Capture)) {}

bool CCaptureVideoDialog::OnInitDialog() {
    m_view.Create(this, ViewId + 100);
    m_view.MoveWindow(TakePlace(ViewId));
    for (const UINT id : {BrightnessId, ContrastId, SaturationId}) {
        static_cast<CSliderCtrl*>(GetDlgItem(static_cast<int>(id)))->SetRange(0, Steps);
    }
    constexpr int longest = 24 * 60;
    const AppAttributesMgr& settings = GetAppAttributesMgr();
    const int minutes = settings.GetInt(u"Capture Minutes", 60);
    CheckDlgButton(StopsId, settings.GetBool(u"Capture Stops", false));
    CheckDlgButton(TimelineId, settings.GetBool(u"Capture To Timeline", false));
    static_cast<CSpinButtonCtrl*>(GetDlgItem(MinutesArrows))->SetRange(1, longest); // from here on OnOption is called
    SetDlgItemInt(MinutesId, minutes);
    SetDlgItemText(FolderId, GetMediaList().GetPath());
    return CCaptureDialog::OnInitDialog();
}

void CCaptureVideoDialog::OnOption() {
    AppAttributesMgr& settings = GetAppAttributesMgr();
    settings.Set(u"Capture Minutes", std::max(GetDlgItemInt(MinutesId), 1));
    settings.Set(u"Capture Stops", IsDlgButtonChecked(StopsId) == 1);
    settings.Set(u"Capture To Timeline", IsDlgButtonChecked(TimelineId) == 1);
}

void CCaptureVideoDialog::OnCancel() {
    FinishRecording();
    CCaptureDialog::OnCancel();
}

void CCaptureVideoDialog::ShowState() {
    CCaptureDialog::ShowState();
    const bool isIdle = !IsRecording();
    for (const UINT id : std::initializer_list<UINT>{CameraId, FormatId, InputId, FileTypeId}) {
        auto& list = *static_cast<CComboBox*>(GetDlgItem(static_cast<int>(id)));
        list.EnableWindow(isIdle && list.GetCount() > 1);
    }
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
    const auto minutes = static_cast<DWORD>(settings.GetInt(u"Capture Minutes", 60));
    if (HasBegun() && settings.GetBool(u"Capture Stops", false) && GetSeconds() >= minutes * 60) {
        StopCapture();
    }
}

// How large the file is, and for how long the disk has room when it goes on growing like this.
CString CCaptureVideoDialog::GetRecordingText(const CString& path) const {
    constexpr DWORD settled = 5; // seconds
    CFileStatus file;
    ULONGLONG free = 0;
    if (GetSeconds() < settled || !CFile::GetStatus(path, file) || file.m_size <= 0 ||
        !GetDiskFreeSpaceExW(OCFileName::GetPath(path), free)) {
        return CCaptureDialog::GetRecordingText(path);
    }
    const auto size = static_cast<double>(file.m_size);
    const int minutes = static_cast<int>(static_cast<double>(free) / size * GetSeconds() / 60);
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
    if (GetManager().GetDevices(CaptureKind::Camera).empty() &&
        GetManager().GetDevices(CaptureKind::Microphone).empty()) {
        return Text_NoDevices;
    }
    return GetDevice(CameraId).IsEmpty() && GetDevice(MicrophoneId).IsEmpty() ? UINT{Text_ChooseDevice} : 0;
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
    formats.ResetContent();
    inputs.ResetContent();
    if (const CaptureDevice* const camera = GetCamera()) {
        for (const CameraFormat& format : camera->formats) {
            formats.AddString(Describe(format));
        }
        const int chosen = formats.FindStringExact(-1, GetDeviceSetting(camera->name, u"Format", CString()));
        formats.SetCurSel(chosen >= 0 ? chosen : FindUsualFormat(camera->formats));
        for (const CString& input : camera->inputs) {
            inputs.AddString(input);
        }
        inputs.SetCurSel(std::max(inputs.FindStringExact(-1, GetDeviceSetting(camera->name, u"Input", CString())), 0));
    }
    for (const UINT id : {InputLabelId, InputId}) { // few have several
        GetDlgItem(static_cast<int>(id))->ShowWindow(inputs.GetCount() > 0 ? SW_SHOW : SW_HIDE);
    }
}

CaptureSettings CCaptureVideoDialog::GetSettings() const {
    CaptureSettings settings = CCaptureDialog::GetSettings();
    if (const CaptureDevice* const camera = GetCamera()) {
        const int format = static_cast<CComboBox*>(GetDlgItem(FormatId))->GetCurSel();
        settings.camera = camera->name;
        settings.picture = format >= 0 ? camera->formats[static_cast<std::size_t>(format)] : CameraFormat();
        settings.input = GetDlgItemText(InputId);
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
    OpenDevices();
}

void CCaptureVideoDialog::OnOpenDevices() {
    for (std::size_t i = 0; i < std::size(pictureControls); ++i) {
        auto& slider = *static_cast<CSliderCtrl*>(GetDlgItem(static_cast<int>(BrightnessId + i)));
        const int chosen = GetDeviceSetting(GetDevice(CameraId), controlSettings[i], -1);
        if (chosen >= 0) {
            GetManager().SetPictureControl(pictureControls[i], static_cast<double>(chosen) / Steps);
        }
        const std::optional<double> value = GetManager().GetCapturer().GetPictureControl(pictureControls[i]);
        slider.EnableWindow(value.has_value());
        slider.SetPos(static_cast<int>(value.value_or(0.5) * Steps + 0.5));
    }
}

void CCaptureVideoDialog::OnHScroll(UINT code, UINT position, CScrollBar* bar) {
    for (std::size_t i = 0; i < std::size(pictureControls); ++i) {
        const auto& slider = *static_cast<CSliderCtrl*>(GetDlgItem(static_cast<int>(BrightnessId + i)));
        if (slider.IsWindowEnabled()) {
            GetManager().SetPictureControl(pictureControls[i], static_cast<double>(slider.GetPos()) / Steps);
            SetDeviceSetting(GetDevice(CameraId), controlSettings[i], slider.GetPos());
        }
    }
    CCaptureDialog::OnHScroll(code, position, bar);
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

void CCaptureVideoDialog::OnBrowse() {
    GetMediaList().AskForFolder(*this);
    SetDlgItemText(FolderId, GetMediaList().GetPath());
}

void CCaptureVideoDialog::OnSaveCapturedMedia(const CString& path) {
    auto& list = *static_cast<CListBox*>(GetDlgItem(ListId));
    list.SetCurSel(list.AddString(OCFileName::GetFile(path)));
}

void CCaptureVideoDialog::OnDelete() {
    auto& list = *static_cast<CListBox*>(GetDlgItem(ListId));
    const int index = list.GetCurSel();
    if (AfxMessageBox(LoadAndFormat(Text_AskDelete, list.GetText(index)), MB_YESNO | MB_ICONQUESTION) == IDYES) {
        DeleteCapturedFile(static_cast<std::size_t>(index));
        list.DeleteString(index);
        list.SetCurSel(std::min(index, list.GetCount() - 1));
        ShowState();
    }
}

// Of a camcorder with either kind of tape.
void CCaptureVideoDialog::OnTape() {
    GetPreviewPane()->ShowOnTelevision(false); // or it would have the port
    TapeKind kind = TapeKind::Hdv;
    std::unique_ptr<Camcorder> deck = Camcorder::Find(kind);
    if (!deck) {
        kind = TapeKind::Dv;
        deck = WaitForCamcorder(kind);
    }
    if (deck) {
        const CKVCapturedMediaList& media = GetMediaList();
        CTapeCaptureDlg dialog(kind, std::move(deck), media.GetPath(), media.GetPrefix(), this);
        dialog.DoModal();
        for (const CString& path : dialog.GetCapturedFiles()) {
            AddCapturedFile(path);
        }
    }
}
