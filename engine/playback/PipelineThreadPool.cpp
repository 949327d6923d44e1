#include "engine/playback/PipelineThreadPool.h"

#include "engine/playback/EncoderFrame.h"

#include <numeric>
#include <omp.h>
#include <utility>

namespace OrvanAV {

class PipelineThreadPool::Worker : public OCWorkerThread {
public:
    explicit Worker(PipelineThreadPool& pool) : m_pool(pool) { Start(); }
    ~Worker() override {
        Abort();
        WaitUntilFinished();
    }
    void Go() override {
        omp_set_num_threads(std::max(GetProcessorCount() / m_pool.GetThreadCount(), 1)); // the others draw too
        const HANDLE events[] = {GetExitEvent(), m_pool.m_hasWaiting};
        while (WaitForMultipleObjects(2, events, INFINITE) == WAIT_OBJECT_0 + 1) {
            if (const Kernel::CPtr<Task> task = m_pool.TakeWaiting()) {
                m_pool.Run(*task, GetExitEvent());
            }
        }
    }

private:
    PipelineThreadPool& m_pool;
};

PipelineThreadPool::PipelineThreadPool(int threadCount, const PictureFormat& encoder)
    : m_threadCount(threadCount), m_encoder(encoder) {
    for (int i = 0; i < threadCount; ++i) {
        m_threads.push_back(std::make_unique<Worker>(*this));
    }
}

PipelineThreadPool::~PipelineThreadPool() {
    Cancel();
    m_threads.clear();
}

void PipelineThreadPool::Add(Kernel::CPtr<CVideoPipeline> pipeline, const CTRange& playback, bool isAlone) {
    const Kernel::CPtr<Task> task(new Task);
    task->pipeline = std::move(pipeline);
    task->playback = playback;
    task->pipeline->RequestSources(task->wake, true, isAlone ? 2 : 1);
    m_jobs.push_back(task);
    const std::lock_guard lock(m_lock);
    m_waiting.push_back(task);
    m_hasWaiting.SetEvent();
}

Kernel::CPtr<PipelineThreadPool::Task> PipelineThreadPool::TakeWaiting() {
    const std::lock_guard lock(m_lock);
    Kernel::CPtr<Task> task;
    if (!m_waiting.empty()) {
        task = m_waiting.front();
        m_waiting.pop_front();
    }
    if (m_waiting.empty()) {
        m_hasWaiting.ResetEvent();
    }
    return task;
}

void PipelineThreadPool::Run(Task& task, HANDLE exit) {
    const HANDLE events[] = {exit, task.wake};
    CmdResult result = CmdNotReady;
    while (!task.isCancelled && (result = task.pipeline->Pull()) == CmdNotReady &&
           WaitForMultipleObjects(2, events, INFINITE) == WAIT_OBJECT_0 + 1) { // the mine answers, if in vain
    }
    if (result == CmdDone) {
        task.frame = task.pipeline->GetOutputFrame();
        if (task.frame && m_encoder.size.cx > 0) {
            task.frame = PrepareForEncoder(*task.frame, m_encoder);
        }
    }
    task.pipeline->Stop();
    {
        const std::lock_guard lock(m_lock);
        const std::int64_t steps = QueryPerformanceCounter() - task.begin;
        m_times[m_nextTime] = steps * (TicksPerSecond / 1000) / (QueryPerformanceFrequency() / 1000);
        m_nextTime = (m_nextTime + 1) % m_times.size();
    }
    task.isDone = true;
    m_done.SetEvent();
}

bool PipelineThreadPool::TakeFirst(Job& job) {
    if (m_jobs.empty() || !m_jobs.front()->isDone) {
        return false;
    }
    job = *m_jobs.front();
    m_jobs.pop_front();
    return true;
}

void PipelineThreadPool::Cancel() {
    std::deque<Kernel::CPtr<Task>> waiting; // go after the lock: their pipelines revoke what they have requested
    {
        const std::lock_guard lock(m_lock);
        waiting.swap(m_waiting);
        m_hasWaiting.ResetEvent();
        m_times = {};
    }
    for (const Kernel::CPtr<Task>& task : m_jobs) {
        task->isCancelled = true;
        task->wake.SetEvent();
    }
    m_jobs.clear();
}

CTDur PipelineThreadPool::GetJobTime() const {
    const std::lock_guard lock(m_lock);
    return std::accumulate(m_times.begin(), m_times.end(), std::int64_t{0}) / static_cast<std::int64_t>(m_times.size());
}

} // namespace OrvanAV
