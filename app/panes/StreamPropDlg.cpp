#include "app/panes/StreamPropDlg.h"

#include "app/document/MediaBin.h"
#include "app/panes/MediaFileDialog.h"
#include "app/panes/Texts.h"
#include "engine/foundation/MediaFileStreams.h"
#include "engine/foundation/PictureUtilities.h"
#include "platform/base/Time.h"
#include "platform/base/Translation.h"
#include "platform/common/FileName.h"
#include "platform/common/KnownFiles.h"
#include "platform/windows/CommandIds.h"
#include "ui/controls/UiHelpers.h"
#include "ui/controls/ValueTexts.h"
#include "ui/program/Program.h"

using namespace OrvanAV;

namespace {

enum Control : UINT {
    DialogId = 1043,
    PathId = 1003,
    ModifiedId = 1006,
    FileSizeId,
    FrameSizeId,
    BitDepthId,
    ChannelsId,
    ReplaceId = 1064,
    PixelAspectId = 1069,
    SampleRateId,
    FrameRateId = 1076,
    InterlacingId,
    UseVideoId = 1079,
    UseAudioId
};

constexpr UINT Label = 0xFFFF;
constexpr DWORD Tab = WS_VISIBLE | WS_TABSTOP, Shown = WS_VISIBLE | WS_BORDER | ES_READONLY | ES_AUTOHSCROLL;
constexpr Resources::DialogControl Controls[] = {
    {u"BUTTON", Label, u"General", WS_VISIBLE | BS_GROUPBOX, 7, 5, 316, 49},
    {u"STATIC", Label, u"Path", WS_VISIBLE, 14, 20, 50, 8},
    {u"EDIT", PathId, u"", Shown, 66, 17, 226, 14},
    {u"BUTTON", ReplaceId, u"...", Tab, 296, 17, 20, 14},
    {u"STATIC", Label, u"Last Modified", WS_VISIBLE, 14, 37, 50, 8},
    {u"EDIT", ModifiedId, u"", Shown, 66, 34, 100, 14},
    {u"STATIC", Label, u"File Size", WS_VISIBLE, 185, 37, 48, 8},
    {u"EDIT", FileSizeId, u"", Shown, 235, 34, 81, 14},

    {u"BUTTON", Label, u"", WS_VISIBLE | BS_GROUPBOX, 7, 70, 166, 76},
    {u"BUTTON", UseVideoId, u"Video", Tab | BS_3STATE, 7, 58, 60, 10},
    {u"STATIC", Label, u"Frame Size", WS_VISIBLE, 14, 78, 50, 8},
    {u"EDIT", FrameSizeId, u"", Shown, 66, 75, 100, 14},
    {u"STATIC", Label, u"Frame Rate", WS_VISIBLE, 14, 95, 50, 8},
    {u"COMBOBOX", FrameRateId, u"", Tab | CBS_DROPDOWN, 66, 92, 100, 100},
    {u"STATIC", Label, u"Interlacing", WS_VISIBLE, 14, 112, 50, 8},
    {u"COMBOBOX", InterlacingId, u"", Tab | CBS_DROPDOWNLIST, 66, 109, 100, 100},
    {u"STATIC", Label, u"Pixel Aspect", WS_VISIBLE, 14, 129, 50, 8},
    {u"COMBOBOX", PixelAspectId, u"", Tab | CBS_DROPDOWN, 66, 126, 100, 100},

    {u"BUTTON", Label, u"", WS_VISIBLE | BS_GROUPBOX, 178, 70, 145, 76},
    {u"BUTTON", UseAudioId, u"Audio", Tab | BS_3STATE, 178, 58, 60, 10},
    {u"STATIC", Label, u"Bit depth", WS_VISIBLE, 185, 78, 48, 8},
    {u"EDIT", BitDepthId, u"", Shown, 235, 75, 81, 14},
    {u"STATIC", Label, u"Channels", WS_VISIBLE, 185, 95, 48, 8},
    {u"EDIT", ChannelsId, u"", Shown, 235, 92, 81, 14},
    {u"STATIC", Label, u"Sample Rate", WS_VISIBLE, 185, 112, 48, 8},
    {u"COMBOBOX", SampleRateId, u"", Tab | CBS_DROPDOWN, 235, 109, 81, 100},

    {u"BUTTON", IDOK, u"OK", Tab | BS_DEFPUSHBUTTON, 165, 152, 50, 14},
    {u"BUTTON", IDCANCEL, u"Cancel", Tab, 219, 152, 50, 14},
    {u"BUTTON", ID_HELP, u"Help", Tab, 273, 152, 50, 14},
};
constexpr Resources::Dialog Dialogs[] = {
    {DialogId, u"Media Properties", WS_POPUP | WS_CAPTION | WS_SYSMENU, 330, 173, Controls}};
const Resources::Add addDialogs(Dialogs);

constexpr double AspectTolerance = 1e-4;
constexpr struct {
    double value;
    const char16_t* name;
} Aspects[] = {{PixelAspect::Ntsc, u"NTSC"},
               {1, ListText(u"square")},
               {PixelAspect::Pal, u"PAL"},
               {PixelAspect::NtscWide, ListText(u"NTSC wide")},
               {PixelAspect::PalWide, ListText(u"PAL wide")}};

std::vector<double> GetUsualAspects() {
    std::vector<double> values;
    for (const auto& aspect : Aspects) {
        values.push_back(aspect.value);
    }
    return values;
}

CString AspectToText(double value) {
    for (const auto& aspect : Aspects) {
        if (std::abs(aspect.value - value) <= AspectTolerance) {
            return NumberToText(value) + u" (" + Translated(aspect.name) + u")";
        }
    }
    return NumberToText(value);
}

CString InterlacingToText(double value) {
    return value >= 0 && value < std::ssize(InterlacingNames) ? Translated(InterlacingNames[static_cast<int>(value)])
                                                              : CString();
}

// Only then its frames and fields can be given other times.
bool HasFixedRate(const CVideoStreamInfo* video) {
    return video && !video->IsStatic() && !video->IsVariableRate();
}

template<class Stream, class Get>
std::optional<double> ValueOf(const Stream* stream, Get get) {
    return stream ? std::optional<double>(std::invoke(get, *stream)) : std::nullopt;
}
double GetAspect(const CVideoStreamInfo& video) {
    return video.GetDIBFormat().GetPixelAspectRatio();
}
double GetSampleRate(const CAudioStreamInfo& audio) {
    return audio.GetPCMFormat().GetSampleRate();
}

} // namespace

