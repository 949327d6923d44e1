#pragma once

// A thread with one job, Go(), that can be told to stop and can run many times.

#include "platform/base/Thread.h"

class OCWorkerThread : public CWinThread {
public:
    static constexpr UINT Notification = WM_APP + 1000; // to the notify window: what in wParam, a value in lParam
    enum : UINT {
        Aborted = 0, // sent by the thread itself when a run ends
        Finished = 1,
        Progress = 2, // percent
        Text = 3,     // a CString from the heap, which the receiver deletes
    };

    OCWorkerThread();
    // A subclass calls Abort and WaitUntilFinished in its own destructor: Go uses its members.
    ~OCWorkerThread() override;

    // Any thread; both return at once. A run that is started while the last one still ends begins after it.
    bool Start();
    void Abort();
    void SetNotifyWindow(HWND window) { m_notifyWindow = window; } // before Start

    HANDLE GetExitEvent() const override { return m_exitEvent; } // stays signalled until the next run begins
    bool IsAborted() const { return WaitForSingleObject(m_exitEvent, 0) == WAIT_OBJECT_0; }

    bool InitInstance() override;
    int Run() override;
    int ExitInstance() override;

    virtual bool WaitUntilFinished(DWORD ms = INFINITE); // false: it still runs
    virtual void Go() {}
    virtual void OnExit() {}  // on the thread, after Go
    virtual void OnAbort() {} // on the thread that calls Abort: ends what Go waits for besides the exit event

protected:
    bool SendNotification(UINT what, LPARAM value) const; // false when no window is there to take it

private:
    CEvent m_exitEvent{false, true};
    HWND m_notifyWindow = nullptr;
    std::mutex m_lock;   // guards the numbers, and the exit event against them
    int m_lastStart = 0; // runs are numbered from 1
    int m_lastAbort = 0; // the run that was the newest when Abort was called
    int m_currentRun = 0;
};
