#pragma once

#include "engine/playback/AVDispatch.h"
#include "engine/playback/AudioDevice.h"
#include "engine/playback/Warehouse.h"

namespace OrvanAV {

// Feeds the sound card. Also in Pause, so that playing begins without a gap.
class CAudioDispatchThread : public CPlayableThread, private CAudioRenderCallback {
public:
    // The observer may be null.
    CAudioDispatchThread(CRenderEngine* engine, CAVDispatchObserver* observer);
    ~CAudioDispatchThread() override;

    // --- While it is stopped ---
    void SetWarehouse(CAudioWarehouse* warehouse) { m_warehouse = warehouse; }
    void SetAudioDevice(CAudioDevice* device);
    CAudioDevice* GetAudioDevice() const { return m_device; }
    bool SetFormat(const CPCMFormat& format); // false when the device cannot play it: the old one stays

    // --- Any thread ---
    void SetLevelsMeter(CLevelsMeter* meter);
    void SetSeekFlag() { m_isSeeking = true; } // after the flush the first sound is heard at once, also in Pause
    HANDLE GetPlayingEvent() const { return m_playing; } // signalled once there is sound since the last flush
    void StartFlush() override;
    void EndFlush() override;

    void Go() override;

protected:
    bool StopToPause() override;
    void PauseToPlay() override;
    void PlayToPause() override;

private:
    void OnBufferPlayed() override { m_wake.SetEvent(); }
    void OnBufferReleased(CAudioFrame* frame) override;
    void DispatchNext();
    void DispatchFrame(CAudioFrame& frame, const CTRange& playback);

    CAVDispatchObserver* const m_observer;
    Kernel::CPtr<CAudioWarehouse> m_warehouse;
    Kernel::CPtr<CAudioDevice> m_device;
    Kernel::CPtr<CAudioDevice> m_scrubDevice; // for what is heard in Pause
    CPCMFormat m_format;

    CEvent m_wake; // frames have been played, or a flush begins
    CEvent m_playing{false, true};
    std::atomic<int> m_outstanding = 0;   // frames that the device has
    std::atomic<bool> m_isEnding = false; // they are the last ones
    std::atomic<bool> m_isSeeking = false;
    std::atomic<bool> m_scrubs = false; // the next frame

    std::mutex m_dispatchLock; // held while a frame goes from the warehouse to the device
    std::mutex m_meterLock;    // guards the meter while it is told
    CLevelsMeter* m_meter = nullptr;
};

} // namespace OrvanAV
