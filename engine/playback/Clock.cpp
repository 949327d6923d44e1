#include "engine/playback/Clock.h"

#include "engine/playback/AudioDevice.h"

namespace OrvanAV {

CClock::CClock(CRenderEngine* engine) : CPlayable(engine), m_timer(CreateWaitableTimerW()) {
    SetThreadPriority(THREAD_PRIORITY_TIME_CRITICAL);
}

CClock::~CClock() {
    Abort();
    WaitUntilFinished();
    CloseHandle(m_timer);
}

void CClock::SetAudioDevice(CAudioDevice* device) {
    const CSingleLock lock(&m_timeLock, true);
    m_device = device;
}

CTPos CClock::GetDeviceTime() const {
    const std::uint64_t samples = m_device ? m_device->GetRenderedSamples() : CAudioDevice::UnknownSamples;
    CTPos time;
    if (samples != CAudioDevice::UnknownSamples) {
        time = samples;
        time.SetToStandardRate(m_device->GetFormat().GetSampleRate());
    }
    return time;
}

CTPos CClock::GetPlaybackTime() const {
    if (IsFlushing()) {
        return 0;
    }
    const CSingleLock lock(&m_timeLock, true);
    return m_isRunning ? GetDeviceTime() : m_storedTime;
}

// --- Wake me when ----------------------------------------------------------------------------------------------------
bool CClock::AdvisePlaybackTime(CTPos due, HANDLE event, std::uint64_t* cookie) {
    const CSingleLock lock(&m_adviseLock, true);
    if (IsFlushing()) {
        return false;
    }
    const CTPos now = GetPlaybackTime();
    if (now >= due) {
        *cookie = AlreadyDue;
        return SetEvent(event);
    }
    *cookie = m_nextCookie++;
    const auto added = m_advises.emplace(Advise(due, *cookie), event).first;
    if (added == m_advises.begin()) {
        SetTimer(due, now);
    }
    return true;
}

bool CClock::Unadvise(std::uint64_t cookie) {
    const CSingleLock lock(&m_adviseLock, true);
    return cookie == AlreadyDue ||
           std::erase_if(m_advises, [=](const auto& advise) { return advise.first.second == cookie; }) != 0;
}

void CClock::SetTimer(CTPos due, CTPos now) {
    constexpr std::int64_t Slack = 1000; // 0.1 ms: not before the time
    SetWaitableTimer(m_timer, (due - now).Get100Nanoseconds() + Slack);
}

void CClock::SignalDue() {
    const CSingleLock lock(&m_adviseLock, true);
    const CTPos now = GetPlaybackTime();
    while (!m_advises.empty() && m_advises.begin()->first.first <= now) {
        SetEvent(m_advises.begin()->second);
        m_advises.erase(m_advises.begin());
    }
    if (!m_advises.empty()) {
        SetTimer(m_advises.begin()->first.first, now);
    }
}

// --- States ----------------------------------------------------------------------------------------------------------
void CClock::Go() {
    OnStateChange(PlayState::Play);
    SignalDue(); // what was asked for in Pause
    const HANDLE events[] = {GetExitEvent(), m_timer};
    while (WaitForMultipleObjects(2, events, INFINITE) == WAIT_OBJECT_0 + 1) {
        SignalDue();
    }
    OnStateChange(PlayState::Pause);
}

bool CClock::StopToPause() {
    OnStateChange(PlayState::Pause);
    return true;
}

void CClock::PauseToPlay() {
    {
        const CSingleLock lock(&m_timeLock, true);
        m_isRunning = true;
    }
    Start();
}

void CClock::PlayToPause() {
    {
        const CSingleLock lock(&m_timeLock, true);
        m_storedTime = GetDeviceTime();
        m_isRunning = false;
    }
    Abort();
}

void CClock::PauseToStop() {
    {
        const CSingleLock lock(&m_timeLock, true);
        m_storedTime = 0;
    }
    OnStateChange(PlayState::Stop);
}

void CClock::StartFlush() {
    CPlayable::StartFlush();
    CancelWaitableTimer(m_timer);
}

void CClock::EndFlush() {
    const CSingleLock adviseLock(&m_adviseLock, true);
    m_advises.clear();
    CancelWaitableTimer(m_timer);
    const CSingleLock timeLock(&m_timeLock, true);
    m_storedTime = 0;
    CPlayable::EndFlush();
}

} // namespace OrvanAV
