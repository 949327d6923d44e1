#include "platform/discs/BurnEngine.h"

#include "platform/common/WorkerThread.h"
#include "platform/discs/DiscBuild.h"

#include <utility>

namespace OrvanBurnAS {

namespace {

const CProgressInfo tooLate{.type = CProgressInfo::Failed, .message = u"It was finished before it could be stopped."};

} // namespace

// --- The thread that does the tasks ----------------------------------------------------------------------------------
class CBurnEngine::Worker : OCWorkerThread {
public:
    using Task = std::function<void(DiscTask&)>;

    void Begin(HWND window, Task task);
    void Stop();
    void StopAndWait();
    void SetLog(const CString& path) { m_logPath = path; } // for the tasks that begin from now on

private:
    void Go() override;
    CProgressInfo Work();

    Task m_task;
    CString m_logPath, m_taskLogPath;
    std::atomic<bool> m_isStopped = false;

    std::mutex m_lock; // guards what follows
    bool m_isBusy = false;
    HWND m_window = nullptr; // of the task that was begun last
};

void CBurnEngine::Worker::Begin(HWND window, Task task) {
    {
        const std::lock_guard lock(m_lock);
        if (m_isBusy) {
            return PostProgress(window, {.type = CProgressInfo::Failed, .message = u"Another disc is being made."});
        }
        m_isBusy = true;
        m_isStopped = false;
        m_window = window;
    }
    WaitUntilFinished(); // the task before has reported its end, but its thread may still be there
    m_task = std::move(task);
    m_taskLogPath = m_logPath;
    Start();
}

void CBurnEngine::Worker::Go() {
    CProgressInfo end = Work();
    const std::lock_guard lock(m_lock);
    if (m_isStopped && end.type == CProgressInfo::Done) {
        end = tooLate;
    }
    m_isBusy = false;
    PostProgress(m_window, end);
}

CProgressInfo CBurnEngine::Worker::Work() {
    CProgressInfo end{.type = CProgressInfo::Failed};
    DiscTask task(m_window, m_isStopped, m_taskLogPath);
    try {
        m_task(task);
        return {.type = CProgressInfo::Done, .percent = 100, .secondsRemaining = 0};
    } catch (const DiscFailure& failure) {
        end.message = failure.reason;
    } catch (CException* const thrown) {
        const std::unique_ptr<CException> exception(thrown);
        exception->GetErrorMessage(end.message);
    }
    task.Log(end.message);
    return end;
}

// Who stops a task waits for its failure, even when its success is on the way already.
void CBurnEngine::Worker::Stop() {
    const std::lock_guard lock(m_lock);
    m_isStopped = true;
    if (!m_isBusy) {
        PostProgress(m_window, tooLate);
    }
}

void CBurnEngine::Worker::StopAndWait() {
    m_isStopped = true;
    WaitUntilFinished();
}

// --- The engine ------------------------------------------------------------------------------------------------------
std::unique_ptr<CProgressInfo> TakeProgress(LPARAM lParam) {
    return std::unique_ptr<CProgressInfo>(reinterpret_cast<CProgressInfo*>(lParam));
}

CBurnEngine::CBurnEngine() : m_worker(*new Worker) {}

CBurnEngine& CBurnEngine::Instance() {
    static CBurnEngine& engine = *new CBurnEngine;
    return engine;
}

bool CBurnEngine::StartUp() {
    ++m_startCount;
    return true;
}

void CBurnEngine::ShutDown() {
    if (m_startCount > 0 && --m_startCount == 0) {
        m_worker.StopAndWait();
        m_worker.SetLog({});
    }
}

void CBurnEngine::StartLogging(const CString& path) {
    m_worker.SetLog(path);
}

// --- Drives ----------------------------------------------------------------------------------------------------------
std::vector<CDeviceInfo> CBurnEngine::GetDevices() {
    return {};
}
std::optional<CMediaInfo> CBurnEngine::GetMediaInfo(const CDeviceInfo&) {
    return std::nullopt;
}
std::vector<int> CBurnEngine::GetSpeeds(const CDeviceInfo&) {
    return {};
}

// --- Tasks -----------------------------------------------------------------------------------------------------------
namespace {

// No drive is known yet.
void Refuse(HWND window) {
    PostProgress(window, {.type = CProgressInfo::Failed, .message = u"There is no drive that can write discs."});
}

} // namespace

void CBurnEngine::BuildProjectToDisc(const CDiscProject&, const CDeviceInfo&, int, HWND window) {
    Refuse(window);
}
void CBurnEngine::BuildISOToDisc(const CString&, const CDeviceInfo&, int, HWND window) {
    Refuse(window);
}
void CBurnEngine::BuildProjectToFolder(const CDiscProject& project, const CString& folder, HWND window) {
    m_worker.Begin(window, [=](DiscTask& task) { BuildFolder(project, folder, task); });
}
void CBurnEngine::BuildProjectToISO(const CDiscProject& project, const CString& imagePath, HWND window) {
    m_worker.Begin(window, [=](DiscTask& task) { BuildImage(project, imagePath, task); });
}
void CBurnEngine::EraseDisc(const CDeviceInfo&, HWND window) {
    Refuse(window);
}
void CBurnEngine::AbortOperation() {
    m_worker.Stop();
}

} // namespace OrvanBurnAS
