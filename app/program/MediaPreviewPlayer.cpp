#include "app/program/MediaPreviewPlayer.h"

#include "engine/foundation/MediaFrame.h"
#include "engine/playback/RenderEngine.h"
#include "engine/playback/VideoPreviewRect.h"
#include "engine/servers/PosterServer.h"
#include "platform/geometry/Transforms.h"
#include "platform/windows/WindowPixels.h"
#include "platform/windows/Wnd.h"
#include "ui/program/Ids.h"

#include <cmath>

using namespace OrvanAV;

namespace {

constexpr DWORD LongestWait = 1000; // a file that hangs must not hold up the pointer that merely rests on it
constexpr int Quality = 2;
constexpr double PosterRate = 25;
constexpr CPreviewOptions InWindow{CPreviewOptions::Window};

} // namespace

MediaPreviewPlayer::MediaPreviewPlayer(const CWnd& frame) : m_frame(frame) {}

MediaPreviewPlayer::~MediaPreviewPlayer() {
    if (m_engine) {
        m_engine->RemoveObserver(OnEngineNotify, reinterpret_cast<std::uintptr_t>(this));
        m_engine->Exit();
    }
}

CRenderEngine* MediaPreviewPlayer::GetEngine() {
    if (!m_engine) {
        m_frameWindow = m_frame.m_hWnd;
        m_engine = new CRenderEngine;
        m_engine->Init(true);
        m_engine->SetAllowAlpha(true);
        m_engine->AddObserver(OnEngineNotify, reinterpret_cast<std::uintptr_t>(this));
        CAVQuality quality;
        InitQuality(quality, Quality);
        m_engine->SetAVQuality(quality, true);
    }
    return m_engine;
}

void MediaPreviewPlayer::OnEngineNotify(CPlayable*, NotifyMsg message, std::int64_t value, std::uintptr_t key) {
    const auto& player = *reinterpret_cast<const MediaPreviewPlayer*>(key);
    if (message == NotifyMsg::EndOfStream) {
        PostMessage(player.m_notifyWindow, WM_PREVIEW_ENDED);
    } else if (message == NotifyMsg::StateReached) {
        const bool plays = static_cast<PlayState>(value) == PlayState::Play;
        PostMessage(player.m_frameWindow, WM_ENGINE_STATE, plays, static_cast<LPARAM>(key));
    }
}

// --- Where it shows --------------------------------------------------------------------------------------------------
void MediaPreviewPlayer::AttachPreviewRect(CVideoPreviewRect* rect, const CWnd* notifyWindow) {
    DetachPreviewRect(nullptr);
    rect->Init(GetEngine(), InWindow);
    m_rect = rect;
    m_notifyWindow = notifyWindow ? notifyWindow->m_hWnd : nullptr;
}

void MediaPreviewPlayer::DetachPreviewRect(const CVideoPreviewRect* rect) {
    if (!m_rect || (rect && rect != m_rect)) {
        return;
    }
    Stop();
    m_notifyWindow = nullptr;
    m_rect->OnParentShow(false, 0); // or the engine would go on drawing in that window
    std::exchange(m_rect, nullptr)->Init(nullptr, InWindow);
}

// --- What it shows ---------------------------------------------------------------------------------------------------
bool MediaPreviewPlayer::OpenDescription() {
    GetEngine()->Stop();
    if (!m_engine->WaitForState(PlayState::Stop, LongestWait)) {
        return false;
    }
    m_video = m_engine->OpenVideoRender();
    m_audio = m_engine->OpenAudioRender();
    return true;
}

CRect MediaPreviewPlayer::Fit(CSize place, double aspect) {
    CSize size = place;
    if (place.cx < aspect * place.cy) {
        size.cy = static_cast<int>(std::ceil(place.cx / aspect));
    } else {
        size.cx = static_cast<int>(std::ceil(aspect * place.cy));
    }
    return {CPoint((place.cx - size.cx) / 2, (place.cy - size.cy) / 2), size};
}

