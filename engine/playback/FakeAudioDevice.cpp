#include "engine/playback/FakeAudioDevice.h"

#include <algorithm>

namespace OrvanAV {

CFakeAudioDevice::CFakeAudioDevice() {
    SetThreadPriority(THREAD_PRIORITY_TIME_CRITICAL);
}

CFakeAudioDevice::~CFakeAudioDevice() {
    Close();
}

bool CFakeAudioDevice::Open(const CPCMFormat& format) {
    SetFormat(format);
    {
        const std::lock_guard lock(m_lock);
        m_rate = std::max(format.GetSampleRate(), 1);
    }
    m_isOpen = Start();
    ApplyPauses();
    return m_isOpen;
}

void CFakeAudioDevice::Close() {
    if (m_isOpen) {
        Flush();
        ClearBuffers();
        Abort();
        WaitUntilFinished();
        m_isOpen = false;
    }
    EndPauses();
}

bool CFakeAudioDevice::Render(CAudioFrame* frame) {
    if (!m_isOpen) {
        return false;
    }
    const std::lock_guard lock(m_lock);
    Advance(); // while there was nothing to play, no time has passed
    m_end += frame->GetBuffer()->GetSampleCount();
    m_queue.push_back({frame, m_end});
    m_changed.SetEvent();
    return true;
}

void CFakeAudioDevice::SetPaused(bool paused) {
    const std::lock_guard lock(m_lock);
    Advance();
    m_isPaused = paused;
    m_changed.SetEvent();
}

void CFakeAudioDevice::Flush() {
    std::deque<Buffer> played;
    {
        const std::lock_guard lock(m_lock);
        played.swap(m_queue);
        m_end = m_position = 0;
        m_time = QueryPerformanceCounter();
    }
    for (Buffer& buffer : played) {
        OnBufferDone(std::move(buffer.frame));
    }
}

std::uint64_t CFakeAudioDevice::GetRenderedSamples() const {
    if (!m_isOpen) {
        return UnknownSamples;
    }
    const std::lock_guard lock(m_lock);
    Advance();
    return m_position;
}

void CFakeAudioDevice::Advance() const {
    const std::int64_t now = QueryPerformanceCounter(), frequency = QueryPerformanceFrequency();
    const std::int64_t samples = m_isPaused ? 0 : (now - m_time) * m_rate / frequency;
    if (m_isPaused || m_position + static_cast<std::uint64_t>(samples) >= m_end) {
        m_position = m_isPaused ? m_position : m_end;
        m_time = now;
    } else {
        m_position += static_cast<std::uint64_t>(samples);
        m_time += samples * frequency / m_rate; // the begun sample goes on
    }
}

bool CFakeAudioDevice::TakePlayed(CContextPtr<CAudioFrame>& frame) {
    const std::lock_guard lock(m_lock);
    Advance();
    if (m_queue.empty() || m_queue.front().end > m_position) {
        return false;
    }
    frame = std::move(m_queue.front().frame);
    m_queue.pop_front();
    return true;
}

DWORD CFakeAudioDevice::GetTimeToNext() const {
    const std::lock_guard lock(m_lock);
    if (m_isPaused || m_queue.empty()) {
        return INFINITE;
    }
    const std::uint64_t end = std::max(m_queue.front().end, m_position); // somebody may have asked for the time
    return static_cast<DWORD>((end - m_position) * 1000 / static_cast<std::uint64_t>(m_rate)) + 1;
}

void CFakeAudioDevice::Go() {
    const HANDLE events[] = {GetExitEvent(), m_changed};
    do {
        for (CContextPtr<CAudioFrame> frame; TakePlayed(frame);) {
            OnBufferDone(std::move(frame));
        }
    } while (WaitForMultipleObjects(2, events, GetTimeToNext()) != WAIT_OBJECT_0);
}

} // namespace OrvanAV
