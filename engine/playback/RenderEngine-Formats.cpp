// What the engine makes and how: formats, the preview, quality.

#include "engine/foundation/PictureUtilities.h"
#include "engine/playback/AVPreview.h"
#include "engine/playback/AudioManufactureThread.h"
#include "engine/playback/DVPreview.h"
#include "engine/playback/FakeAudioDevice.h"
#include "engine/playback/PreviewFileManager.h"
#include "engine/playback/RenderEngine.h"
#include "engine/playback/VideoManufactureThread.h"
#include "platform/base/Translation.h"
#include "platform/windows/MessageBox.h"

#include <algorithm>

namespace OrvanAV {

// --- Formats ---------------------------------------------------------------------------------------------------------
bool CRenderEngine::SetFormats(const CAudioStreamInfo* audio, const CVideoStreamInfo* video) {
    {
        const std::lock_guard lock(m_formatLock);
        m_wantedAudio = audio ? *audio : m_wantedAudio;
        m_wantedVideo = video ? *video : m_wantedVideo;
    }
    if (video) {
        m_previewFiles->SetVideoFormat(*video);
    }
    if ((audio && audio->GetPCMFormat() != GetAudioFormat().GetPCMFormat() && !SetAudioFormat(*audio)) ||
        (video && !SetVideoFormat(*video))) {
        return false;
    }
    NotifyObservers(NotifyMsg::FormatsChanged, 0);
    return true;
}

bool CRenderEngine::SetVideoFormat(const CVideoStreamInfo& wanted) {
    CVideoStreamInfo format = wanted;
    format.GetDIBFormat().SetPixelAspectRatio(LookupPAR(format.GetDIBFormat().GetPixelAspectRatio()));
    {
        const std::lock_guard lock(m_formatLock);
        m_video = format;
    }
    if (m_preview) {
        m_preview->SetVideoFormat(format);
    }
    if (m_camcorder && !IsExportMode()) {
        m_camcorder->SetFilm(format);
    }
    if (m_videoMaker) {
        m_videoMaker->SetVideoFormat(format);
    }
    if (CVideoWindowHandler* const window = GetVideoWindowHandler()) {
        window->SetViewTransform(window->GetViewTransform(), false); // only the part that is seen is rendered again
    }
    return true;
}

bool CRenderEngine::SetAudioFormat(const CAudioStreamInfo& format) {
    const PlayState state = GetState();
    const CTPos position = GetTimelineTime();
    if (state != PlayState::Stop) {
        StopAndWait(); // the device is opened with the new format
    }
    const bool isHeard = m_preview && !IsExportMode();
    const bool isAccepted = m_audioMaker && (!isHeard || m_preview->SetAudioFormat(format.GetPCMFormat()));
    if (isAccepted) {
        m_audioMaker->SetFormat(format);
        const std::lock_guard lock(m_formatLock);
        m_audio = format;
    } else {
        MessageBoxW(nullptr,
                    Translated(u"No suitable audio device could be found. Please check that a soundcard is installed."),
                    u"OrvanAV", MB_ICONERROR);
    }
    if (state != PlayState::Stop) {
        Seek(position);
        SetState(state);
    }
    return isAccepted;
}

CVideoStreamInfo CRenderEngine::GetVideoFormat() const {
    const std::lock_guard lock(m_formatLock);
    return m_video;
}

CAudioStreamInfo CRenderEngine::GetAudioFormat() const {
    const std::lock_guard lock(m_formatLock);
    return m_audio;
}

CVideoStreamInfo CRenderEngine::GetWantedVideoFormat() const {
    const std::lock_guard lock(m_formatLock);
    return m_wantedVideo;
}

CAudioStreamInfo CRenderEngine::GetWantedAudioFormat() const {
    const std::lock_guard lock(m_formatLock);
    return m_wantedAudio;
}

// --- The preview -----------------------------------------------------------------------------------------------------
void CRenderEngine::SetPreviewOptions(const CPreviewOptions& options) {
    if (!m_preview || IsExportMode() || (m_camcorder && options == m_preview->GetPreviewOptions())) {
        return;
    }
    m_preview->SetPreviewOptions(options);
    const bool wantsCamcorder =
        options.displayMode == CPreviewOptions::DVDevice || options.displayMode == CPreviewOptions::WindowAndDVDevice;
    if (!wantsCamcorder && !m_camcorder) {
        return;
    }
    const PlayState state = GetState();
    const CTPos position = GetTimelineTime();
    StopAndWait();
    if (std::exchange(m_camcorder, nullptr)) {
        ReplaceAudioDevice(); // nobody has the port any more
    }
    if (wantsCamcorder) {
        const bool withSound = options.audioMode == 1;
        m_camcorder = CDVPreview::Connect({.window = &m_preview->GetVideoDevice(),
                                           .warehouse = m_videoWarehouse,
                                           .clock = withSound ? nullptr : m_clock.Get()},
                                          GetVideoFormat(), options);
        if (!m_camcorder) {
            m_preview->SetPreviewOptions({CPreviewOptions::Window});
        } else if (withSound) {
            ReplaceAudioDevice();
        }
    }
    CVideoWindowHandler& window = *GetVideoWindowHandler();
    window.SetViewTransform(window.GetViewTransform(), false); // a camcorder gets more than the window may show
    if (state != PlayState::Stop) {
        Seek(position);
        SetState(state);
    }
}

bool CRenderEngine::HasLostCamcorder() const {
    return m_camcorder && !m_camcorder->IsThere();
}

CPreviewOptions::DisplayMode CRenderEngine::GetVideoPreviewMode() const {
    return m_preview ? m_preview->GetPreviewOptions().displayMode : CPreviewOptions::Unset;
}

CVideoWindowHandler* CRenderEngine::GetVideoWindowHandler() const {
    return m_preview ? &m_preview->GetVideoDevice() : nullptr;
}

Kernel::CPtr<CVideoFrame> CRenderEngine::GetVideoPreviewFrame() const {
    return m_preview ? m_preview->GetVideoDevice().GetCurrentFrame() : nullptr;
}

int CRenderEngine::GetRenderedFrames() const {
    return m_preview ? m_preview->GetVideoDevice().GetRenderedFrames() : 0;
}

void CRenderEngine::SetPreviewBorders(const O2DDblRect& borders, DWORD colour, bool refresh) {
    if (!m_preview) {
        return;
    }
    O2DDblRect oldBorders;
    DWORD oldColour = 0;
    m_preview->GetVideoDevice().GetBorders(oldBorders, oldColour);
    if (oldBorders != borders || oldColour != colour) {
        m_preview->GetVideoDevice().SetBorders(borders, colour);
        if (refresh) {
            Refresh();
        }
    }
}

void CRenderEngine::SetLevelsMeter(CLevelsMeter* meter) {
    if (m_preview) {
        m_preview->SetLevelsMeter(meter);
    }
}

bool CRenderEngine::HasAudioDevice() const {
    return m_audioDevice && !dynamic_cast<const CFakeAudioDevice*>(m_audioDevice.Get());
}

void CRenderEngine::OnAudioDeviceChange() {
    if (m_preview && !IsExportMode() && !HasAudioDevice()) {
        StopAndWait();
        ReplaceAudioDevice();
    }
}

// Only what the window shows is rendered, and in no higher resolution than it can show.
void CRenderEngine::OnVideoDeviceParams(const CRect& client, const O2DLtGeneral& view, bool repaint) {
    if (!m_videoMaker) {
        return;
    }
    const CRect all({}, GetFrameSize());
    const CVideoRenderOptions options = GetVideoRenderOptions();
    const double largest = 1.0 / std::max(options.resolution / 96, 1);
    O2DLtGeneral scale(largest, 0, 0, 0, largest, 0);
    if (options.fixedScale || IsExportMode() || m_camcorder || client.IsRectEmpty()) {
        m_videoMaker->SetDeviceParams(all, scale);
        return;
    }
    const O2DLtScale viewScale = view.GetScale();
    scale = O2DLtGeneral(std::min(viewScale.GetM11(), largest), 0, 0, 0, std::min(viewScale.GetM22(), largest), 0);
    const CRect visible = view.GetInverse().ApplyToMaxRect(client) & all;
    const bool isOther = m_videoMaker->SetDeviceParams(scale.ApplyToMaxRect(visible), scale);
    if (!repaint) {
        return;
    }
    const Kernel::CPtr<CVideoFrame> shown = GetVideoPreviewFrame();
    if (!shown && isOther) {
        Refresh(); // the first one may be under way, in the size from before
    } else if (shown) {
        const CRect part = shown->GetHighResRect();
        // Too large is as bad as too small: letters have jagged edges then.
        const int missing = scale.ApplyToMaxRect(part).Width() - shown->GetLogicalRect().Width();
        if (std::abs(missing) > 1 || (part & visible) != visible) {
            Refresh();
        }
    }
}

// --- How it is rendered ----------------------------------------------------------------------------------------------
void CRenderEngine::SetVideoRenderOptions(const CVideoRenderOptions& options) {
    {
        const std::lock_guard lock(m_formatLock);
        m_renderOptions = options;
    }
    if (m_videoMaker) {
        m_videoMaker->SetVideoRenderOptions(options);
    }
}

CVideoRenderOptions CRenderEngine::GetVideoRenderOptions() const {
    const std::lock_guard lock(m_formatLock);
    return m_renderOptions;
}

void CRenderEngine::SetAVQuality(const CAVQuality& quality, bool refresh) {
    if (m_audioMaker) {
        m_audioMaker->SetQuality(quality.audio);
    }
    if (m_videoMaker) {
        m_videoMaker->SetQuality(quality.video);
    }
    if (refresh) {
        Refresh();
    }
}

CAVQuality CRenderEngine::GetAVQuality() const {
    CAVQuality quality;
    if (m_audioMaker) {
        quality.audio = m_audioMaker->GetQuality();
    }
    if (m_videoMaker) {
        quality.video = m_videoMaker->GetQuality();
    }
    return quality;
}

void CRenderEngine::SetAllowAlpha(bool allow) {
    m_allowAlpha = allow;
    if (m_videoMaker) {
        m_videoMaker->SetAllowAlpha(allow);
    }
}

void CRenderEngine::MuteAudio(bool mute) {
    if (m_audioMaker) {
        m_audioMaker->SetMute(mute);
    }
}

void CRenderEngine::SetVideoOptimizePipeline(bool optimise) {
    if (m_videoMaker) {
        m_videoMaker->SetOptimise(optimise);
    }
}

bool CRenderEngine::IsVideoOptimizePipeline() const {
    return m_videoMaker && m_videoMaker->IsOptimising();
}

void CRenderEngine::GenerateVideoDotFile() {
    if (m_videoMaker) {
        m_videoMaker->GenerateDotFile();
    }
}

void CRenderEngine::GenerateAudioDotFile() {
    if (m_audioMaker) {
        m_audioMaker->GenerateDotFile();
    }
}

double CRenderEngine::GetVideoManufactureRate() const {
    return m_videoMaker ? m_videoMaker->GetManufactureRate() : 0;
}

} // namespace OrvanAV
