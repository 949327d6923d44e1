#pragma once

// Takes what a camcorder plays into files, while it is seen and heard. Owner's thread.

#include "engine/capture/SoundMeter.h"
#include "engine/capture/TapeCutter.h"
#include "platform/media/LiveSound.h"
#include "platform/media/StreamPreview.h"

#include <atomic>
#include <condition_variable>
#include <deque>
#include <mutex>
#include <optional>
#include <thread>

namespace OrvanAV {

class CTapeRecorder {
public:
    CTapeRecorder(TapeKind kind, Camcorder& deck);                  // pictures come as soon as it plays
    ~CTapeRecorder();                                               // finishes a recording, and lets go of the port
    void TakePort();                                                // after somebody else had it
    void Show(std::span<const BYTE> data) { m_preview.Feed(data); } // that does not come from the tape; any thread

    // The newest. Null: none has come since the last call.
    std::shared_ptr<const DecodedPicture> GetPicture(double& pixelAspect) { return m_preview.TakePicture(pixelAspect); }
    const CLevelsSampler& GetLevels() const { return m_levels; }

    void SetSplitByShot(bool isSplit) { m_isSplitByShot = isSplit; }
    // The path for each file is asked for on another thread. See CTapeCutter.
    void Start(CTapeCutter::NewPath newPath, std::int64_t largestFile = 0);
    void End();  // what has come until now is being saved; never waits
    void Stop(); // it is in the file
    // To be told twice a second what the deck does: ends a recording when the tape has ended, or the camcorder is gone.
    // Holes in a recording are waited through.
    void Watch(TapeState state);

    bool IsReceiving() const;         // something has come just now
    bool IsRecording() const;         // false also when it has ended by itself
    bool IsSaving() const;            // after that
    CString GetReason() const;        // of that; empty: the tape is over
    int GetLostPictures() const;      // on the tape or on the way, since the start
    CString GetPath() const;          // of the file that is being written; empty: none
    std::vector<CString> TakeFiles(); // that have been finished since the last call

private:
    using Data = std::shared_ptr<const std::vector<BYTE>>;

    void OnData(std::span<const BYTE> data, int lostPictures);
    void PassOn();
    void WriteFiles(const CTapeCutter::NewPath& newPath, std::int64_t largestFile);
    Data TakeNext(bool& isLate); // null: stopped, and all is written
    void EndByItself(const CString& reason);

    const TapeKind m_kind;
    Camcorder& m_deck;
    SoundMeter m_levels;
    LiveSound m_loudspeaker;
    StreamPreview m_preview; // the last to begin, and the first to go: it calls the others
    std::atomic<bool> m_isSplitByShot = true;
    std::atomic<bool> m_isWriting = false; // there may still be something to write
    std::optional<DWORD> m_lastRun;        // when the tape was seen to run in this recording

    mutable std::mutex m_lock; // guards what follows
    std::condition_variable m_hasData;
    std::vector<BYTE> m_collected; // a frame, or packets
    std::deque<Data> m_waiting;
    std::size_t m_waitingMemory = 0;
    DWORD m_arrival = 0; // when the last data came
    int m_lostPictures = 0;
    bool m_isRecording = false;
    CString m_path;
    std::vector<CString> m_files;
    CString m_reason;

    std::thread m_writer;
};

} // namespace OrvanAV
