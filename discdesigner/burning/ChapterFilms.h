#pragma once

#include "platform/drawing/LtBitmap.h"

#include <chrono>
#include <condition_variable>
#include <functional>
#include <list>
#include <map>
#include <mutex>
#include <thread>

// Chapters that play on a menu. To begin somewhere in a film takes as long as many pictures that follow each other: so
// each chapter has a reader of the film for itself, and threads are always half a second ahead of what is seen.
//
// Any thread may ask.
class ChapterFilms {
public:
    using Picture = Kernel::CPtr<OrvanGDI::CLtBitmap>;
    using Make = std::function<Picture(std::int64_t frame, const CSize& size, std::uint32_t reader)>;

    // Its threads are as quick as the caller's.
    explicit ChapterFilms(Make make);
    ~ChapterFilms();

    // What a chapter shows so many frames after its first one. When that is late: the last one that is there, or null,
    // unless the caller waits for it. One thread at a time waits for a chapter.
    Picture GetFrame(std::int64_t first, int played, const CSize& size, bool wait);

private:
    struct Chapter {
        const std::int64_t first;
        const CSize size;
        const std::uint32_t reader;
        int wanted = 0;
        bool isRead = false; // right now, by a thread
        bool isAwaited = false;
        std::chrono::steady_clock::time_point lastUse = {};
        std::map<int, Picture> pictures = {};

        int GetNext() const; // the first picture that is missing from now on
    };

    Chapter& GetChapter(std::int64_t first, const CSize& size);
    Chapter* FindMostUrgent(); // null: all are far enough
    void Work(const std::stop_token& stop);

    const Make m_make;
    std::mutex m_lock; // guards what follows
    std::condition_variable_any m_changed;
    std::list<Chapter> m_chapters;
    std::vector<std::jthread> m_threads;
};
