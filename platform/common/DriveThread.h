#pragma once

// A thread that does for another one what a drive may hold up. One user at a time.

#include <functional>
#include <memory>

class DriveThread {
public:
    DriveThread() = default;
    ~DriveThread();
    DriveThread(const DriveThread&) = delete;
    DriveThread& operator=(const DriveThread&) = delete;

    // Waits for the work, and throws what that throws. Ten times a second `goesOn` is asked, with the milliseconds so
    // far. False when that has given up: the work may still go on, so it uses only what it holds itself, and is deleted
    // on its thread. When `goesOn` throws, no other work may follow.
    bool Do(std::function<void()> work, const std::function<bool(int waited)>& goesOn);

private:
    struct Shared;
    std::shared_ptr<Shared> m_shared; // with the thread; null while there is none
};