void MediaPreviewPlayer::FitIntoRect(CSize sourceSize) {
    if (m_rect) {
        const double pixelAspect = m_engine->GetVideoFormat().GetDIBFormat().GetPixelAspectRatio();
        const CRect place = Fit(m_rect->GetRect().Size(), pixelAspect * sourceSize.cx / sourceSize.cy);
        m_rect->SetViewTransform(O2DLtGeneral::FromTo(O2DDblRect(CRect(CPoint(), sourceSize)), O2DDblRect(place)),
                                 false);
    }
}

void MediaPreviewPlayer::CloseDescription(const CTRange& range, CSize sourceSize) {
    CVideoRenderUser* const video = std::exchange(m_video, nullptr);
    CAudioRenderUser* const audio = std::exchange(m_audio, nullptr);
    m_range = range;
    if (range.IsEmpty()) {
        m_engine->CloseVideoRender(video, true);
        m_engine->CloseAudioRender(audio, true);
        return;
    }
    if (m_rect && (sourceSize.cx <= 0 || sourceSize.cy <= 0)) {
        m_rect->MoveRect(CRect(CPoint(-1000, -1000), CSize()), true);
    } else {
        FitIntoRect(sourceSize);
    }
    m_engine->SetPlayRate(1);
    m_engine->CloseAndSeek(audio, video, range.GetLeft(), &range);
    m_engine->Pause();
}

// --- Playing ---------------------------------------------------------------------------------------------------------
void MediaPreviewPlayer::Play() {
    GetEngine()->Play();
}

void MediaPreviewPlayer::Pause() {
    GetEngine()->Pause();
}

void MediaPreviewPlayer::Stop() {
    if (!m_engine) {
        return;
    }
    m_engine->Stop();
    if (m_engine->WaitForState(PlayState::Stop, LongestWait)) {
        m_engine->FlushMine();
    }
}

bool MediaPreviewPlayer::IsPlaying() const {
    return m_engine && m_engine->IsPlaying();
}

bool MediaPreviewPlayer::IsStopping() const {
    return !m_engine || m_engine->IsStopping();
}

void MediaPreviewPlayer::OnEndReached(WPARAM wParam, LPARAM) {
    if (wParam == 0 && IsPlaying()) {
        m_engine->Seek(m_range.GetLeft());
    }
}

void MediaPreviewPlayer::OnAudioDeviceChange() {
    if (m_engine) {
        m_engine->OnAudioDeviceChange();
    }
}

// --- Pictures of cells -----------------------------------------------------------------------------------------------
Kernel::CPtr<OrvanAV::CBitmap> MediaPreviewPlayer::RenderPoster(const Describer& describe, double fraction) {
    const CWaitCursor wait;
    CPosterServer& server = *GetEngine()->GetPosterServer(0);
    CVideoRenderUser* const pictures = server.GetVideoRenderUser();
    Kernel::CPtr<CVideoFrame> frame;
    if (CTRange span(0, 0); describe(*pictures, span)) {
        CVideoStreamInfo stream;
        stream.GetDIBFormat().SetFrameSize(PosterSize);
        stream.GetDIBFormat().SetPixelFormat(PixelFormat::Bgra32);
        stream.SetFrameRate(PosterRate);
        const auto ticks = static_cast<double>((span.GetRight() - span.GetLeft()).GetSamples());
        const double scale = GetWindowScale(m_frame.GetSafeHwnd());
        PosterFormat format{span.GetLeft() + CTDur(static_cast<std::int64_t>(ticks * fraction)),
                            O2DLtScale(scale, scale).ApplyTo(CRect(CPoint(), PosterSize)).Size()};
        format.isExactSize = true; // fine screens show more pixels
        format.time.SetFromStandardRate(PosterRate);
        server.OrderNow(frame, *pictures, stream, format);
    }
    server.ReleaseVideoRenderUser(pictures);
    return frame ? frame->GetBitmap() : nullptr;
}
