#pragma once

// Events, timers and the wait for them; the clock. Any thread may call all of this.
// A thread that waits handles the messages sent to its windows meanwhile (not posted ones, no input), so that two
// threads cannot wait for each other's windows for ever.

#include "platform/base/Sync.h"
#include "platform/base/Types.h"

inline constexpr DWORD WAIT_OBJECT_0 = 0; // + the index of the one that was signalled
inline constexpr DWORD WAIT_TIMEOUT = 258;
inline constexpr DWORD WAIT_FAILED = 0xFFFFFFFF;

HANDLE CreateEventW(bool manualReset, bool signalled);
bool SetEvent(HANDLE event);
bool ResetEvent(HANDLE event);
HANDLE CreateWaitableTimerW();                           // resets itself when a wait takes it
bool SetWaitableTimer(HANDLE timer, std::int64_t after); // 100 ns steps from now; replaces the time set before
bool CancelWaitableTimer(HANDLE timer);
bool CloseHandle(HANDLE handle); // nobody may be waiting for it

// Waits for any one; the lowest index counts. 0 ms asks without waiting.
DWORD WaitForSingleObject(HANDLE handle, DWORD ms);
DWORD WaitForMultipleObjects(DWORD count, const HANDLE* handles, DWORD ms);
// Also ends, with WAIT_OBJECT_0 + count, when the thread's queue has a message.
DWORD MsgWaitForMultipleObjects(DWORD count, const HANDLE* handles, DWORD ms);

class CEvent : public CSyncObject {
public:
    explicit CEvent(bool signalled = false, bool manualReset = false)
        : m_hObject(CreateEventW(manualReset, signalled)) {}
    ~CEvent() override { CloseHandle(m_hObject); }
    CEvent(const CEvent&) = delete;
    CEvent& operator=(const CEvent&) = delete;

    bool SetEvent() { return ::SetEvent(m_hObject); }
    bool ResetEvent() { return ::ResetEvent(m_hObject); }
    bool Lock() override { return WaitForSingleObject(m_hObject, INFINITE) == WAIT_OBJECT_0; }
    bool Unlock() override { return true; }
    operator HANDLE() const { return m_hObject; }

private:
    HANDLE m_hObject;
};

DWORD GetTickCount();                     // ms; wraps after 49 days
std::int64_t QueryPerformanceCounter();   // rises steadily
std::int64_t QueryPerformanceFrequency(); // its steps in a second
void Sleep(DWORD ms);
int GetProcessorCount();
