#include "app/properties/VideoFileSourceDlg.h"

#include "platform/base/Translation.h"
#include "platform/windows/WinApp.h"
#include "ui/program/Program.h"

namespace {

enum Control : UINT { DialogId = 341, HelpId = 9, SpatialId = 1013, TemporalId = 1015, DeInterlaceId };

constexpr DWORD Tab = WS_VISIBLE | WS_TABSTOP;
constexpr Resources::DialogControl Controls[] = {
    {u"STATIC", 0xFFFF, u"Spatial Resampling", WS_VISIBLE, 7, 10, 76, 8},
    {u"COMBOBOX", SpatialId, u"", Tab | CBS_DROPDOWNLIST, 86, 7, 127, 77},
    {u"STATIC", 0xFFFF, u"Deinterlace Method", WS_VISIBLE, 7, 27, 76, 8},
    {u"COMBOBOX", DeInterlaceId, u"", Tab | CBS_DROPDOWNLIST, 86, 24, 127, 70},
    {u"BUTTON", TemporalId, u"Temporal Resampling", Tab | BS_AUTOCHECKBOX, 86, 42, 127, 10},
    {u"BUTTON", IDOK, u"OK", Tab | BS_DEFPUSHBUTTON, 55, 59, 50, 14},
    {u"BUTTON", IDCANCEL, u"Cancel", Tab, 109, 59, 50, 14},
    {u"BUTTON", HelpId, u"&Help", Tab, 163, 59, 50, 14},
};
constexpr Resources::Dialog Dialogs[] = {
    {DialogId, u"Advanced Video Properties", WS_POPUP | WS_CAPTION | WS_SYSMENU, 220, 80, Controls}};
const Resources::Add addDialogs(Dialogs);

constexpr int HelpTopic = FirstDialogTopic + DialogId;
constexpr std::int32_t BlendFrames = 2; // the temporal resampling that the box stands for

// Values that follow each other.
struct Choices {
    std::int32_t first;
    std::vector<const char16_t*> names;

    int IndexOf(std::int32_t value) const {
        return value >= first && value < first + std::ssize(names) ? value - first : -1;
    }
    std::int32_t ValueAt(int index, std::int32_t otherwise) const { return index < 0 ? otherwise : first + index; }
    void Fill(CWnd& list) const {
        for (const char16_t* name : names) {
            static_cast<CComboBox&>(list).AddString(Translated(name));
        }
    }
};
const Choices spatial{ResampleOption::Nearest,
                      {ListText(u"Nearest pixel"), ListText(u"Linear"), ListText(u"Cubic"), ListText(u"Cubic, sharp"),
                       ListText(u"Best")}};
const Choices deInterlacing{
    OrvanAV::DeInterlace_None,
    {ListText(u"None"), ListText(u"Blend fields"), ListText(u"Interpolate"), ListText(u"Median")}};

} // namespace

BEGIN_MESSAGE_MAP(VideoFileSourceDlg, CDialog)
ON_COMMAND(HelpId, OnHelp)
END_MESSAGE_MAP()

VideoFileSourceDlg::VideoFileSourceDlg(Timeline::CVideoFileSource& clip)
    : CDialog(DialogId), m_clip(clip), m_still(!clip.HasTimedStream()),
      m_spatial(spatial.IndexOf(clip.GetSpatialResampling())),
      m_deInterlace(m_still ? -1 : deInterlacing.IndexOf(clip.GetDeInterlaceMethod())),
      m_temporal(clip.GetTemporalResampling() == BlendFrames) {}

bool VideoFileSourceDlg::OnInitDialog() {
    spatial.Fill(*GetDlgItem(SpatialId));
    if (!m_still) {
        deInterlacing.Fill(*GetDlgItem(DeInterlaceId));
    }
    GetDlgItem(DeInterlaceId)->EnableWindow(!m_still);
    GetDlgItem(TemporalId)->EnableWindow(!m_still);
    GetDlgItem(HelpId)->EnableWindow(HasHelp());
    return CDialog::OnInitDialog();
}

void VideoFileSourceDlg::DoDataExchange(CDataExchange* exchange) {
    DDX_CBIndex(exchange, SpatialId, m_spatial);
    if (!m_still) {
        DDX_CBIndex(exchange, DeInterlaceId, m_deInterlace);
        DDX_Check(exchange, TemporalId, m_temporal);
    }
}

void VideoFileSourceDlg::OnHelp() {
    ShowHelp(HelpTopic);
}

Kernel::CPtr<VFSAdvancedCmd> VideoFileSourceDlg::CreateCmd() const {
    const std::int32_t temporal = m_temporal ? BlendFrames : 0;
    return new VFSAdvancedCmd(m_clip, {spatial.ValueAt(m_spatial, m_clip.GetSpatialResampling()),
                                       m_still ? m_clip.GetTemporalResampling() : temporal,
                                       deInterlacing.ValueAt(m_deInterlace, m_clip.GetDeInterlaceMethod())});
}
