#include "app/shell/DocSettingsDlg.h"

#include "platform/windows/MessageBox.h"

#include <cmath>

using namespace OrvanAV;

namespace {

enum Control : UINT {
    DialogId = 114,
    FormatsId = 104,
    FrameRateId = 107,
    SampleRateId = 108,
    WidthId = 109,
    HeightId = 110,
    PixelAspectId = 111,
    InterlacingId = 113
};

constexpr UINT OutOfRange = 114;
constexpr Resources::Text texts[] = {{OutOfRange,
                                      u"These settings cannot be used. Frames are between 16 and 4096 pixels "
                                      u"wide and high, pixels between a quarter and four times as wide as "
                                      u"high, and there are 1 to 120 frames a second."}};
const Resources::Add addTexts(texts);

constexpr DWORD tab = WS_VISIBLE | WS_TABSTOP;
constexpr Resources::DialogControl controls[] = {
    {u"BUTTON", 0xFFFF, u"Templates", WS_VISIBLE | BS_GROUPBOX, 7, 7, 211, 88},
    {u"LISTBOX", FormatsId, u"", tab | WS_BORDER | WS_VSCROLL | LBS_NOTIFY, 14, 19, 197, 70},
    {u"STATIC", 0xFFFF, u"&Width:", WS_VISIBLE, 7, 104, 70, 8},
    {u"EDIT", WidthId, u"", tab | WS_BORDER, 80, 102, 50, 12},
    {u"STATIC", 0xFFFF, u"&Height:", WS_VISIBLE, 140, 104, 30, 8},
    {u"EDIT", HeightId, u"", tab | WS_BORDER, 168, 102, 50, 12},
    {u"STATIC", 0xFFFF, u"Pixel aspect &ratio:", WS_VISIBLE, 7, 120, 70, 8},
    {u"EDIT", PixelAspectId, u"", tab | WS_BORDER, 80, 118, 138, 12},
    {u"STATIC", 0xFFFF, u"&Frame rate:", WS_VISIBLE, 7, 136, 70, 8},
    {u"COMBOBOX", FrameRateId, u"", tab | CBS_DROPDOWN, 80, 134, 138, 100},
    {u"STATIC", 0xFFFF, u"&Interlacing:", WS_VISIBLE, 7, 152, 70, 8},
    {u"COMBOBOX", InterlacingId, u"", tab | CBS_DROPDOWNLIST, 80, 150, 138, 100},
    {u"STATIC", 0xFFFF, u"&Audio sampling rate:", WS_VISIBLE, 7, 168, 70, 8},
    {u"COMBOBOX", SampleRateId, u"", tab | CBS_DROPDOWN, 80, 166, 138, 100},
    {u"BUTTON", IDOK, u"OK", tab | BS_DEFPUSHBUTTON, 114, 186, 50, 14},
    {u"BUTTON", IDCANCEL, u"Cancel", tab, 168, 186, 50, 14},
};
constexpr Resources::Dialog dialogs[] = {
    {DialogId, u"Project Settings", WS_POPUP | WS_CAPTION | WS_SYSMENU, 225, 207, controls}};
const Resources::Add addDialogs(dialogs);

constexpr struct {
    const char16_t* name;
    int width, height;
    double pixelAspect, frameRate;
    InterlaceType interlacing;
} formats[] = {
    {u"HD 1080p, 25 frames", 1920, 1080, 1, 25, Interlace_None},
    {u"HD 1080p, 29.97 frames", 1920, 1080, 1, 29.97, Interlace_None},
    {u"HD 1080p, 50 frames", 1920, 1080, 1, 50, Interlace_None},
    {u"HD 1080p, 59.94 frames", 1920, 1080, 1, 59.94, Interlace_None},
    {u"HD 720p, 25 frames", 1280, 720, 1, 25, Interlace_None},
    {u"HD 720p, 29.97 frames", 1280, 720, 1, 29.97, Interlace_None},
    {u"4K, 25 frames", 3840, 2160, 1, 25, Interlace_None},
    {u"4K, 29.97 frames", 3840, 2160, 1, 29.97, Interlace_None},
    {u"PAL DVD", 720, 576, 59.0 / 54, 25, Interlace_BottomFirst},
    {u"PAL DVD Widescreen", 720, 576, 118.0 / 81, 25, Interlace_BottomFirst},
    {u"NTSC DVD", 720, 480, 10.0 / 11, 29.97, Interlace_BottomFirst},
    {u"NTSC DVD Widescreen", 720, 480, 40.0 / 33, 29.97, Interlace_BottomFirst},
};

} // namespace

