#pragma once

// Notes where the scenes of a file begin while it is being recorded, so that nobody waits for that afterwards. The
// pictures are looked at on a thread of its own. No recording waits for it: when it falls far behind it gives up, and
// the file is looked through when somebody asks for its scenes.

#include "engine/servers/ShotDetect.h"
#include "engine/servers/ShotFile.h"

#include <condition_variable>
#include <deque>
#include <memory>
#include <mutex>
#include <thread>

namespace OrvanAV {

class CCaptureShotDetector {
public:
    using TapeFrame = std::shared_ptr<const std::vector<BYTE>>;

    CCaptureShotDetector() : m_thread([this] { Run(); }) {}
    ~CCaptureShotDetector() { Finish(); }

    // --- The next picture of the file, from one thread ---
    void Add(std::shared_ptr<const DecodedPicture> picture) { Queue({picture, nullptr, picture->GetMemory()}); }
    void Add(const TapeFrame& frame) { Queue({nullptr, frame, frame->size()}); } // of DV

    void Save(const CString& path, int stream); // the file is complete; its scenes are known from now on

private:
    struct Frame {
        std::shared_ptr<const DecodedPicture> picture; // or
        TapeFrame onTape;
        std::size_t memory = 0;
    };
    void Queue(Frame frame);
    void Run();
    std::optional<double> Score(const Frame& frame);
    void Finish();

    // Of its own thread.
    CShotDetect m_colours;
    RecordingClock m_clock;
    std::vector<ShotChange> m_changes;

    std::mutex m_lock; // guards what follows
    std::condition_variable m_hasFrame;
    std::deque<Frame> m_waiting;
    std::size_t m_waitingMemory = 0;
    bool m_isComplete = false; // no more pictures come
    bool m_hasGivenUp = false;

    std::thread m_thread;
};

} // namespace OrvanAV
