#include "app/clipdialogs/SourceTimelineControl.h"

#include "app/clipdialogs/SourceTimelineDlg.h"
#include "app/document/AudioObjects.h"
#include "app/document/VideoObjects.h"
#include "app/timeline/PosterFrames.h"
#include "app/timeline/TimeLayout.h"
#include "app/timeline/WaveformDisplay.h"
#include "engine/playback/RenderEngine.h"
#include "engine/servers/WaveformServer.h"
#include "platform/uikit/MenuMgr.h"
#include "platform/windows/DC.h"
#include "platform/windows/Look.h"
#include "ui/controls/RulerUnit.h"
#include "ui/program/AppAttributesMgr.h"
#include "ui/program/Ids.h"

using namespace OrvanAV;
using namespace TimelineUI;

namespace {

constexpr COLORREF VideoColour = RGB(204, 194, 214);
constexpr COLORREF AudioColour = RGB(184, 204, 224);

class CSourceTimelineRuler : public BaseRuler {
public:
    explicit CSourceTimelineRuler(double frameRate) : m_unit(frameRate), m_frameRate(frameRate) {}

private:
    const RulerUnit* GetUnit() const override { return &m_unit; }
    double GetFrameRate() const override { return m_frameRate; }

    const TimeAndFramesUnit m_unit;
    const double m_frameRate;
};

} // namespace

class CSourceTimelineControl::Axis : public BaseTimeLayout {
public:
    explicit Axis(CSourceTimelineDlg& dialog) : ruler(dialog.GetFrameRate()), m_dialog(dialog) { ruler.Create(this); }
    void Seek(CTPos position) override { m_dialog.OnCaretDragged(position); }
    void OnDraw(CDC& dc) override {
        const CRect all = GetLocalRect();
        dc.FillSolidRect(&all, GetSysColor(COLOR_3DFACE));
        BaseTimeLayout::OnDraw(dc);
    }

    CSourceTimelineRuler ruler;

private:
    void OnCaretChanged(CTPos position) override { m_dialog.UpdateTimeLabel(position); }

    CSourceTimelineDlg& m_dialog;
};

class CSourceTimelineControl::Track : public TimelineLayout {
public:
    Track(const Timeline::CSource& clip, COLORREF colour) : m_clip(clip), m_colour(colour) {}

    void OnLButtonDown(UINT keys, CPoint point) override { // from then on the ruler has the mouse
        static_cast<Axis&>(*GetParent()).ruler.OnLButtonDown(keys, point);
    }
    void OnDraw(CDC& dc) override {
        const CTRange range = m_clip.GetTimelineRange();
        const CRect body(std::max(GetAxis().TimeToX(range.GetLeft()), -1), 1,
                         std::min(GetAxis().TimeToX(range.GetRight()), GetRect().Width() + 1), GetRect().Height() - 2);
        dc.FillSolidRect(&body, m_colour);
        if (display) {
            display->Draw(dc, body);
        }
        dc.FrameRect(&body, GetSysColorBrush(COLOR_3DDKSHADOW));
    }
    void KeepVisible() const {
        if (display) {
            display->KeepVisible(GetLocalRect());
        }
    }
    void Receive(MediaDisplay::Delivery delivery) const {
        ReplyMessage(0); // the server goes on
        if (display) {
            InvalidateRect(display->OnReceived(delivery, GetLocalRect()));
        }
    }

    std::unique_ptr<MediaDisplay> display; // or null

private:
    const Timeline::CSource& m_clip;
    const COLORREF m_colour;
};

BEGIN_MESSAGE_MAP(CSourceTimelineControl, BaseTimelineControl)
ON_MESSAGE(WM_SIZE, OnSize)
ON_MESSAGE(WM_CONTEXTMENU, OnContextMenu)
ON_MESSAGE(FilePosterReady, OnFilePosterReady)
ON_MESSAGE(WaveformReady, OnWaveformReady)
END_MESSAGE_MAP()

CSourceTimelineControl::CSourceTimelineControl(CSourceTimelineDlg& dialog)
    : m_dialog(dialog), m_axis(std::make_unique<Axis>(dialog)) {
    SetRoot(m_axis.get());
    SetDuration(dialog.GetSourceRange().Size());
    if (const Timeline::CVideoFileSource* const video = dialog.GetVideoSource()) {
        m_videoTrack = std::make_unique<Track>(*video, VideoColour);
        m_videoTrack->Create(m_axis.get());
        m_videoTrack->display = CreatePosterFrames(*this, *video, MediaDisplay::WholeFile);
    }
    if (const Timeline::CAudioFileSource* const audio = dialog.GetAudioSource()) {
        m_audioTrack = std::make_unique<Track>(*audio, AudioColour);
        m_audioTrack->Create(m_axis.get());
        ShowWaveform(GetAppAttributesMgr().GetBool(u"Show Waveforms"));
    }
}

