#include "engine/playback/AudioDevice.h"

#include "engine/playback/AudioWaveDevice.h"
#include "engine/playback/FakeAudioDevice.h"

#include <algorithm>
#include <utility>

namespace OrvanAV {

void CAudioDevice::Pause() {
    const std::lock_guard lock(m_pauseLock);
    if (++m_pauses == 1 && IsOpen()) {
        SetPaused(true);
    }
}

void CAudioDevice::Resume() {
    const std::lock_guard lock(m_pauseLock);
    if (m_pauses > 0 && --m_pauses == 0 && IsOpen()) {
        SetPaused(false);
    }
}

bool CAudioDevice::IsPause() const {
    return m_pauses > 0;
}

void CAudioDevice::ApplyPauses() {
    const std::lock_guard lock(m_pauseLock);
    SetPaused(m_pauses > 0);
}

void CAudioDevice::EndPauses() {
    const std::lock_guard lock(m_pauseLock);
    m_pauses = 0;
}

CPCMFormat CAudioDevice::GetFormat() const {
    const std::lock_guard lock(m_lock);
    return m_format;
}

void CAudioDevice::SetFormat(const CPCMFormat& format) {
    const std::lock_guard lock(m_lock);
    m_format = format;
}

void CAudioDevice::OnBufferDone(CContextPtr<CAudioFrame> frame) {
    {
        const std::lock_guard lock(m_lock);
        m_played.push_back(std::move(frame));
    }
    if (CAudioRenderCallback* const callback = m_callback) {
        callback->OnBufferPlayed();
    }
}

void CAudioDevice::ClearBuffers() {
    std::vector<CContextPtr<CAudioFrame>> played;
    {
        const std::lock_guard lock(m_lock);
        played.swap(m_played);
    }
    if (CAudioRenderCallback* const callback = m_callback) {
        std::for_each(played.begin(), played.end(), [=](CAudioFrame* frame) { callback->OnBufferReleased(frame); });
    }
}

namespace {

Kernel::CPtr<CAudioDevice> CreateUsualDevice() {
    if (CAudioWaveDevice::IsAvailable()) {
        return new CAudioWaveDevice;
    }
    return new CFakeAudioDevice;
}

auto* createDevice = &CreateUsualDevice;

} // namespace

Kernel::CPtr<CAudioDevice> CreateAudioDevice() {
    return createDevice();
}

void SetAudioDeviceFactory(Kernel::CPtr<CAudioDevice> (*factory)()) {
    createDevice = factory ? factory : &CreateUsualDevice;
}

} // namespace OrvanAV
