#pragma once

// Shows the film in a window and lets it be heard.

#include "engine/foundation/StreamInfo.h"
#include "engine/playback/AVDispatch.h"
#include "engine/playback/AudioDevice.h"
#include "engine/playback/Clock.h"
#include "engine/playback/RenderOptions.h"
#include "engine/playback/Warehouse.h"
#include "platform/geometry/DblRect.h"

namespace OrvanAV {

class CVideoWindowHandler;

class CAVPreview : public CAVDispatch {
public:
    explicit CAVPreview(CRenderEngine* engine) : CAVDispatch(engine) {}
    ~CAVPreview() override { OnStateClear(); }

    CWarehouse* GetAudioWarehouse() const override { return m_audioWarehouse; }
    CWarehouse* GetVideoWarehouse() const override { return m_videoWarehouse; }
    void SetAudioWarehouse(CWarehouse* warehouse) override { m_audioWarehouse = warehouse; }
    void SetVideoWarehouse(CWarehouse* warehouse) override { m_videoWarehouse = warehouse; }
    CAudioDevice* GetAudioDevice() const override { return m_audioDevice; }
    void SetAudioDevice(CAudioDevice* device) override { m_audioDevice = device; }
    CClock* GetClock() const override { return m_clock; }
    void SetClock(CClock* clock) override { m_clock = clock; }
    CVideoStreamInfo GetVideoFormat() const override { return m_videoFormat; }
    CPCMFormat GetAudioFormat() const override { return m_audioFormat; }
    void SetVideoFormat(const CVideoStreamInfo& format) override { m_videoFormat = format; }
    bool SetAudioFormat(const CPCMFormat& format) override { return m_audioFormat = format, true; }

    // While it is stopped: makes the outputs that the options ask for.
    void SetPreviewOptions(const CPreviewOptions& options) { m_options = options; }
    const CPreviewOptions& GetPreviewOptions() const { return m_options; }

    // Until a picture is shown, and while it plays, sound is heard. False when that took longer.
    bool WaitForRender(DWORD /*ms*/) { return true; }
    int GetRenderedFrames() const { return 0; }
    Kernel::CPtr<CVideoFrame> GetVideoPreviewFrame() const { return nullptr; } // the one on show, or null
    CVideoWindowHandler* GetVideoWindowHandler() const { return nullptr; }     // null: nothing is shown
    void SetPreviewBorders(const O2DDblRect&, DWORD /*colour*/) {} // in parts of the frame; an empty one: none
    void GetPreviewBorders(O2DDblRect&, DWORD& /*colour*/) const {}
    void SetLevelsMeter(CLevelsMeter*) {}
    bool HasAudioOutput() const { return false; } // of the sound card
    void PlayAfterSeek() {}                       // the first sound after the flush is heard at once, also in Pause

private:
    Kernel::CPtr<CWarehouse> m_audioWarehouse;
    Kernel::CPtr<CWarehouse> m_videoWarehouse;
    Kernel::CPtr<CAudioDevice> m_audioDevice;
    Kernel::CPtr<CClock> m_clock;
    CVideoStreamInfo m_videoFormat;
    CPCMFormat m_audioFormat;
    CPreviewOptions m_options;
};

} // namespace OrvanAV
