#include "app/clipdialogs/SourceTimelineDlg.h"

#include "app/clipdialogs/SourceTimelineControl.h"
#include "app/clipdialogs/Texts.h"
#include "app/document/AudioObjects.h"
#include "app/document/DocumentEngine.h"
#include "app/document/FilmPicture.h"
#include "app/document/VideoObjects.h"
#include "engine/foundation/PictureUtilities.h"
#include "engine/foundation/TimeText.h"
#include "platform/uikit/MouseWheel.h"
#include "ui/program/AppAttributesMgr.h"
#include "ui/program/Ids.h"

using namespace OrvanAV;
using namespace Timeline;

namespace {

enum Id : UINT { ControlId = 110, ButtonBarId = 300, ZoomIn = 400, ZoomOut };
constexpr char16_t WidthKey[] = u"Trimmer Rect Width";
constexpr char16_t HeightKey[] = u"Trimmer Rect Height";
constexpr double RateOfUnsteadyFiles = 25;
constexpr int Gap = 10;
constexpr int HeightOfButtons = 100; // both rows, with their gaps
constexpr int LeastPictureHeight = 90;

// A clip of the whole stream, where that lies in its file.
template<class Clip, class Stream>
std::unique_ptr<Clip> CreateSource(const CString& path, int index, const Stream& stream) {
    auto clip = std::make_unique<Clip>();
    clip->SetFile(path, index);
    clip->SetStreamInfo(stream);
    clip->SetMediaRange({0, CTPos(stream.GetDuration())}, true);
    clip->SetRange(clip->GetMediaRange(false));
    clip->SetTimeMap({1, stream.GetStartTime().GetSamples()});
    return clip;
}

} // namespace

BEGIN_MESSAGE_MAP(CSourceTimelineDlg, CPreviewDlg)
ON_MESSAGE(WM_DESTROY, OnDestroy)
ON_MESSAGE(WM_MOUSEWHEEL, OnMouseWheel)
ON_COMMAND_RANGE(ZoomIn, ZoomOut, OnZoom)
END_MESSAGE_MAP()

CSourceTimelineDlg::CSourceTimelineDlg(const CString& path, UINT templateId, bool useProjectFrameRate, CWnd* parent)
    : CPreviewDlg(templateId, parent), m_frameRate(GetDocumentVideoStreamInfo()->GetFrameRate()) {
    LoadMedia(path);
    if (m_video && !useProjectFrameRate) {
        m_frameRate = GetRenderEngine()->GetVideoFormat().GetFrameRate();
    }
}

CSourceTimelineDlg::~CSourceTimelineDlg() = default;

CSplitDlg::CSplitDlg(const CString& path, bool useProjectFrameRate, CWnd* parent)
    : CSourceTimelineDlg(path, IDD_SPLIT, useProjectFrameRate, parent) {}

// --- The file --------------------------------------------------------------------------------------------------------
void CSourceTimelineDlg::LoadMedia(const CString& path) {
    const CWaitCursor wait;
    const Kernel::CPtr<const CMediaFileStreamsInfo> streams = GetFileFormats(GetRenderEngine(), path);
    int index = 0;
    if (const CVideoStreamInfo* const video = streams ? streams->GetPrimaryVideo(&index) : nullptr;
        video && !video->IsStatic()) {
        CVideoStreamInfo shown = MakeUpright(*video);
        shown.SetInterlacingType(Interlace_None);
        shown.SetFrameRate(video->IsVariableRate() ? RateOfUnsteadyFiles : video->GetFrameRate());
        if (GetRenderEngine()->SetVideoFormat(shown)) {
            m_video = CreateSource<CVideoFileSource>(path, index, *video);
            m_end = m_video->GetTimelineRange().GetRight();
            ShowPicture(shown.GetDIBFormat());
            SetLeastPictureHeight(LeastPictureHeight);
        }
    }
    if (const CAudioStreamInfo* const audio = streams ? streams->GetPrimaryAudio(&index) : nullptr) {
        GetRenderEngine()->SetAudioFormat(CAudioStreamInfo(CPCMFormat(audio->GetPCMFormat().GetSampleRate())));
        m_audio = CreateSource<CAudioFileSource>(path, index, *audio);
        m_end = std::max(m_end, m_audio->GetTimelineRange().GetRight());
    }
}

void CSourceTimelineDlg::Describe() {
    CRenderEngine& engine = *GetRenderEngine();
    CVideoRenderUser* const pictures = engine.OpenVideoRender();
    CAudioRenderUser* const sound = engine.OpenAudioRender();
    if (m_video) {
        m_video->RenderVideo(pictures);
    }
    if (m_audio) {
        m_audio->RenderAudio(sound);
    }
    const CTRange range = GetSourceRange();
    engine.CloseAndSeek(sound, pictures, 0, &range);
    engine.Pause();
}

