#pragma once

// Writes a film to a file, on a thread of its own: takes pictures and sound out of two warehouses until both end.
//
//   Configure, set the sources, Pause and Play; NotifyDoneExport comes; Pause and Stop
//
// The file appears when it is complete. After an error, and when the export is given up, the old one is still there.

#include "engine/foundation/StreamInfo.h"
#include "engine/playback/Warehouse.h"
#include "engine/templates/ExportOptions.h"
#include "platform/media/DecodedPicture.h"

#include <map>

namespace OrvanAV {

// Beside S_OK, which an export that was given up answers too.
inline constexpr HRESULT ExportResult_NextPass = 0x00040001;
inline constexpr auto ExportResult_NotBuilt = static_cast<HRESULT>(0x80040002); // an encoder is missing, or refuses
inline constexpr auto ExportResult_Aborted = static_cast<HRESULT>(0x80040005);  // writing failed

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

    virtual bool HasVideo() const;
    virtual bool HasAudio() const;
    virtual bool IsDV() const { return false; }
    virtual bool Configure(CExportOptions* options);       // false: it cannot write that
    virtual std::int32_t GetBitRate() const { return -1; } // a second; -1: unknown
    virtual void NextExportPass() {}
    virtual int GetPassCount() const { return 1; }
    virtual CString GetCodecName(bool) const { return {}; }
    // What the encoder takes. Frames that come as it wants them are written faster; a size of 0: it takes any.
    virtual PictureFormat GetPictureFormat() const { return {}; }
    CString GetReason() const; // why it failed, to be shown; any thread

    // --- While it is stopped ---
    void SetObserver(CExportObserver* observer) { m_observer = observer; }
    void SetVideoSource(CWarehouse* source) { m_videoSource = source; }
    void SetAudioSource(CWarehouse* source) { m_audioSource = source; }
    void SetPreviewWarehouse(CVideoWarehouse* warehouse) { m_previewWarehouse = warehouse; } // gets each written frame
    const CVideoStreamInfo& GetVideoFormat() const { return m_videoFormat; }
    const CAudioStreamInfo& GetAudioFormat() const { return m_audioFormat; }

    void Go() override;

protected:
    virtual void ReadStreamFormats(); // what the options say of pictures and sound
    virtual HRESULT Export() = 0;
    void ReportStreamPosition(int stream, CTPos position); // any thread
    HRESULT Fail(HRESULT result, const CString& reason);   // the result

    Kernel::CPtr<CExportOptions> m_options;
    Kernel::CPtr<CWarehouse> m_videoSource;
    Kernel::CPtr<CWarehouse> m_audioSource;
    Kernel::CPtr<CVideoWarehouse> m_previewWarehouse;
    CVideoStreamInfo m_videoFormat;
    CAudioStreamInfo m_audioFormat;

private:
    CExportObserver* m_observer;
    mutable std::mutex m_lock;        // guards what follows
    std::map<int, CTPos> m_positions; // by stream
    CString m_reason;
};

// What the options say of the pictures and the sound of the file.
void GetDefaultStreamFormats(const CExportOptions& options, CVideoStreamInfo& video, CAudioStreamInfo& audio);

// The exporter for the options' type of file; null when there is none.
Kernel::CPtr<CExporter> CreateExporter(const CExportOptions& options, CExportObserver* observer);

} // namespace OrvanAV
