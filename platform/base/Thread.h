#pragma once

// CWinThread: a thread as an object, with a queue of messages and a message map.

#include "platform/base/CmdTarget.h"
#include "platform/base/Wait.h"

#include <atomic>
#include <memory>

inline constexpr int THREAD_PRIORITY_BELOW_NORMAL = -1;
inline constexpr int THREAD_PRIORITY_NORMAL = 0;
inline constexpr int THREAD_PRIORITY_ABOVE_NORMAL = 1;
inline constexpr int THREAD_PRIORITY_HIGHEST = 2;
inline constexpr int THREAD_PRIORITY_TIME_CRITICAL = 15;

class CWinThread : public CCmdTarget {
    DECLARE_DYNAMIC(CWinThread)
public:
    CWinThread();
    ~CWinThread() override; // its thread has ended, or never began
    CWinThread(const CWinThread&) = delete;
    CWinThread& operator=(const CWinThread&) = delete;

    // Starts the thread, which calls InitInstance, then Run if that was true, else ExitInstance. Messages can be posted
    // to it at once. An object can be started many times: a run begins when the one before has ended.
    bool CreateThread();
    // Makes this object the calling thread's own, as the application's object does for the main thread.
    void AttachToCurrentThread();

    virtual bool InitInstance() { return false; }
    virtual int Run(); // gets and dispatches messages until WM_QUIT, then answers ExitInstance()
    virtual int ExitInstance() { return m_exitCode; }
    virtual bool OnIdle(int /*count*/) { return false; } // the queue has become empty; true: call again, with count + 1
    virtual bool IsIdleMessage(MSG* message);            // does OnIdle run after it?
    virtual bool PreTranslateMessage(MSG*) { return false; } // true: it has been dealt with

    // Signalled as soon as the thread shall end; null: nobody tells it.
    virtual HANDLE GetExitEvent() const { return nullptr; }

    bool PostThreadMessage(UINT message, WPARAM wParam, LPARAM lParam); // any thread; false when the thread has ended
    void DispatchThreadMessage(const MSG& message);                     // to the message map

    // Any thread, also before the start. False when the system refuses it, which does no harm: without special rights
    // a thread can only be lowered.
    bool SetThreadPriority(int priority);

    bool m_bAutoDelete = true;  // the object deletes itself when its thread ends
    HANDLE m_hThread = nullptr; // signalled while no run is under way; null before the first start

private:
    struct Runs;
    void RunThread();

    std::shared_ptr<Runs> m_runs; // shared with the thread, whose last steps may come after the object's end
    std::atomic<int> m_priority = THREAD_PRIORITY_NORMAL;
    std::atomic<int> m_systemId = 0; // of the running thread
    int m_exitCode = 0;
    POINT m_lastMouse;
};

CWinThread* AfxGetThread(); // the calling thread's object, or null
bool AfxPreTranslateMessage(MSG* message);

// Runs the function on a thread of its own, whose object deletes itself.
bool AfxBeginThread(UINT (*function)(void*), void* parameter, int priority = THREAD_PRIORITY_NORMAL);
