#pragma once

// Where sound leaves the engine, and where its time comes from: the count of samples that have been heard is the clock
// of everything that plays.
//
//   Open; Render each frame; ClearBuffers whenever OnBufferPlayed came; Close

#include "engine/foundation/MediaFrame.h"
#include "platform/base/Types.h"

#include <mutex>

namespace OrvanAV {

class CAudioRenderCallback {
public:
    virtual void OnBufferPlayed() = 0;                     // on the device's own thread; it only wakes somebody
    virtual void OnBufferReleased(CAudioFrame* frame) = 0; // inside ClearBuffers

protected:
    ~CAudioRenderCallback() = default;
};

class CAudioDevice : public Kernel::CRefCount {
public:
    static constexpr std::uint64_t UnknownSamples = ~std::uint64_t{0};

    void SetRenderCallback(CAudioRenderCallback* callback) { m_callback = callback; } // while it is closed

    virtual bool Open(const CPCMFormat& format) = 0; // it begins to play at once, unless it is paused
    virtual void Close() = 0;                        // flushes; ends all pauses
    virtual bool IsOpen() const = 0;
    virtual bool Render(CAudioFrame* frame) = 0; // queues it; false when it is refused
    virtual void Flush() = 0;                    // all frames are played, and the count of samples begins again
    // Heard since Open or Flush; any thread.
    virtual std::uint64_t GetRenderedSamples() const = 0;

    // These count: it plays while each pause has had its resume. Any thread.
    void Pause();
    void Resume();
    bool IsPause() const;

    void ClearBuffers(); // lets go of the frames that have been played
    CPCMFormat GetFormat() const;

protected:
    virtual void SetPaused(bool paused) = 0; // of an open device
    void SetFormat(const CPCMFormat& format);
    void ApplyPauses(); // also those that came and went while the device was being opened
    void EndPauses();
    void OnBufferDone(CContextPtr<CAudioFrame> frame);

private:
    std::mutex m_pauseLock; // held while the device is paused and resumed
    std::atomic<int> m_pauses = 0;
    std::atomic<CAudioRenderCallback*> m_callback = nullptr;
    mutable std::mutex m_lock; // guards what follows
    CPCMFormat m_format;
    std::vector<CContextPtr<CAudioFrame>> m_played;
};

// The sound card, or without one a silent device that takes as long. Nothing is opened yet.
Kernel::CPtr<CAudioDevice> CreateAudioDevice();
// For tests: what CreateAudioDevice calls from now on; null brings the usual one back.
void SetAudioDeviceFactory(Kernel::CPtr<CAudioDevice> (*factory)());

} // namespace OrvanAV
