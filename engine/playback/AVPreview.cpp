#include "engine/playback/AVPreview.h"

#include "engine/playback/RenderEngine.h"

namespace OrvanAV {

CAVPreview::CAVPreview(CRenderEngine& engine)
    : CAVDispatch(&engine), m_audio(new CAudioDispatchThread(&engine, &engine)),
      m_video(new CVideoDispatchThread(engine)) {}

CPlayable* CAVPreview::GetChildObject(int index) const {
    if (index == 0) {
        return m_audio;
    }
    return m_video;
}

void CAVPreview::SetVideoFormat(const CVideoStreamInfo& format) {
    GetVideoDevice().SetFrameSize(format.GetDIBFormat().GetFrameSize());
}

bool CAVPreview::WaitForRender(DWORD ms) {
    const DWORD start = GetTickCount();
    if (WaitForSingleObject(m_video->GetRenderedEvent(), ms) != WAIT_OBJECT_0) {
        return false;
    }
    const DWORD left = ms - std::min(ms, GetTickCount() - start);
    return !IsPlaying() || WaitForSingleObject(m_audio->GetPlayingEvent(), left) == WAIT_OBJECT_0;
}

void CAVPreview::StartFlush() {
    CPlayable::StartFlush();
    m_audio->StartFlush();
    m_video->StartFlush();
}

void CAVPreview::EndFlush() {
    CPlayable::EndFlush();
    m_audio->EndFlush();
    m_video->EndFlush();
}

} // namespace OrvanAV
