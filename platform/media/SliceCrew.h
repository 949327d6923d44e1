#pragma once

// Inside this folder: threads that help an encoder with the slices of a picture.
//
// An MPEG encoder hands out work several times in a millisecond. The library's own threads go to sleep after each
// round, and each round waits for all of them; on a busy machine that is slower than one thread. Here slices go to
// whoever is awake, the caller too, and a helper stays awake for a moment.

#include <atomic>
#include <functional>
#include <thread>
#include <vector>

class SliceCrew {
public:
    explicit SliceCrew(int helpers);
    ~SliceCrew();

    void Run(int count, const std::function<void(int slice)>& work); // of one thread; returns when all are done

private:
    void Help();
    void TakeSlices();

    const std::function<void(int)>* m_work = nullptr; // while slices are left or under way
    std::atomic<int> m_left = 0;                      // that nobody has taken; below 0: the crew ends
    std::atomic<int> m_unfinished = 0;
    std::vector<std::jthread> m_helpers;
};
