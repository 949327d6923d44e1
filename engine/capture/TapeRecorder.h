#pragma once

// Takes what a camcorder plays into files, while it can be seen. A new file begins when the recording on the tape is of
// another kind, and if wanted with each scene: where the camera was stopped, its clock jumps. Owner's thread.

#include "engine/capture/TapeFile.h"
#include "engine/servers/ShotDetect.h"
#include "platform/media/StreamPreview.h"

#include <condition_variable>
#include <deque>
#include <mutex>
#include <thread>

namespace OrvanAV {

class CTapeRecorder {
public:
    // A path for the next file; empty: there is no place. Called on another thread.
    using NewPath = std::function<CString(const CString& extension)>;

    CTapeRecorder(TapeKind kind, std::unique_ptr<Camcorder> deck); // its pictures come as soon as it plays
    ~CTapeRecorder();                                              // finishes a recording

    Camcorder& GetDeck() { return *m_deck; }
    // The newest. Null: none has come since the last call.
    std::shared_ptr<const DecodedPicture> GetPicture(double& pixelAspect);

    void SetSplitByShot(bool isSplit) { m_isSplitByShot = isSplit; }
    void Start(NewPath newPath);
    void Stop();                      // what has come until now is in the file
    bool IsRecording() const;         // false also after a failure
    std::vector<CString> TakeFiles(); // that have been finished since the last call
    CString GetReason() const;        // of the last failure

private:
    using Data = std::shared_ptr<const std::vector<BYTE>>;

    void OnData(std::span<const BYTE> data);
    void PassOn();
    void WriteFiles(const NewPath& newPath);
    Data TakeNext(); // null: stopped, and all is written
    bool BeginsScene(const std::vector<BYTE>& frame);
    void Fail(const CString& reason);

    const TapeKind m_kind;
    std::optional<StreamPreview> m_preview; // of HDV; the deck calls it to the end
    const std::unique_ptr<Camcorder> m_deck;
    std::atomic<bool> m_isSplitByShot = true;

    // Of the writing thread: what the last frame said.
    RecordingClock m_clock;
    std::size_t m_frameSize = 0;
    double m_pixelAspect = 0;

    mutable std::mutex m_lock; // guards what follows
    std::condition_variable m_hasData;
    std::vector<BYTE> m_collected; // a frame, or packets
    std::deque<Data> m_waiting;
    Data m_newest;
    bool m_isRecording = false;
    std::vector<CString> m_files;
    CString m_reason;

    std::thread m_writer;
};

} // namespace OrvanAV