// --- The window ------------------------------------------------------------------------------------------------------
std::unique_ptr<CSourceTimelineControl> CSourceTimelineDlg::CreateTimelineControl() {
    return std::make_unique<CSourceTimelineControl>(*this);
}

bool CSourceTimelineDlg::OnInitDialog() {
    m_control = CreateTimelineControl();
    m_control->Create(this, ControlId);
    m_buttonBar.Create(this, ButtonBarId);
    AddButton(m_buttonBar, ZoomIn, Text_ZoomIn, ID_TIMELINE_ZOOM_IN);
    AddButton(m_buttonBar, ZoomOut, Text_ZoomOut, ID_TIMELINE_ZOOM_OUT);
    AddOwnButtons(m_buttonBar);
    m_buttonBar.ResizeToContent();
    CPreviewDlg::OnInitDialog();
    SetIcon(LoadIconW(IDR_MAINFRAME));
    Describe();
    RestoreSize();
    UpdateLayout();
    m_control->ZoomToFit();
    UpdateTimeLabel(0);
    return true;
}

// The last row has room for all that is in it. Without a picture there is no use for more than the least height.
void CSourceTimelineDlg::RestoreSize() {
    CSize least(m_buttonBar.GetContentSize().cx + Gap,
                m_control->GetControlHeight() + HeightOfButtons + m_leastPictureHeight);
    for (const int id : {IDC_TIME_LABEL, IDC_TIME, IDOK, IDCANCEL, IDHELP}) {
        CRect control;
        GetDlgItem(id)->GetWindowRect(&control);
        least.cx += control.Width() + Gap;
    }
    SetLeastSize(least);
    CRect place;
    GetWindowRect(&place);
    const int width = GetAppAttributesMgr().GetInt(WidthKey, place.Width());
    const int height = m_video ? GetAppAttributesMgr().GetInt(HeightKey, place.Height()) : 0;
    MoveWindow(CRect(place.TopLeft(), CSize(std::max(width, least.cx), std::max(height, least.cy))));
    CenterWindow();
}

void CSourceTimelineDlg::OnDestroy() {
    CRect place;
    GetWindowRect(&place);
    GetAppAttributesMgr().Set(WidthKey, place.Width());
    if (m_video) {
        GetAppAttributesMgr().Set(HeightKey, place.Height());
    }
    CPreviewDlg::OnDestroy();
}

void CSourceTimelineDlg::LayoutSourceControls(CRect& free) {
    const CSize buttons = m_buttonBar.GetContentSize();
    CRect ok;
    GetDlgItem(IDOK)->GetWindowRect(&ok);
    ScreenToClient(&ok);
    free.bottom -= buttons.cy;
    const int left = std::min(free.CenterPoint().x - buttons.cx / 2, ok.left - Gap - buttons.cx);
    m_buttonBar.MoveWindow(CRect(CPoint(left, free.bottom), buttons));
    int x = free.left;
    for (const int id : {IDC_TIME_LABEL, IDC_TIME}) {
        CRect label;
        GetDlgItem(id)->GetWindowRect(&label);
        GetDlgItem(id)->MoveWindow(CRect(CPoint(x, free.bottom + (buttons.cy - label.Height()) / 2), label.Size()));
        x += label.Width() + Gap / 2;
    }
    free.bottom -= Gap + m_control->GetControlHeight();
    m_control->MoveWindow(free.left, free.bottom, free.Width(), m_control->GetControlHeight());
}

bool CSourceTimelineDlg::OnMouseWheel(UINT keys, SHORT delta, CPoint screen) {
    return OUIMouseWheel::Instance().HandleMessage(keys, delta, screen.x, screen.y);
}

void CSourceTimelineDlg::OnZoom(UINT command) {
    m_control->ZoomBy(command == ZoomIn ? 1 : -1);
}

// --- The caret -------------------------------------------------------------------------------------------------------
CTPos CSourceTimelineDlg::GetCaretTime() const {
    return m_control->GetCaretPos();
}

void CSourceTimelineDlg::MoveCaret(CTPos position) {
    m_control->MoveCaret(position);
}

void CSourceTimelineDlg::OnCaretDragged(CTPos position) {
    Seek(position, GetAppAttributesMgr().GetBool(u"Audio During Scrub"));
}

void CSourceTimelineDlg::OnPlayingChanged(bool playing) {
    m_control->Follow(playing);
}

void CSourceTimelineDlg::UpdateTimeLabel(CTPos position) {
    SetDlgItemText(IDC_TIME,
                   m_video ? UI::FormatTimeAndFrames(position, GetFrameDuration()) : UI::FormatTime(position));
}