BEGIN_MESSAGE_MAP(CDocSettingsDlg, CDialog)
ON_CONTROL(LBN_SELCHANGE, FormatsId, OnFormat)
END_MESSAGE_MAP()

CDocSettingsDlg::CDocSettingsDlg(const CVideoStreamInfo& video, const CAudioStreamInfo& audio)
    : CDialog(DialogId), m_video(video), m_audio(audio), m_width(video.GetDIBFormat().GetWidth()),
      m_height(video.GetDIBFormat().GetHeight()), m_pixelAspect(video.GetDIBFormat().GetPixelAspectRatio()),
      m_frameRate(video.GetFrameRate()), m_interlacing(video.GetInterlacingType()),
      m_sampleRate(audio.GetPCMFormat().GetSampleRate()) {}

bool CDocSettingsDlg::OnInitDialog() {
    const auto fill = [this](UINT id, std::initializer_list<const char16_t*> values) {
        auto* const list = static_cast<CComboBox*>(GetDlgItem(static_cast<int>(id)));
        for (const char16_t* value : values) {
            list->AddString(value);
        }
    };
    fill(FrameRateId, {u"23.976", u"24", u"25", u"29.97", u"30", u"50", u"59.94", u"60"});
    fill(InterlacingId, {u"None (progressive)", u"Top field first", u"Bottom field first"});
    fill(SampleRateId, {u"32000", u"44100", u"48000", u"96000"});
    CDialog::OnInitDialog();
    for (const auto& format : formats) {
        const int row = m_formats.AddString(format.name);
        if (format.width == m_width && format.height == m_height && format.frameRate == m_frameRate &&
            std::abs(format.pixelAspect - m_pixelAspect) < 0.01) {
            m_formats.SetCurSel(row);
        }
    }
    return true;
}

void CDocSettingsDlg::DoDataExchange(CDataExchange* exchange) {
    DDX_Control(exchange, FormatsId, m_formats);
    DDX_Text(exchange, WidthId, m_width);
    DDX_Text(exchange, HeightId, m_height);
    DDX_Text(exchange, PixelAspectId, m_pixelAspect);
    DDX_Text(exchange, FrameRateId, m_frameRate);
    DDX_CBIndex(exchange, InterlacingId, m_interlacing);
    DDX_Text(exchange, SampleRateId, m_sampleRate);
}

void CDocSettingsDlg::OnFormat() {
    if (const int row = m_formats.GetCurSel(); row >= 0) {
        const auto& format = formats[row];
        m_width = format.width;
        m_height = format.height;
        m_pixelAspect = format.pixelAspect;
        m_frameRate = format.frameRate;
        m_interlacing = format.interlacing;
        UpdateData(false);
    }
}

void CDocSettingsDlg::OnOK() {
    if (!UpdateData(true)) {
        return;
    }
    const auto between = [](auto least, auto value, auto most) { return least <= value && value <= most; };
    if (!between(16, m_width, 4096) || !between(16, m_height, 4096) || !between(0.25, m_pixelAspect, 4.0) ||
        !between(1.0, m_frameRate, 120.0) || !between(8000, m_sampleRate, 192'000)) {
        AfxMessageBox(OutOfRange, MB_ICONWARNING);
        return;
    }
    m_video.GetDIBFormat().SetFrameSize({m_width, m_height});
    m_video.GetDIBFormat().SetPixelAspectRatio(m_pixelAspect);
    m_video.SetFrameRate(m_frameRate);
    m_video.SetInterlacingType(static_cast<InterlaceType>(m_interlacing));
    m_audio.GetPCMFormat().SetSampleRate(m_sampleRate);
    CDialog::OnOK();
}
