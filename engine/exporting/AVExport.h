#pragma once

// Takes the engine's pictures and sound to an exporter instead of the screen.

#include "engine/exporting/ExportConfig.h"
#include "engine/playback/AVDispatch.h"

namespace OrvanAV {

class CAVExport : public CAVDispatch, public CExportObserver {
public:
    using CAVDispatch::CAVDispatch;
    ~CAVExport() override { OnStateClear(); }

    // Makes the exporter that `config` names, or else one that fits the options. False: there is none, or it refuses
    // them.
    bool ConfigureExport(CExportConfig* config, CExportOptions* options);
    bool HasPictures() const { return m_exporter && m_exporter->HasVideo(); } // to be seen
    bool MakesVideo() const { return HasPictures() && !m_exporter->Copies(CExporter::VideoStream); }
    bool MakesAudio() const {
        return m_exporter && m_exporter->HasAudio() && !m_exporter->Copies(CExporter::AudioStream);
    }
    bool IsDV() const { return m_exporter && m_exporter->IsDV(); }
    PictureFormat GetPictureFormat() const { return m_exporter ? m_exporter->GetPictureFormat() : PictureFormat(); }
    CString GetReason() const { return m_exporter ? m_exporter->GetReason() : CString(); } // why it failed
    void OnUnreadableFile(const CString& path, HRESULT result);                            // any thread
    void NextExportPass();
    CTPos GetProgress() const; // how far the film is written; any thread
    void SetPreviewWarehouse(CVideoWarehouse* warehouse) { m_previewWarehouse = warehouse; } // before ConfigureExport

    void NotifyDoneExport(HRESULT result) override;
    void NotifyExportProgress(CTPos position) override;

    void SetAudioWarehouse(CAudioWarehouse* warehouse) override { m_audioWarehouse = warehouse; }
    void SetVideoWarehouse(CVideoWarehouse* warehouse) override { m_videoWarehouse = warehouse; }
    CVideoStreamInfo GetVideoFormat() const; // in which the film is written
    CAudioStreamInfo GetAudioFormat() const;

    void StartFlush() override;
    void EndFlush() override;

protected:
    int GetChildObjectCount() const override { return m_exporter ? 1 : 0; }
    CPlayable* GetChildObject(int) const override { return m_exporter; }

private:
    Kernel::CPtr<CExporter> m_exporter;
    Kernel::CPtr<CAudioWarehouse> m_audioWarehouse;
    Kernel::CPtr<CVideoWarehouse> m_videoWarehouse;
    Kernel::CPtr<CVideoWarehouse> m_previewWarehouse;

    mutable std::mutex m_progressLock;
    CTPos m_progress;
};

} // namespace OrvanAV