// --- Values of several items -----------------------------------------------------------------------------------------
template<class T>
void CStreamPropDlg::Common<T>::Add(const T& value, double tolerance) {
    if (!std::exchange(m_seen, true)) {
        m_value = value;
    } else if constexpr (std::is_floating_point_v<T>) {
        m_value = m_value && std::abs(*m_value - value) <= tolerance ? m_value : std::nullopt;
    } else if (m_value != value) {
        m_value.reset();
    }
}

CStreamPropDlg::Field::Field(CString (*toText)(double), std::vector<double> usual, double tolerance, double least,
                             double most)
    : m_toText(toText), m_entries(std::move(usual)), m_tolerance(tolerance), m_least(least), m_most(most) {}

void CStreamPropDlg::Field::Add(double value, std::optional<double> own) {
    m_current.Add(value, m_tolerance);
    if (own) {
        m_own.Add(*own, m_tolerance);
    }
}

bool CStreamPropDlg::Field::IsSame(double a, std::optional<double> b) const {
    return b && std::abs(a - *b) <= m_tolerance;
}

void CStreamPropDlg::Field::Fill() {
    if (!IsSeen()) {
        return;
    }
    const auto isOwn = [this](double value) { return IsSame(value, m_own.Get()); };
    if (m_own.Get()) { // exactly: 29.97 is not 30000 / 1001
        const auto entry = std::ranges::find_if(m_entries, isOwn);
        (entry == m_entries.end() ? m_entries.emplace_back() : *entry) = *m_own.Get();
    }
    for (const double value : m_entries) {
        const int index = combo.AddString(m_toText(value) + (isOwn(value) ? u" *" : u""));
        if (IsSame(value, m_current.Get())) {
            combo.SetCurSel(index);
        }
    }
    if (!std::ranges::any_of(m_entries, [this](double value) { return IsSame(value, m_current.Get()); })) {
        combo.SetCurSel(-1);
        combo.SetWindowText(m_current.Get() ? m_toText(*m_current.Get()) : CString());
    }
    m_shown = combo.GetWindowText();
}

void CStreamPropDlg::Field::Read() {
    const CString text = combo.GetWindowText();
    if (!IsSeen() || text == m_shown || text.IsEmpty()) {
        return;
    }
    if (const int index = combo.FindStringExact(-1, text); index >= 0) {
        m_chosen = m_entries[index];
    } else if (text.FindOneOf(u"0123456789") >= 0) {
        m_chosen = std::clamp(NumberFromText(text, m_current.Get().value_or(m_least)), m_least, m_most);
    }
}

