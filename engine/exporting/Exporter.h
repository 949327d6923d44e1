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

#include <atomic>
#include <limits>
#include <map>
#include <optional>
#include <set>

namespace OrvanAV {

// Beside S_OK, when the file is there, and the errors of files.
inline constexpr HRESULT ExportResult_NextPass = 0x00040001;             // it waits for the film once more
inline constexpr HRESULT ExportResult_NotBuilt = MakeResult(0x80040002); // an encoder is missing, or refuses
inline constexpr HRESULT ExportResult_NotStarted = MakeResult(0x80040003);
inline constexpr HRESULT ExportResult_DeviceLost = MakeResult(0x80040004);
inline constexpr HRESULT ExportResult_Aborted =
    MakeResult(0x80040005); // writing failed, media have gone, or it was given up
inline constexpr HRESULT ExportResult_UserAborted = MakeResult(0x80040006); // at a device
inline constexpr HRESULT ExportResult_NoNextPass = MakeResult(0x80040007);

class CExportObserver {
public:
    virtual void NotifyDoneExport(HRESULT result) = 0; // on the exporter's thread
    virtual void NotifyExportProgress(CTPos) {}        // how far all streams are written; any thread

protected:
    ~CExportObserver() = default;
};

using NeededFiles = std::map<CString, CTPos>; // media, and up to when
using FileVersions = std::map<CString, FileVersion>;
FileVersions GetFileVersions(const NeededFiles& files); // as they are known; without those that are being written

// A part of a file's stream that goes into another file as it lies there; see ExportUtils.h.
struct CopiedStream {
    CString path;
    int number;              // of the stream
    std::int64_t first, end; // frames, or samples of sound
};

class CExporter : public CPlayableThread {
public:
    enum Stream { VideoStream, AudioStream };

    explicit CExporter(CExportObserver* observer = nullptr) : CPlayableThread(nullptr), m_observer(observer) {}

    virtual bool HasVideo() const { return IsExported(VideoStream); }
    virtual bool HasAudio() const { return IsExported(AudioStream); }
    virtual bool IsDV() const { return false; }
    virtual bool IsTwoPassVideo() const { return false; }
    int GetPassCount() const { return IsTwoPassVideo() ? 2 : 1; }
    // After ExportResult_NextPass, together with a seek to the start; in either order.
    virtual void NextExportPass() {}

    CString GetReason() const;                                // why it refused or failed, to be shown; any thread
    void ReportStreamPosition(Stream stream, CTPos position); // any thread
    // Of what is left to do with the file once the film is written. Below 0: it is not. Any thread.
    double GetFinishedPart() const { return m_finishedPart; }

    // What is copied does not come from the engine's makers, which rest and end when they are told: it asks here. Times
    // count from the start of the export. Any thread.
    void SuspendCopying() { m_copies.ResetEvent(); }
    void ResumeCopying() { m_copies.SetEvent(); }
    HANDLE GetCopyingEvent() const { return m_copies; } // set while it goes on
    void SetCopyingEnd(CTPos end) { m_copyingEnd = end.GetSamples(); }
    bool IsCopyingEnd(CTPos position) const { return position.GetSamples() >= m_copyingEnd; }

    // --- While it is stopped ---
    virtual bool Configure(CExportOptions* options); // false: it cannot write that
    virtual bool Open() { return true; }             // tries whether it can, without touching the file
    virtual void Close() {}
    // These three are known once it has been opened.
    virtual std::int32_t GetBitRate() const { return -1; }    // a second; -1: unknown
    virtual CString GetCodecName(Stream) const { return {}; } // empty: uncompressed
    virtual CString GetFolder() const { return {}; } // that an export has filled; empty: it makes a single file
    // The format in which the encoder takes frames without converting them. Size 0: it takes any.
    virtual PictureFormat GetPictureFormat() const { return {}; }

    void SetObserver(CExportObserver* observer) { m_observer = observer; }
    void SetVideoSource(CWarehouse* source) { m_videoSource = source; }
    void SetAudioSource(CWarehouse* source) { m_audioSource = source; }
    void SetPreviewWarehouse(CVideoWarehouse* warehouse) { m_previewWarehouse = warehouse; } // gets each written frame
    void SetCopied(Stream stream, const std::optional<CopiedStream>& copied) { m_copied[stream] = copied; }
    bool Copies(Stream stream) const { return m_copied[stream].has_value(); } // and nobody needs to make it
    // The engine shows nothing for a file that has gone, and mixes the old with the new of one that is replaced. With
    // one of these the export fails instead.
    void SetNeededFiles(NeededFiles files, FileVersions versions);
    // The same for a file of which the engine could not get a part; see RenderServices. Any thread.
    void OnUnreadableFile(const CString& path, HRESULT result);
    void SetMissingFiles(std::set<CString> files) { m_missingFiles = std::move(files); } // but not for these
    // Pictures, counted from 0, with which chapters begin. Discs need to know them; a copied stream stays as it is.
    void SetChapters(std::vector<std::int64_t> pictures) { m_chapters = std::move(pictures); }
    const CVideoStreamInfo& GetVideoFormat() const { return m_videoFormat; }
    const CAudioStreamInfo& GetAudioFormat() const { return m_audioFormat; }

    void Go() override;

protected:
    virtual void ReadStreamFormats(); // what the options say of pictures and sound
    virtual HRESULT Export() = 0;

    template<class T>
    T GetOption(const GUID& id, T standard) const {
        return m_options ? m_options->GetOr(id, standard) : standard;
    }
    void BeginPass();
    void Notify(HRESULT result) const;
    HRESULT CheckNeededFiles();                          // those that have been needed since the last time, or will be
    HRESULT Fail(HRESULT result, const CString& reason); // the result. The first reason stays

    std::atomic<double> m_finishedPart = -1;
    Kernel::CPtr<CExportOptions> m_options;
    Kernel::CPtr<CWarehouse> m_videoSource;
    Kernel::CPtr<CWarehouse> m_audioSource;
    Kernel::CPtr<CVideoWarehouse> m_previewWarehouse;
    std::optional<CopiedStream> m_copied[2];
    std::vector<std::int64_t> m_chapters;
    CVideoStreamInfo m_videoFormat;
    CAudioStreamInfo m_audioFormat;

private:
    bool IsExported(Stream stream) const;

    CExportObserver* m_observer;
    CEvent m_copies{true, true};
    std::atomic<std::int64_t> m_copyingEnd = std::numeric_limits<std::int64_t>::max();
    NeededFiles m_neededFiles;
    FileVersions m_fileVersions;
    std::set<CString> m_missingFiles;
    CTPos m_checkedUpTo;
    DWORD m_silentSince = 0; // a needed file, while nothing goes on; 0: none is

    mutable std::mutex m_lock; // guards what follows
    std::map<Stream, CTPos> m_positions;
    CTPos m_slowest;
    CString m_unreadable;  // a file; empty: none
    CString m_outOfMemory; // the reason to end with it; empty: none
    CString m_reason;
};

// What the options say of the pictures and the sound of the file.
void GetDefaultStreamFormats(const CExportOptions& options, CVideoStreamInfo& video, CAudioStreamInfo& audio);

// The exporter for the options' type of file; null when there is none.
Kernel::CPtr<CExporter> CreateExporter(const CExportOptions& options, CExportObserver* observer);

} // namespace OrvanAV
