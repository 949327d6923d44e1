#pragma once

#include "engine/playback/Clock.h"
#include "engine/playback/VideoDevice.h"
#include "engine/playback/Warehouse.h"

namespace OrvanAV {

// Shows each frame when its time has come. Also in Pause: the first one after a seek is due at once.
class CVideoDispatchThread : public CPlayableThread, private CVideoRenderCallback {
public:
    explicit CVideoDispatchThread(CRenderEngine& engine);
    ~CVideoDispatchThread() override;

    // --- While it is stopped ---
    void SetWarehouse(CVideoWarehouse* warehouse) { m_warehouse = warehouse; }
    void SetClock(CClock* clock) { m_clock = clock; } // null: frames are shown as soon as they come
    CClock* GetClock() const { return m_clock; }

    // --- Any thread ---
    CVideoWindowDevice& GetDevice() const { return *m_device; }
    HANDLE GetRenderedEvent() const { return m_rendered; }  // signalled once a frame is shown since the last flush
    CTPos GetShownEnd() const { return m_shownEnd.load(); } // when the next frame is due; 0: none is shown since then
    void StartFlush() override;
    void EndFlush() override;

    void Go() override;

private:
    void OnFrameRendered(CVideoFrame* frame) override { m_warehouse->ReturnFrame(frame); }
    void OnFramePainted(const CRect& painted) override;
    void OnViewChanged(const CRect& client, const O2DLtGeneral& view, bool repaint) override;
    void DispatchNext();
    bool WaitUntil(CTPos due);

    CRenderEngine& m_engine;
    const Kernel::CPtr<CVideoWindowDevice> m_device{new CVideoWindowDevice};
    Kernel::CPtr<CVideoWarehouse> m_warehouse;
    Kernel::CPtr<CClock> m_clock;
    CEvent m_due{false, true};
    CEvent m_rendered{false, true};
    CEvent m_flushBegan;
    std::atomic<std::int64_t> m_shownEnd = 0;
    std::mutex m_dispatchLock; // held while a frame goes from the warehouse to the device
};

} // namespace OrvanAV