template<class T>
void CStreamPropDlg::Field::Override(T& value, double own) const {
    if (m_chosen) {
        value = IsSame(own, m_chosen) ? -1 : static_cast<T>(*m_chosen);
    }
}

// --- The dialog ------------------------------------------------------------------------------------------------------
BEGIN_MESSAGE_MAP(CStreamPropDlg, CDialog)
ON_COMMAND_RANGE(UseVideoId, UseAudioId, OnUseStream)
ON_COMMAND(ReplaceId, OnReplace)
END_MESSAGE_MAP()

CStreamPropDlg::CStreamPropDlg(bool canReplace)
    : CDialog(DialogId), m_canReplace(canReplace),
      m_frameRate(NumberToText, {12.5, 14.985, 23.976, 25, 29.97}, 1e-3, 0.01, 1e6),
      m_interlacing(InterlacingToText, {Interlace_None, Interlace_TopFirst, Interlace_BottomFirst}, 0, 0, 2),
      m_pixelAspect(AspectToText, GetUsualAspects(), AspectTolerance, 0.25, 4),
      m_sampleRate(NumberToText, {8000, 11025, 12000, 16000, 22050, 24000, 32000, 44100, 48000}, 0, 1, 1e6) {}

void CStreamPropDlg::AddItem(const CString& path, Streams streams, const CMediaFileStreamsInfo* file, bool useVideo,
                             bool useAudio) {
    m_path.Add(path);
    m_allHaveBoth &= streams.video && streams.audio;
    if (const CVideoStreamInfo* const video = streams.video) {
        const CVideoStreamInfo* const own = file ? file->GetPrimaryVideo() : nullptr;
        m_allVariableRate &= video->IsVariableRate();
        if (HasFixedRate(video)) {
            m_frameRate.Add(video->GetFrameRate(), ValueOf(own, &CVideoStreamInfo::GetFrameRate));
            m_interlacing.Add(video->GetInterlacingType(), ValueOf(own, &CVideoStreamInfo::GetInterlacingType));
        }
        m_pixelAspect.Add(GetAspect(*video), ValueOf(own, GetAspect));
        m_frameSize.Add(video->GetDIBFormat().GetFrameSize());
        m_useVideo.Add(useVideo);
    }
    if (const CAudioStreamInfo* const audio = streams.audio) {
        m_sampleRate.Add(GetSampleRate(*audio), ValueOf(file ? file->GetPrimaryAudio() : nullptr, GetSampleRate));
        m_bitDepth.Add(audio->GetPCMFormat().GetBitsPerSample());
        m_channels.Add(audio->GetPCMFormat().GetChannelCount());
        m_useAudio.Add(useAudio);
    }
}

void CStreamPropDlg::DoDataExchange(CDataExchange* exchange) {
    DDX_Control(exchange, FrameRateId, m_frameRate.combo);
    DDX_Control(exchange, InterlacingId, m_interlacing.combo);
    DDX_Control(exchange, PixelAspectId, m_pixelAspect.combo);
    DDX_Control(exchange, SampleRateId, m_sampleRate.combo);
    DDX_Check(exchange, UseVideoId, m_videoCheck);
    DDX_Check(exchange, UseAudioId, m_audioCheck);
}

int CStreamPropDlg::ToCheck(const Common<bool>& used) {
    return used.IsSeen() && !used.Get() ? BST_INDETERMINATE : used.Get() == true ? BST_CHECKED : BST_UNCHECKED;
}

bool CStreamPropDlg::OnInitDialog() {
    m_videoCheck = ToCheck(m_useVideo);
    m_audioCheck = ToCheck(m_useAudio);
    CDialog::OnInitDialog();

    for (Field* field : {&m_frameRate, &m_interlacing, &m_pixelAspect, &m_sampleRate}) {
        field->Fill();
    }
    if (m_useVideo.IsSeen() && m_allVariableRate) {
        m_frameRate.combo.SetWindowText(LoadResourceString(IDS_VARIABLE_RATE));
    }
    if (const std::optional<CSize> size = m_frameSize.Get()) {
        SetDlgItemText(FrameSizeId, FormatText(u"%d x %d", size->cx, size->cy));
    }
    if (m_bitDepth.Get()) {
        SetDlgItemInt(BitDepthId, *m_bitDepth.Get());
    }
    if (m_channels.Get()) {
        SetDlgItemInt(ChannelsId, *m_channels.Get());
    }
    if (m_path.Get()) {
        ShowFile(*m_path.Get());
    }
    GetDlgItem(ReplaceId)->EnableWindow(m_canReplace && m_path.Get());
    GetDlgItem(ID_HELP)->EnableWindow(HasHelp());
    UpdateEnabling();
    GotoDlgCtrl(GetDlgItem(IDOK));
    return false;
}

