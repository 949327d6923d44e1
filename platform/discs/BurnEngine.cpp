#include "platform/discs/BurnEngine.h"

#include "platform/base/Translation.h"
#include "platform/common/DriveThread.h"
#include "platform/common/FileName.h"
#include "platform/common/KnownFiles.h"
#include "platform/common/WorkerThread.h"
#include "platform/discs/DiscBuild.h"
#include "platform/discs/MountedDisc.h"
#include "platform/discs/Recorder.h"

#include <utility>

namespace OrvanBurnAS {

namespace {

CProgressInfo TooLate() {
    return {.type = CProgressInfo::Failed, .message = Translated(u"It was finished before it could be stopped.")};
}

CProgressInfo Perform(const std::function<void(DiscTask&)>& work, DiscTask& task) {
    CProgressInfo end{.type = CProgressInfo::Failed};
    try {
        work(task);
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

// How long somebody waits for a task that writes into this folder. While its drive is silent he is told, and can give
// up at once.
class Patience {
public:
    Patience(const CString& folder, const DiscTask& task) : m_folder(folder), m_task(task) {}

    bool HasEnded(bool isStopped) {
        constexpr DWORD Longest = 10 * 60'000; // milliseconds
        const DWORD now = GetTickCount(), lookEvery = isStopped ? 200 : 1'000;
        if (now - m_lastLook < lookEvery) {
            return false;
        }
        m_lastLook = now;
        if (isStopped) {
            constexpr DWORD Usual = 3'000; // later another drive may be to blame: that of a film, or of what is between
            m_stoppedSince = m_stoppedSince ? m_stoppedSince : now;
            return KnownFiles::IsSilent(m_folder) || (now - m_stoppedSince > Usual && KnownFiles::IsAnySilent());
        }
        if (!KnownFiles::IsSilent(m_folder)) {
            m_silentSince = now;
        } else {
            m_task.ShowSilence();
        }
        return now - m_silentSince > Longest;
    }

private:
    const CString m_folder;
    const DiscTask& m_task;
    DWORD m_lastLook = GetTickCount(), m_silentSince = m_lastLook, m_stoppedSince = 0;
};

} // namespace

// --- The thread that does the tasks ----------------------------------------------------------------------------------
class CBurnEngine::Worker : OCWorkerThread {
public:
    using Task = std::function<void(DiscTask&)>;

    // Into the folder, if it goes to no disc. A drive that writes one must be waited for.
    void Begin(HWND window, Task task, const CString& folder = {});
    void Ask(std::function<void()> question); // waits for the answer; unanswered while a task runs, or when it fails
    void Stop();
    void StopAndWait();
    void SetLog(const CString& path) { m_logPath = path; } // for the tasks that begin from now on

private:
    bool Claim();
    void Do(std::function<void()> work);
    void Go() override { m_work(); }
    CProgressInfo Run(const Task& work, const CString& folder, const CString& logPath);
    void End(CProgressInfo end);

    std::function<void()> m_work;
    CString m_logPath;
    std::shared_ptr<std::atomic<bool>> m_isStopped = std::make_shared<std::atomic<bool>>(); // of the last task

    HWND m_window = nullptr; // of the task that was begun last
    std::mutex m_lock;       // guards what follows, and the order of the last messages
    bool m_isBusy = false;
};

bool CBurnEngine::Worker::Claim() {
    const std::lock_guard lock(m_lock);
    if (std::exchange(m_isBusy, true)) {
        return false;
    }
    m_isStopped = std::make_shared<std::atomic<bool>>();
    return true;
}

void CBurnEngine::Worker::Do(std::function<void()> work) {
    WaitUntilFinished(); // the work before has reported its end, but its thread may still be there
    m_work = std::move(work);
    Start();
}

void CBurnEngine::Worker::Begin(HWND window, Task task, const CString& folder) {
    if (!Claim()) {
        return PostProgress(window,
                            {.type = CProgressInfo::Failed, .message = Translated(u"Another disc is being made.")});
    }
    m_window = window;
    Do([=, this, task = std::move(task), logPath = m_logPath] { End(Run(task, folder, logPath)); });
}

CProgressInfo CBurnEngine::Worker::Run(const Task& work, const CString& folder, const CString& logPath) {
    const auto task = std::make_shared<DiscTask>(m_window, m_isStopped, logPath);
    if (folder.IsEmpty()) {
        return Perform(work, *task);
    }
    const auto end = std::make_shared<CProgressInfo>();
    Patience patience(folder, *task);
    if (DoForDrive([=] { *end = Perform(work, *task); }, [&](int) { return !patience.HasEnded(*m_isStopped); })) {
        return *end;
    }
    *m_isStopped = true;
    task->GiveUp();
    return {.type = CProgressInfo::Failed, .message = NoAnswer()};
}

void CBurnEngine::Worker::End(CProgressInfo end) {
    const std::lock_guard lock(m_lock);
    m_isBusy = false;
    PostProgress(m_window, *m_isStopped && end.type == CProgressInfo::Done ? TooLate() : end);
}

void CBurnEngine::Worker::Ask(std::function<void()> question) {
    if (!Claim()) {
        return;
    }
    Do([question = std::move(question)] {
        try {
            question();
        } catch (const DiscFailure&) {
        }
    });
    WaitUntilFinished();
    const std::lock_guard lock(m_lock);
    m_isBusy = false;
}

// Who stops a task waits for its failure, even when its success is on the way already.
void CBurnEngine::Worker::Stop() {
    const std::lock_guard lock(m_lock);
    *m_isStopped = true;
    if (!m_isBusy) {
        PostProgress(m_window, TooLate());
    }
}

void CBurnEngine::Worker::StopAndWait() {
    *m_isStopped = true;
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
    std::vector<CDeviceInfo> devices;
    m_worker.Ask([&devices] { devices = Recorder::List(); });
    return devices;
}

std::optional<CMediaInfo> CBurnEngine::GetMediaInfo(const CDeviceInfo& device) {
    std::optional<CMediaInfo> medium;
    const std::string drive = device.address.ToUtf8();
    m_worker.Ask([&] { medium = IsMounted(drive) ? DescribeMounted(drive) : Recorder(device.address).GetMediaInfo(); });
    return medium;
}

std::vector<int> CBurnEngine::GetSpeeds(const CDeviceInfo& device) {
    std::vector<int> speeds;
    m_worker.Ask([&] {
        if (!IsMounted(device.address.ToUtf8())) { // else they are asked for once it is erased
            speeds = Recorder(device.address).GetSpeeds();
        }
    });
    return speeds;
}

// --- Tasks -----------------------------------------------------------------------------------------------------------
void CBurnEngine::BuildProjectToDisc(const CDiscProject& project, const CDeviceInfo& device, int speed, HWND window) {
    m_worker.Begin(window, [=](DiscTask& task) { BuildDisc(project, device.address, speed, task); });
}
void CBurnEngine::BuildISOToDisc(const CString& imagePath, const CDeviceInfo& device, int speed, HWND window) {
    m_worker.Begin(window, [=](DiscTask& task) { WriteImageToDisc(imagePath, device.address, speed, task); });
}
void CBurnEngine::BuildProjectToFolder(const CDiscProject& project, const CString& folder, HWND window) {
    m_worker.Begin(
        window, [=](DiscTask& task) { BuildFolder(project, folder, task); }, folder);
}
void CBurnEngine::BuildProjectToISO(const CDiscProject& project, const CString& imagePath, HWND window) {
    m_worker.Begin(
        window, [=](DiscTask& task) { BuildImage(project, imagePath, task); }, OCFileName::GetPath(imagePath));
}
void CBurnEngine::EraseDisc(const CDeviceInfo& device, HWND window) {
    m_worker.Begin(window, [=](DiscTask& task) { ::EraseDisc(device.address, task); });
}
void CBurnEngine::AbortOperation() {
    m_worker.Stop();
}

} // namespace OrvanBurnAS
