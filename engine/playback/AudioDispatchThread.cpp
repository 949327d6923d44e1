#include "engine/playback/AudioDispatchThread.h"

#include <algorithm>

namespace OrvanAV {

CAudioDispatchThread::CAudioDispatchThread(CRenderEngine* engine, CAVDispatchObserver* observer)
    : CPlayableThread(engine), m_observer(observer) {
    SetThreadPriority(THREAD_PRIORITY_TIME_CRITICAL);
}

CAudioDispatchThread::~CAudioDispatchThread() {
    EndThread();
    SetAudioDevice(nullptr);
}

void CAudioDispatchThread::SetAudioDevice(CAudioDevice* device) {
    if (m_device) {
        m_device->SetRenderCallback(nullptr);
    }
    m_device = device;
    m_scrubDevice = device ? CreateAudioDevice() : nullptr;
    if (m_device) {
        m_device->SetRenderCallback(this);
    }
}

bool CAudioDispatchThread::SetFormat(const CPCMFormat& format) {
    const bool isPlayable = m_device && m_device->Open(format);
    if (isPlayable) {
        m_device->Close();
        m_format = format;
    }
    return isPlayable;
}

void CAudioDispatchThread::SetLevelsMeter(CLevelsMeter* meter) {
    const std::lock_guard lock(m_meterLock);
    m_meter = meter;
}

void CAudioDispatchThread::Go() {
    m_device->Open(m_format);
    m_scrubDevice->Open(m_format);
    for (;;) {
        const HANDLE events[] = {GetExitEvent(), m_wake,
                                 IsFlushing() ? GetNotFlushingEvent() : m_warehouse->GetFrameEvent()};
        const DWORD event = WaitForMultipleObjects(3, events, INFINITE);
        if (event == WAIT_OBJECT_0) {
            break;
        }
        m_device->ClearBuffers();
        if (event == WAIT_OBJECT_0 + 2) {
            DispatchNext();
        }
    }
    m_device->Close();
    m_scrubDevice->Close();
}

void CAudioDispatchThread::DispatchNext() {
    const std::lock_guard lock(m_dispatchLock);
    CContextPtr<CAudioFrame> frame;
    CTRange playback;
    if (IsFlushing() || !m_warehouse->TakeAudioFrame(frame, &playback)) {
        return;
    }
    if (frame) {
        DispatchFrame(*frame, playback);
        return;
    }
    m_warehouse->ReturnFrame(nullptr);
    if (m_outstanding > 0) {
        m_isEnding = true;
    } else if (m_observer) {
        m_observer->NotifyEndOfStream();
    }
}

// Nothing follows: cut off at its full level, it would end in a click.
static Kernel::CPtr<CAudioFrame> FadeOut(const CAudioFrame& frame) {
    constexpr int Longest = 1024; // samples
    const Kernel::CPtr<CAudioFrame> piece(frame.Clone());
    CAudioBuffer& buffer = *piece->GetBuffer();
    const int stride = buffer.GetSampleStride(), length = std::min(static_cast<int>(buffer.GetSampleCount()), Longest);
    for (int channel = 0; channel < buffer.GetChannelCount(); ++channel) {
        SHORT* sample = buffer.GetData16i(channel, buffer.GetSampleCount() - static_cast<std::uint32_t>(length));
        for (int left = length; sample && left-- > 0; sample += stride) {
            *sample = static_cast<SHORT>(*sample * left / length);
        }
    }
    return piece;
}

void CAudioDispatchThread::DispatchFrame(CAudioFrame& frame, const CTRange& playback) {
    if (m_observer) {
        m_observer->TidyAudioLevelsCache(playback.GetLeft() - CTDur(Seconds(1)));
    }
    if (m_scrubs.exchange(false)) {
        m_scrubDevice->Flush();
        m_scrubDevice->ClearBuffers();
        m_scrubDevice->Render(FadeOut(frame));
    }
    ++m_outstanding;
    if (m_device->Render(&frame)) {
        m_playing.SetEvent();
    } else {
        --m_outstanding;
    }
    const std::lock_guard lock(m_meterLock);
    if (m_meter) {
        m_meter->Update();
    }
}

// The film has ended when its last sound has been heard.
void CAudioDispatchThread::OnBufferReleased(CAudioFrame* frame) {
    m_warehouse->ReturnFrame(frame);
    if (--m_outstanding == 0 && m_isEnding.exchange(false) && m_observer) {
        m_observer->NotifyEndOfStream();
    }
}

void CAudioDispatchThread::StartFlush() {
    CPlayableThread::StartFlush();
    m_wake.SetEvent();
}

void CAudioDispatchThread::EndFlush() {
    const std::lock_guard lock(m_dispatchLock);
    m_playing.ResetEvent();
    m_scrubs = m_isSeeking.exchange(false);
    m_isEnding = false;
    if (m_device) {
        m_device->Flush();
    }
    CPlayableThread::EndFlush();
}

bool CAudioDispatchThread::StopToPause() {
    m_scrubs = m_isEnding = false;
    m_device->Pause();
    return CPlayableThread::StopToPause();
}

void CAudioDispatchThread::PauseToPlay() {
    m_scrubs = false;
    m_scrubDevice->Flush();
    m_scrubDevice->ClearBuffers();
    m_device->Resume();
    OnStateChange(PlayState::Play);
}

void CAudioDispatchThread::PlayToPause() {
    m_device->Pause();
    OnStateChange(PlayState::Pause);
}

} // namespace OrvanAV
