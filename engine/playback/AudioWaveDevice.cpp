#include "engine/playback/AudioWaveDevice.h"

#include "engine/foundation/AudioUtils.h"

#include <memory>

namespace OrvanAV {

struct CAudioWaveDevice::Buffer : WAVEHDR {
    CContextPtr<CAudioFrame> frame;
    Kernel::CPtr<CAudioBuffer> samples; // of the frame, as the card takes them
};

CAudioWaveDevice::~CAudioWaveDevice() {
    Close();
}

bool CAudioWaveDevice::Open(const CPCMFormat& format) {
    SetFormat(format);
    CPCMFormat played = format;
    played.SetBitsPerSample(16);
    WAVEFORMATEX wave;
    played.FillWaveFormatEx(wave);
    HWAVEOUT device = nullptr;
    if (waveOutOpen(&device, WAVE_MAPPER, wave, &OnDone, reinterpret_cast<DWORD_PTR>(this)) != MMSYSERR_NOERROR) {
        return false;
    }
    m_device = device;
    ApplyPauses();
    return true;
}

void CAudioWaveDevice::Close() {
    if (IsOpen()) {
        Flush();
        ClearBuffers();
        waveOutClose(m_device.exchange(nullptr));
    }
    EndPauses();
}

void CAudioWaveDevice::SetPaused(bool paused) {
    if (paused) {
        waveOutPause(m_device);
    } else {
        waveOutRestart(m_device);
    }
}

bool CAudioWaveDevice::Render(CAudioFrame* frame) {
    if (!IsOpen()) {
        return false;
    }
    auto buffer = std::make_unique<Buffer>();
    buffer->frame = frame;
    buffer->samples = frame->GetBuffer();
    if (buffer->samples->GetSampleType() != AudioSample_16i ||
        buffer->samples->GetLayout() != AudioLayout_Interleaved) {
        const CAudioBuffer& original = *frame->GetBuffer();
        buffer->samples = new CAudioBuffer;
        if (!buffer->samples->Create(original.GetSampleCount(), original.GetChannelCount(), AudioSample_16i,
                                     AudioLayout_Interleaved, false)) {
            return false;
        }
        CopyAudioBuffer(*buffer->samples, original, 0, original.GetSampleCount(), 0);
    }
    buffer->lpData = buffer->samples->GetData16i(0, 0);
    buffer->dwBufferLength = static_cast<DWORD>(buffer->samples->GetInterleavedByteCount());
    if (waveOutWrite(m_device, buffer.get()) != MMSYSERR_NOERROR) {
        return false;
    }
    buffer.release(); // OnDone has it
    return true;
}

void CAudioWaveDevice::OnDone(HWAVEOUT, UINT message, DWORD_PTR device, WAVEHDR* header) {
    if (message == WOM_DONE) {
        const std::unique_ptr<Buffer> buffer(static_cast<Buffer*>(header));
        reinterpret_cast<CAudioWaveDevice*>(device)->OnBufferDone(std::move(buffer->frame));
    }
}

void CAudioWaveDevice::Flush() {
    if (IsOpen()) {
        const std::lock_guard lock(m_positionLock);
        waveOutReset(m_device);
        m_position = 0;
        ApplyPauses();
    }
}

std::uint64_t CAudioWaveDevice::GetRenderedSamples() const {
    const std::lock_guard lock(m_positionLock);
    const HWAVEOUT device = m_device;
    if (!device) {
        return UnknownSamples;
    }
    const auto heard = static_cast<std::int32_t>(waveOutGetPosition(device) - static_cast<DWORD>(m_position));
    return m_position += static_cast<std::uint64_t>(std::max(heard, 0)); // since the last time
}

} // namespace OrvanAV
