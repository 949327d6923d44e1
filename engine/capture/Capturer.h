#pragma once

// Records a camera, a microphone, or both together into one file after another. Owner's thread, but for what the
// observer is told.

#include "engine/capture/RecordingCutter.h"
#include "engine/capture/SoundMeter.h"
#include "engine/exporting/Exporter.h"
#include "platform/devices/CaptureSource.h"
#include "platform/media/LiveSound.h"

#include <optional>

namespace OrvanAV {

class CaptureObserver {
public:
    // Any thread.
    virtual void NotifyDoneExport(HRESULT result) = 0; // a file is finished; an error: see CCapturer::GetReason
    virtual void NotifyDeviceLost() = 0;               // likewise

protected:
    ~CaptureObserver() = default;
};

enum class RecordingQuality { Small, Usual, Best }; // of pictures

class CCapturer : public CaptureListener, private CExportObserver {
public:
    explicit CCapturer(CaptureObserver& observer) : m_observer(observer), m_source(*this) {}
    ~CCapturer();

    bool Open(const CaptureSettings& settings); // its pictures and levels can be seen now. False: see GetReason
    void Close();                               // after the last file
    bool IsRunning() const { return m_source.IsOpen() && m_cutter->IsRunning(); } // takes up to two seconds
    const CaptureSettings& GetSettings() const { return m_settings; }
    CString GetSilentDevice() const; // that has stopped to deliver without a word; empty: none

    // --- Files. Each ends in NotifyDoneExport and CloseFile ---
    void SetSplitByShot(bool isSplit) { m_cutter->SetSplitByShot(isSplit); } // a new one for each; while it is open
    // It waits for Begin. False: see GetReason.
    bool OpenFile(CExportOptions::FileType type, const CString& path, RecordingQuality quality);
    void Begin();
    void End();
    bool HasNextFile() const { return m_cutter && m_cutter->HasNextFile(); } // the last one has ended; open another
    void DropNextFiles();                                                    // after End
    void CloseFile();

    int GetDroppedFrames() const; // since Begin
    CString GetReason() const;    // why the last thing has failed, to be shown; any thread

    // --- What there is to see and to hear now ---
    std::shared_ptr<const DecodedPicture> GetPicture(CMediaType* type = nullptr) const; // null: none yet
    const CLevelsSampler& GetLevels() const { return m_levels; }
    void SetAudible(bool isAudible) {
        m_isAudible = isAudible;
    } // at first it is not: loudspeakers howl into microphones

    // --- The threads of the devices ---
    void OnPicture(const CMediaSample& sample, const CMediaType& type) override;
    void OnSound(const CMediaSample& sample, const CMediaType& type) override;
    void OnDeviceFailed(const CString& reason, const CString& details) override;

private:
    void NotifyDoneExport(HRESULT result) override;
    bool Fail(const CString& reason); // false
    Kernel::CPtr<CExportOptions> MakeOptions(CExportOptions::FileType type, const CMediaType& pictures,
                                             RecordingQuality quality) const;

    CaptureObserver& m_observer;
    CaptureSettings m_settings;
    SoundMeter m_levels;
    LiveSound m_loudspeaker;
    std::atomic<bool> m_isAudible = false;
    std::optional<RecordingCutter> m_cutter; // before the source, which calls it to the end
    CaptureSource m_source;
    Kernel::CPtr<CExporter> m_exporter;
    CString m_path; // that it writes
    std::shared_ptr<CCaptureShotDetector> m_shots;
    int m_pictureStream = 0; // its number in the file
    int m_lostBefore = 0;    // pictures, before the recording

    mutable std::mutex m_lock; // guards what follows
    CString m_reason;
    std::shared_ptr<const DecodedPicture> m_picture;
    CMediaType m_pictureType;
};

} // namespace OrvanAV
