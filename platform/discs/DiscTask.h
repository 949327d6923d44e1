#pragma once

// Inside this folder: a task of the engine, for its steps. Through it they report progress and run other programs. A
// step that can't go on throws a DiscFailure, and so does every report of a task that the user has stopped.

#include "platform/base/ChildProcess.h"
#include "platform/base/File.h"
#include "platform/discs/BurnEngine.h"

#include <atomic>
#include <mutex>

void PostProgress(HWND window, const OrvanBurnAS::CProgressInfo& info);

struct DiscFailure {
    CString reason; // for the user
};
CString NoAnswer(); // of a drive that has fallen silent

class DiscTask {
public:
    // Its window gets CProgressInfo::Message. The log may have no path.
    DiscTask(HWND window, std::shared_ptr<const std::atomic<bool>> isStopped, const CString& logPath);

    // All steps share one progress bar. This one fills it up to endPercent.
    void BeginStep(const CString& message, int endPercent);
    void SetProgress(double share);  // of the step, 0 to 1
    void ShowProgress(double share); // of a step that can't be stopped

    // A program that fails ends the task; what it said last is the reason.
    void Run(const ChildCommand& command, const std::function<void(const CString&)>& onLine = {});
    void Start(CChildProcess& child, const ChildCommand& command);
    void Finish(CChildProcess& child, const std::string& program,
                const std::function<void(const CString&)>& onLine = {});

    void Log(const CString& line);
    void CheckStopped() const;

    // --- When a drive has stopped answering ---
    void ShowSilence() const; // any thread may call these
    // Nobody waits for the task any more. It may go on when the drive is back, and ends with its next report.
    void GiveUp();
    // Does what needs the owner of the project, who may be gone once the task was given up; false then.
    bool AskOwner(const std::function<bool()>& work);

private:
    const HWND m_window;
    const std::shared_ptr<const std::atomic<bool>> m_isStopped;
    std::mutex m_ownerLock; // guards the next, and lets the owner wait until nobody asks any more
    bool m_isGivenUp = false;
    CStdioFile m_log;
    const DWORD m_begin;
    CString m_message;
    int m_stepBegin = 0, m_stepEnd = 0;
    std::atomic<int> m_percent = -1; // posted last
    DWORD m_postTime = 0;
};

// A folder for one task, deleted with all that is in it.
class TemporaryFolder {
public:
    explicit TemporaryFolder(const CString& parent, const CString& name = u"disc"); // throws a DiscFailure
    ~TemporaryFolder();
    TemporaryFolder(const TemporaryFolder&) = delete;
    TemporaryFolder& operator=(const TemporaryFolder&) = delete;

    const CString& GetPath() const { return m_path; }
    CString GetPath(const CString& name) const; // of something in it

private:
    CString m_path;
};
