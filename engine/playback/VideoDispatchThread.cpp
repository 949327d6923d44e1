#include "engine/playback/VideoDispatchThread.h"

#include "engine/playback/RenderEngine.h"

namespace OrvanAV {

CVideoDispatchThread::CVideoDispatchThread(CRenderEngine& engine) : CPlayableThread(&engine), m_engine(engine) {
    m_device->SetRenderCallback(this);
}

CVideoDispatchThread::~CVideoDispatchThread() {
    EndThread();
    m_device->SetRenderCallback(nullptr);
}

void CVideoDispatchThread::OnFramePainted(const CRect& painted) {
    m_engine.NotifyObservers(NotifyMsg::FramePainted, reinterpret_cast<std::intptr_t>(&painted));
}

void CVideoDispatchThread::OnViewChanged(const CRect& client, const O2DLtGeneral& view, bool repaint) {
    m_engine.OnVideoDeviceParams(client, view, repaint);
}

void CVideoDispatchThread::Go() {
    for (;;) {
        const HANDLE events[] = {GetExitEvent(), m_flushBegan,
                                 IsFlushing() ? GetNotFlushingEvent() : m_warehouse->GetFrameEvent()};
        const DWORD event = WaitForMultipleObjects(3, events, INFINITE);
        if (event == WAIT_OBJECT_0) {
            break;
        }
        if (event == WAIT_OBJECT_0 + 2) {
            DispatchNext();
        }
    }
    m_device->Flush();
}

void CVideoDispatchThread::DispatchNext() {
    const std::lock_guard lock(m_dispatchLock);
    CContextPtr<CVideoFrame> frame;
    CTRange playback;
    if (IsFlushing() || !m_warehouse->TakeVideoFrame(frame, &playback)) {
        return;
    }
    if (!frame) {
        m_warehouse->ReturnFrame(nullptr);
        m_engine.NotifyEndOfStream();
    } else if (WaitUntil(playback.GetLeft())) {
        m_device->Render(frame);
        m_shownEnd = playback.GetRight().GetSamples();
        m_rendered.SetEvent();
    }
}

// False when the frame shall not be shown any more. One that is late is shown at once.
bool CVideoDispatchThread::WaitUntil(CTPos due) {
    if (!m_clock) {
        return true;
    }
    std::uint64_t cookie;
    m_due.ResetEvent();
    if (!m_clock->AdvisePlaybackTime(due, m_due, &cookie)) {
        return false;
    }
    const HANDLE events[] = {GetExitEvent(), m_flushBegan, m_due};
    const bool isDue = WaitForMultipleObjects(3, events, INFINITE) == WAIT_OBJECT_0 + 2;
    m_clock->Unadvise(cookie);
    return isDue;
}

void CVideoDispatchThread::StartFlush() {
    CPlayableThread::StartFlush();
    m_flushBegan.SetEvent();
}

void CVideoDispatchThread::EndFlush() {
    const std::lock_guard lock(m_dispatchLock);
    m_flushBegan.ResetEvent();
    m_rendered.ResetEvent();
    m_shownEnd = 0;
    CPlayableThread::EndFlush();
}

} // namespace OrvanAV
