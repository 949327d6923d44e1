#pragma once

// Plays the tracks of an audio CD, and rips them into files. All of it is called on one thread with a message loop, and
// never waits for the drive, which a thread of its own does.

#include "engine/exporting/Exporter.h"
#include "engine/playback/AudioDispatchThread.h"
#include "platform/base/Messages.h"
#include "platform/devices/AudioDisc.h"
#include "platform/discs/DriveWatch.h"

#include <condition_variable>
#include <deque>
#include <functional>
#include <thread>

namespace OrvanAV {

// Called on the thread of the control.
class CCDControlEvents {
public:
    virtual void OnDrivesChanged() = 0;                    // see GetCDDrives
    virtual void OnMediaChanged() = 0;                     // see GetTracks
    virtual void OnStopped() = 0;                          // the track has been heard to its end
    virtual void OnTrackCaptured(const CString& path) = 0; // empty: see GetReason

protected:
    ~CCDControlEvents() = default;
};

class CCDControl : private WindowProcedure, private CAVDispatchObserver, private CExportObserver {
public:
    explicit CCDControl(CCDControlEvents& listener); // it looks for drives
    ~CCDControl();

    bool HasDrives() const { return m_hasDrives; } // false: the drives are still being looked for
    const std::vector<AudioDrive>& GetCDDrives() const { return m_drives; }
    void OpenDevice(const CString& path); // its disc, and each that is put in later
    bool IsLoading() const { return m_isLoading; }
    const std::vector<AudioDisc::Track>& GetTracks() const { return m_tracks; } // empty: there is no disc
    const CString& GetTitle() const { return m_title; }

    // --- By their indices; only tracks with sound. Each ends what was going on before ---
    void PlayTrack(std::size_t track, CTPos from = 0); // from a place in it
    void Pause();
    void Resume();
    bool CaptureTrack(std::size_t track, CExportOptions::FileType type, const CString& path); // false: see GetReason
    void Stop(); // what is not complete leaves no file

    enum State { Stopped, Playing, Paused, Capturing };
    State GetState() const { return m_state; }
    CTPos GetPosition() const; // in the track: what is heard, or written
    CString GetReason() const { return m_reason; }
    bool IsDamaged() const { return m_isDamaged; } // the reason is a place of the track; others may be whole

private:
    // What one track needs on its way. The thread of the drive holds it too, so that nobody waits for that.
    struct Stream {
        Kernel::CPtr<CAudioWarehouse> warehouse{new CAudioWarehouse};
        int firstSector, endSector;
        bool isCareful;
        std::atomic<bool> isWanted = true;

        // Of that thread.
        int nextSector;
        bool isRead = false;               // the piece waits for room
        Kernel::CPtr<CAudioFrame> piece{}; // null: the end
    };

    void Post(std::function<void()> job); // to the thread of the drive
    void RunJobs(const std::stop_token& stop);
    void Load(const CString& path);
    void Read(const std::shared_ptr<Stream>& stream);
    bool ReadPiece(Stream& stream);
    static bool Store(Stream& stream);
    void StartStream(std::size_t track, int skippedSectors, bool isCareful);

    void NotifyEndOfStream() override;
    void TidyAudioLevelsCache(CTPos) override {}
    void NotifyDoneExport(HRESULT result) override;
    void NotifyExportProgress(CTPos position) override;
    LRESULT WindowMessage(HWND window, UINT message, WPARAM wParam, LPARAM lParam) override;
    void OnCaptured(HRESULT result);
    void OnReadError(int sector);

    CCDControlEvents& m_listener;
    const HWND m_window; // that the other threads post to
    const CDriveWatch m_watch;
    std::vector<AudioDrive> m_drives;
    bool m_hasDrives = false;
    CString m_path; // of the drive
    bool m_isLoading = false;
    std::vector<AudioDisc::Track> m_tracks;
    CString m_title;

    State m_state = Stopped;
    std::shared_ptr<Stream> m_stream;
    Kernel::CPtr<CAudioDispatchThread> m_player;
    Kernel::CPtr<CExporter> m_exporter;
    CString m_capturedFile;
    CTPos m_start; // in the track, where it began to play
    CString m_reason;
    bool m_isDamaged = false;
    std::atomic<std::int64_t> m_written = 0; // ticks

    std::unique_ptr<AudioDisc> m_disc; // of the drive's thread alone

    std::mutex m_lock; // guards what follows
    std::condition_variable_any m_hasJob;
    std::deque<std::function<void()>> m_jobs;
    std::vector<AudioDrive> m_foundDrives;
    std::vector<AudioDisc::Track> m_foundTracks;
    CString m_foundTitle;

    std::jthread m_thread; // of the drive; the first to go
};

} // namespace OrvanAV
