#pragma once

// Records a camera, a microphone, or both together into one file after another. Owner's thread, but for what the
// observer is told.

#include "engine/capture/RecordingCutter.h"
#include "engine/exporting/Exporter.h"
#include "engine/foundation/LevelsSampler.h"
#include "platform/devices/CaptureSource.h"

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

class CCapturer : public CaptureListener, public CLevelsSampler, private CExportObserver {
public:
    explicit CCapturer(CaptureObserver& observer) : m_observer(observer), m_source(*this) {}
    ~CCapturer();

    bool Open(const CaptureSettings& settings); // its pictures and levels can be seen now. False: see GetReason
    void Close();                               // after the last file
    bool IsRunning() const { return m_source.IsOpen() && m_cutter->IsRunning(); } // takes up to two seconds
    const CaptureSettings& GetSettings() const { return m_settings; }

    // --- Files. Each ends in NotifyDoneExport and CloseFile ---
    bool OpenFile(CExportOptions::FileType type, const CString& path); // it waits for Begin. False: see GetReason
    void Begin();
    void End();
    bool HasNextFile() const { return m_cutter && m_cutter->HasNextFile(); } // the last one was full; open another
    void CloseFile();

    int GetDroppedFrames() const; // since Begin
    CString GetReason() const;    // why the last thing has failed, to be shown; any thread

    std::optional<double> GetPictureControl(PictureControl control) const { return m_source.GetControl(control); }
    void SetPictureControl(PictureControl control, double value) { m_source.SetControl(control, value); }

    // --- What there is to see and to hear now ---
    std::shared_ptr<const DecodedPicture> GetPicture(CMediaType* type = nullptr) const; // null: none yet
    int GetChannelCount(std::uint32_t) const override { return 2; }
    double GetLevel(std::uint32_t, int channel) const override;

    // --- The threads of the devices ---
    void OnPicture(const CMediaSample& sample, const CMediaType& type) override;
    void OnSound(const CMediaSample& sample, const CMediaType& type) override;
    void OnDeviceFailed(const CString& reason) override;

private:
    void NotifyDoneExport(HRESULT result) override;
    bool Fail(const CString& reason); // false
    Kernel::CPtr<CExportOptions> MakeOptions(CExportOptions::FileType type, const CMediaType& pictures) const;

    CaptureObserver& m_observer;
    CaptureSettings m_settings;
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
    struct Level {
        int peak = 0;
        DWORD time = 0;
    };
    std::array<Level, 2> m_levels;
};

} // namespace OrvanAV