void CStreamPropDlg::ShowFile(const CString& path) {
    constexpr CTime Earliest = 347'155'200; // 1981: devices without a clock write less
    const auto [state, status] = KnownFiles::Ask(path);
    const bool exists = state == KnownFiles::There;
    const CTime modified(status.m_mtime);
    SetDlgItemText(PathId, path);
    SetDlgItemText(ModifiedId, exists && modified >= Earliest ? modified.Format(u"%x %X") : CString());
    SetDlgItemText(FileSizeId, exists ? FormatText(Translated(u"%d KB"), status.m_size / 1024) : CString());
}

// One of the streams always stays in use.
void CStreamPropDlg::UpdateEnabling() {
    const bool video = m_newPath.IsEmpty() && IsDlgButtonChecked(UseVideoId) != BST_UNCHECKED;
    const bool audio = m_newPath.IsEmpty() && IsDlgButtonChecked(UseAudioId) != BST_UNCHECKED;
    for (Field* field : {&m_frameRate, &m_interlacing, &m_pixelAspect}) {
        field->combo.EnableWindow(video && field->IsSeen());
    }
    m_sampleRate.combo.EnableWindow(audio);
    GetDlgItem(UseVideoId)->EnableWindow(m_allHaveBoth && IsDlgButtonChecked(UseAudioId) == BST_CHECKED && audio);
    GetDlgItem(UseAudioId)->EnableWindow(m_allHaveBoth && IsDlgButtonChecked(UseVideoId) == BST_CHECKED && video);
}

void CStreamPropDlg::OnUseStream(UINT id) {
    CheckDlgButton(static_cast<int>(id), IsDlgButtonChecked(static_cast<int>(id)) != BST_CHECKED);
    UpdateEnabling();
}

void CStreamPropDlg::OnReplace() {
    const CString path = GetDlgItemText(PathId);
    CMediaFileDialog dialog(this, path);
    dialog.initialFolder = OCFileName::GetPath(path);
    if (dialog.DoModal() == IDOK) {
        m_newPath = dialog.GetPathName();
        ShowFile(m_newPath);
        UpdateEnabling();
    }
}

void CStreamPropDlg::OnOK() {
    for (Field* field : {&m_frameRate, &m_interlacing, &m_pixelAspect, &m_sampleRate}) {
        field->Read();
    }
    CDialog::OnOK();
}

// --- What the user has set -------------------------------------------------------------------------------------------
bool CStreamPropDlg::HasChanges() const {
    return m_frameRate.GetChosen() || m_interlacing.GetChosen() || m_pixelAspect.GetChosen() ||
           m_sampleRate.GetChosen() || m_videoCheck != ToCheck(m_useVideo) || m_audioCheck != ToCheck(m_useAudio);
}

void CStreamPropDlg::ApplyToStreams(CVideoStreamInfo* video, CAudioStreamInfo* audio) const {
    CMediaItem item;
    StreamOverrides& overrides = item.GetOverrides();
    if (HasFixedRate(video)) {
        overrides.frameRate = m_frameRate.GetChosen().value_or(-1);
        overrides.interlacing = static_cast<int>(m_interlacing.GetChosen().value_or(-1));
    }
    overrides.pixelAspectRatio = m_pixelAspect.GetChosen().value_or(-1);
    overrides.sampleRate = static_cast<int>(m_sampleRate.GetChosen().value_or(-1));
    item.ApplyStreamOverrides(video, audio);
}

void CStreamPropDlg::GetChanges(StreamOverrides& overrides, const CMediaFileStreamsInfo* file) const {
    if (const CVideoStreamInfo* const video = file ? file->GetPrimaryVideo() : nullptr) {
        if (HasFixedRate(video)) {
            m_frameRate.Override(overrides.frameRate, video->GetFrameRate());
            m_interlacing.Override(overrides.interlacing, video->GetInterlacingType());
        }
        m_pixelAspect.Override(overrides.pixelAspectRatio, GetAspect(*video));
        overrides.useVideo = m_videoCheck == BST_INDETERMINATE ? overrides.useVideo : m_videoCheck == BST_CHECKED;
    }
    if (const CAudioStreamInfo* const audio = file ? file->GetPrimaryAudio() : nullptr) {
        m_sampleRate.Override(overrides.sampleRate, GetSampleRate(*audio));
        overrides.useAudio = m_audioCheck == BST_INDETERMINATE ? overrides.useAudio : m_audioCheck == BST_CHECKED;
    }
}
