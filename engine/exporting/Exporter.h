#pragma once

// Writes a film to a file, on a thread of its own: takes pictures and sound out of two warehouses until both end.
//
//   Configure, set the sources, Pause and Play; NotifyDoneExport comes; Pause and Stop

#include "engine/foundation/StreamInfo.h"
#include "engine/playback/Warehouse.h"

#include <map>

namespace OrvanAV {

class CExportOptions;

class CExportObserver {
public:
    virtual void NotifyDoneExport(HRESULT result) = 0; // on the exporter's thread
    virtual void NotifyExportProgress(CTPos) {}        // how far all streams are written; any thread

protected:
    ~CExportObserver() = default;
};

class CExporter : public CPlayableThread {
public:
    explicit CExporter(CExportObserver* observer = nullptr) : CPlayableThread(nullptr), m_observer(observer) {}

    virtual bool HasVideo() const = 0;
    virtual bool HasAudio() const = 0;
    virtual bool IsDV() const { return false; }
    virtual bool Configure(CExportOptions*) { return true; }
    virtual void NextExportPass() {}

    // --- While it is stopped ---
    void SetObserver(CExportObserver* observer) { m_observer = observer; }
    void SetVideoSource(CWarehouse* source) { m_videoSource = source; }
    void SetAudioSource(CWarehouse* source) { m_audioSource = source; }
    void SetPreviewWarehouse(CVideoWarehouse* warehouse) { m_previewWarehouse = warehouse; } // gets each written frame
    const CVideoStreamInfo& GetVideoFormat() const { return m_videoFormat; }
    const CAudioStreamInfo& GetAudioFormat() const { return m_audioFormat; }

    void Go() override;

protected:
    virtual HRESULT Export() = 0;
    void ReportStreamPosition(int stream, CTPos position); // any thread

    Kernel::CPtr<CWarehouse> m_videoSource;
    Kernel::CPtr<CWarehouse> m_audioSource;
    Kernel::CPtr<CVideoWarehouse> m_previewWarehouse;
    CVideoStreamInfo m_videoFormat;
    CAudioStreamInfo m_audioFormat;

private:
    CExportObserver* m_observer;
    std::mutex m_positionLock;
    std::map<int, CTPos> m_positions; // by stream
};

} // namespace OrvanAV
