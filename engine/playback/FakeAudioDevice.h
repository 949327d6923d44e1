#pragma once

#include "engine/playback/AudioDevice.h"
#include "platform/common/WorkerThread.h"

#include <deque>

namespace OrvanAV {

// Plays nothing, and takes as long for it as a sound card would.
class CFakeAudioDevice : public CAudioDevice, private OCWorkerThread {
public:
    CFakeAudioDevice();
    ~CFakeAudioDevice() override;

    bool Open(const CPCMFormat& format) override;
    void Close() override;
    bool IsOpen() const override { return m_isOpen; }
    bool Render(CAudioFrame* frame) override;
    void Flush() override;
    std::uint64_t GetRenderedSamples() const override;

protected:
    void SetPaused(bool paused) override;
    void Go() override;

private:
    struct Buffer {
        CContextPtr<CAudioFrame> frame;
        std::uint64_t end; // where it ends, in samples
    };

    void Advance() const; // to the present
    bool TakePlayed(CContextPtr<CAudioFrame>& frame);
    DWORD GetTimeToNext() const; // until the first buffer has been played

    std::atomic<bool> m_isOpen = false;
    CEvent m_changed;

    mutable std::mutex m_lock; // guards what follows
    std::deque<Buffer> m_queue;
    std::uint64_t m_end = 0; // of the last buffer
    std::int64_t m_rate = 1; // samples in a second
    bool m_isPaused = false;
    mutable std::uint64_t m_position = 0;
    mutable std::int64_t m_time = 0; // of the position, in steps of the performance counter
};

} // namespace OrvanAV
