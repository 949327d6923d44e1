#pragma once

// Shows the film in a window and lets it be heard.

#include "engine/foundation/RenderOptions.h"
#include "engine/playback/AudioDispatchThread.h"
#include "engine/playback/VideoDispatchThread.h"

namespace OrvanAV {

class CAVPreview : public CAVDispatch {
public:
    explicit CAVPreview(CRenderEngine& engine);
    ~CAVPreview() override { OnStateClear(); }

    // --- While it is stopped ---
    void SetAudioWarehouse(CAudioWarehouse* warehouse) override { m_audio->SetWarehouse(warehouse); }
    void SetVideoWarehouse(CVideoWarehouse* warehouse) override { m_video->SetWarehouse(warehouse); }
    void SetAudioDevice(CAudioDevice* device) { m_audio->SetAudioDevice(device); }
    CAudioDevice* GetAudioDevice() const { return m_audio->GetAudioDevice(); }
    void SetClock(CClock* clock) { m_video->SetClock(clock); } // null: frames are shown as soon as they come
    void SetVideoFormat(const CVideoStreamInfo& format);
    bool SetAudioFormat(const CPCMFormat& format) { return m_audio->SetFormat(format); } // false: no device can play it
    // There is one kind of preview, a window, whatever the options ask for.
    void SetPreviewOptions(const CPreviewOptions& options) { m_options = options; }
    const CPreviewOptions& GetPreviewOptions() const { return m_options; }

    // --- Any thread ---
    // Until a picture is shown, and while it plays, sound is heard. False when that took longer.
    bool WaitForRender(DWORD ms);
    bool IsBehind(CTPos playback) const { return m_video->GetShownEnd() <= playback; } // its picture is not shown yet
    CVideoWindowDevice& GetVideoDevice() const { return m_video->GetDevice(); }
    void SetLevelsMeter(CLevelsMeter* meter) { m_audio->SetLevelsMeter(meter); }
    void SetSeekFlag() { m_audio->SetSeekFlag(); } // after the flush the first sound is heard at once, also in Pause

    void StartFlush() override;
    void EndFlush() override;

protected:
    int GetChildObjectCount() const override { return 2; }
    CPlayable* GetChildObject(int index) const override;

private:
    const Kernel::CPtr<CAudioDispatchThread> m_audio;
    const Kernel::CPtr<CVideoDispatchThread> m_video;
    CPreviewOptions m_options;
};

} // namespace OrvanAV
