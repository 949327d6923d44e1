#pragma once

#include "engine/playback/AudioDevice.h"
#include "platform/media/WaveOut.h"

namespace OrvanAV {

// The sound card.
class CAudioWaveDevice : public CAudioDevice {
public:
    static bool IsAvailable() { return waveOutGetNumDevs() > 0; }
    ~CAudioWaveDevice() override;

    bool Open(const CPCMFormat& format) override;
    void Close() override;
    bool IsOpen() const override { return m_device != nullptr; }
    bool Render(CAudioFrame* frame) override;
    void Flush() override;
    std::uint64_t GetRenderedSamples() const override;

protected:
    void SetPaused(bool paused) override;

private:
    struct Buffer;
    static void OnDone(HWAVEOUT, UINT message, DWORD_PTR device, WAVEHDR* header);

    std::atomic<HWAVEOUT> m_device = nullptr;
    mutable std::mutex m_positionLock;    // guards what follows
    mutable std::uint64_t m_position = 0; // the last one; the card counts with 32 bits
};

} // namespace OrvanAV