CSourceTimelineControl::~CSourceTimelineControl() = default;

void CSourceTimelineControl::SetOverlay(std::unique_ptr<OUI::Box> overlay, int margin) {
    m_overlay = std::move(overlay);
    m_overlay->Create(m_axis.get());
    SetMargin(margin);
}

void CSourceTimelineControl::ShowFrames(std::vector<std::int64_t> frames) {
    if (m_videoTrack && m_videoTrack->display) {
        m_videoTrack->display->ShowFrames(std::move(frames));
    }
}

CRenderEngine* CSourceTimelineControl::GetRenderEngine() const {
    return m_dialog.GetRenderEngine();
}

BaseTimeLayout& CSourceTimelineControl::GetTimeBox() {
    return *m_axis;
}

// --- Layout ----------------------------------------------------------------------------------------------------------
int CSourceTimelineControl::GetControlHeight() const {
    return RulerHeight + (!!m_videoTrack + !!m_audioTrack) * TrackHeight + GetSystemMetrics(SM_CYHSCROLL);
}

void CSourceTimelineControl::OnSize(UINT, int width, int height) {
    const bool showedAll = GetMaxScroll() == 0;
    m_axis->ruler.SetRect({0, 0, width, RulerHeight});
    int bottom = RulerHeight;
    for (Track* const track : {m_videoTrack.get(), m_audioTrack.get()}) {
        if (track) {
            track->SetRect({0, bottom, width, bottom + TrackHeight});
            bottom += TrackHeight;
        }
    }
    m_axis->SetRect({0, 0, width, bottom});
    if (m_overlay) {
        m_overlay->SetRect({0, RulerHeight, width, bottom});
    }
    if (GetScrollBar().m_hWnd) {
        GetScrollBar().MoveWindow(CRect(0, bottom, width, height));
        if (showedAll || GetMaxScroll() == 0) {
            ZoomToFit();
        } else {
            UpdateScrollBar();
        }
        Invalidate(false);
    }
}

// --- Frames and waveform ---------------------------------------------------------------------------------------------
void CSourceTimelineControl::OnViewChanged() {
    for (const Track* const track : {m_videoTrack.get(), m_audioTrack.get()}) {
        if (track) {
            track->KeepVisible();
        }
    }
}

void CSourceTimelineControl::ShowWaveform(bool show) {
    m_audioTrack->display =
        show ? std::make_unique<WaveformDisplay>(*this, *m_dialog.GetAudioSource(), MediaDisplay::WholeFile) : nullptr;
}

void CSourceTimelineControl::OnContextMenu(CWnd*, CPoint screen) {
    const OUIMenuSession menu(u"Trimmer");
    if (!m_audioTrack || GetCapture() || !menu.GetMenu()) {
        return;
    }
    menu.GetMenu()->CheckMenuItem(ID_TRIMMER_WAVEFORMS, m_audioTrack->display ? MF_CHECKED : MF_UNCHECKED);
    if (menu.TrackPopupMenu(TPM_RIGHTBUTTON | TPM_RETURNCMD, screen.x, screen.y, this)) {
        if (!m_audioTrack->display) { // asking again is worth another try
            const CString& path = m_dialog.GetAudioSource()->GetFileName();
            GetRenderEngine()->GetWaveformServer()->GetFileWriter().ClearFailed(path);
        }
        ShowWaveform(!m_audioTrack->display);
        Invalidate(false);
    }
}

LRESULT CSourceTimelineControl::OnFilePosterReady(WPARAM record, LPARAM) {
    const auto& poster = *reinterpret_cast<const FILEPOSTERNOTIFY*>(record);
    m_videoTrack->Receive({poster.id, poster.time.GetSamples()});
    return 0;
}

LRESULT CSourceTimelineControl::OnWaveformReady(WPARAM record, LPARAM) {
    const auto& tiles = *reinterpret_cast<const WAVEFORMNOTIFY*>(record);
    m_audioTrack->Receive({tiles.id, tiles.start});
    return 0;
}
