#pragma once

// Where sound leaves the engine, and where its time comes from: the count of samples that have been heard is the clock
// of everything that plays.
//
//   Open; Render each frame; ClearBuffers whenever OnBufferPlayed came; Close
//
// Pause and Resume count: it plays while each pause has had its resume. Close ends all pauses.

#include "engine/foundation/MediaFrame.h"
#include "platform/base/Types.h"

namespace OrvanAV {

class CAudioRenderCallback {
public:
    virtual void OnBufferPlayed(CAudioFrame* frame) = 0; // on the device's own thread
    virtual void
    OnBufferReleased(CAudioFrame* frame) = 0; // inside ClearBuffers; not for frames that came with an event

protected:
    ~CAudioRenderCallback() = default;
};

class CAudioDevice : public Kernel::CRefCount {
public:
    static constexpr std::uint64_t UnknownSamples = ~std::uint64_t{0};

    virtual void SetRenderCallback(CAudioRenderCallback* callback) { m_callback = callback; } // while it is closed

    virtual bool Open(const CPCMFormat& format) = 0;
    virtual bool Close() { return true; }
    virtual bool IsOpen() const = 0;
    // Queues the frame. With an event it is played even in a pause, which goes on after it; then the event is set.
    virtual bool Render(CAudioFrame* frame, HANDLE played = nullptr) = 0;
    virtual bool Pause() = 0;
    virtual bool IsPause() const = 0;
    virtual bool Resume() = 0;
    virtual bool Flush() = 0; // all frames are played, and the count of samples begins again
    virtual const CPCMFormat& GetFormat() const = 0;
    virtual std::uint64_t GetRenderedSamples() const { return UnknownSamples; } // heard since Open or Flush; any thread
    virtual void ClearBuffers() {} // lets go of the frames that have been played

protected:
    CAudioRenderCallback* m_callback = nullptr;
};

// The sound card, or a silent device that takes as long; nothing is opened yet.
Kernel::CPtr<CAudioDevice> CreateAudioDevice();
// For tests: what CreateAudioDevice calls from now on; null brings the usual one back.
void SetAudioDeviceFactory(Kernel::CPtr<CAudioDevice> (*factory)());

} // namespace OrvanAV
