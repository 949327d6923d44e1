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
    CCaptureShotDetector() : m_thread([this] { Run(); }) {}
    ~CCaptureShotDetector() { Finish(); }

    void Add(std::shared_ptr<const DecodedPicture> picture); // the next one of the file, from one thread
    void Save(const CString& path, int stream);              // the file is complete; its scenes are known from now on

private:
    void Run();
    void Finish();

    std::vector<ShotChange> m_changes; // of its own thread

    std::mutex m_lock; // guards what follows
    std::condition_variable m_hasFrame;
    std::deque<std::shared_ptr<const DecodedPicture>> m_waiting;
    std::size_t m_waitingMemory = 0;
    bool m_isComplete = false; // no more pictures come
    bool m_hasGivenUp = false;

    std::thread m_thread;
};

} // namespace OrvanAV
