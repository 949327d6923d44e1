#pragma once

// Inside this folder: one task of the engine, as its steps see it. They say how far they are and run other programs. A
// step that can't go on throws a DiscFailure, and so does every report of a task that the user has stopped.

#include "platform/base/ChildProcess.h"
#include "platform/base/File.h"
#include "platform/discs/BurnEngine.h"

#include <atomic>

void PostProgress(HWND window, const OrvanBurnAS::CProgressInfo& info);

struct DiscFailure {
    CString reason; // for the user
};

class DiscTask {
public:
    // Its window gets CProgressInfo::Message. The log may have no path.
    DiscTask(HWND window, const std::atomic<bool>& isStopped, const CString& logPath);

    // All steps share one scale. This one leads up to endPercent of it.
    void BeginStep(const CString& message, int endPercent);
    void SetProgress(double share);  // of the step, 0 to 1
    void ShowProgress(double share); // of one that can't be stopped

    // A program that fails ends the task; what it said last is the reason.
    void Run(const ChildCommand& command, const std::function<void(const CString&)>& onLine = {});
    void Start(CChildProcess& child, const ChildCommand& command);
    void Finish(CChildProcess& child, const std::string& program,
                const std::function<void(const CString&)>& onLine = {});

    void Log(const CString& line);
    void CheckStopped() const;

private:
    const HWND m_window;
    const std::atomic<bool>& m_isStopped;
    CStdioFile m_log;
    const DWORD m_begin;
    CString m_message;
    int m_stepBegin = 0, m_stepEnd = 0;
    int m_percent = -1; // posted last
    DWORD m_postTime = 0;
};

// A folder for one task, deleted with all that is in it.
class TemporaryFolder {
public:
    explicit TemporaryFolder(const CString& parent); // throws a DiscFailure
    ~TemporaryFolder();
    TemporaryFolder(const TemporaryFolder&) = delete;
    TemporaryFolder& operator=(const TemporaryFolder&) = delete;

    const CString& GetPath() const { return m_path; }
    CString GetPath(const CString& name) const; // of something in it

private:
    CString m_path;
};
