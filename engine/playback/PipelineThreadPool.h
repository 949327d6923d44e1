#pragma once

// Makes several frames at once, and gives them back in the order in which they were asked for. All calls are of one
// thread.

#include "engine/foundation/TimeRange.h"
#include "engine/video/VideoPipeline.h"
#include "platform/common/WorkerThread.h"
#include "platform/media/DecodedPicture.h"

#include <array>
#include <deque>

namespace OrvanAV {

class PipelineThreadPool {
public:
    struct Job {
        Kernel::CPtr<CVideoPipeline> pipeline;
        CTRange playback;
        Kernel::CPtr<CVideoFrame> frame; // once it is done; null when it could not be made
    };

    // An encoder's format: each frame is made ready for it.
    explicit PipelineThreadPool(int threadCount, const PictureFormat& encoder = {});
    ~PipelineThreadPool(); // waits for what is being made
    PipelineThreadPool(const PipelineThreadPool&) = delete;
    PipelineThreadPool& operator=(const PipelineThreadPool&) = delete;

    int GetThreadCount() const { return m_threadCount; }
    bool IsEmpty() const { return m_jobs.empty(); }
    bool HasRoom() const { return static_cast<int>(m_jobs.size()) < 2 * m_threadCount; } // more would only take memory

    // Built; its data is requested at once. Alone: somebody waits for this one picture.
    void Add(Kernel::CPtr<CVideoPipeline> pipeline, const CTRange& playback, bool isAlone);
    bool TakeFirst(Job& job);                      // the oldest one; false while it is not done
    HANDLE GetDoneEvent() const { return m_done; } // one has been done since the event was waited for
    void Cancel();                                 // all of them; returns at once
    CTDur GetJobTime() const;                      // how long the last ones took, from Add on

private:
    class Worker;
    struct Task : Job, Kernel::CRefCount {
        CEvent wake; // there is more to do, or it is cancelled
        std::atomic<bool> isCancelled = false;
        std::atomic<bool> isDone = false;
        std::int64_t begin = QueryPerformanceCounter();
    };

    Kernel::CPtr<Task> TakeWaiting();
    void Run(Task& task, HANDLE exit);

    const int m_threadCount;
    const PictureFormat m_encoder;
    std::deque<Kernel::CPtr<Task>> m_jobs; // in order
    CEvent m_done;
    CEvent m_hasWaiting{false, true};
    std::vector<std::unique_ptr<Worker>> m_threads;

    mutable std::mutex m_lock;                // guards what follows
    std::deque<Kernel::CPtr<Task>> m_waiting; // for a thread
    std::array<std::int64_t, 5> m_times{};    // of the last jobs, in ticks
    std::size_t m_nextTime = 0;
};

} // namespace OrvanAV
