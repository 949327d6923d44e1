#pragma once

// Work that can wait, like writing proxy files: one task at a time, in the order they came. A long task pauses while
// there are short ones. Each works on a thread of its own and reports by
// messages to the manager's owner window, whose handlers call the manager back. So everything here belongs to the
// thread of that window, except where it says "any thread".

#include "platform/base/Messages.h"
#include "platform/base/String.h"
#include "platform/base/Wait.h"

#include <atomic>
#include <deque>
#include <memory>
#include <mutex>
#include <set>

namespace OrvanAV {

class CTaskManager {
public:
    class CTask {
    public:
        explicit CTask(CTaskManager* manager) : m_manager(manager) {}
        virtual ~CTask() = default;

        virtual void GetProgress(CString& text, int& percent) const = 0;
        virtual bool Start() = 0; // begins to work and returns; false when there is nothing to do
        virtual void Suspend() = 0;
        virtual void Resume() = 0;
        virtual void Cancel(bool ask) = 0; // the user may decline. A cancelled task still calls Done().
        virtual bool CanCancel() const { return true; }
        virtual bool IsWorthAsking() const { return true; } // before the program ends and cancels it
        // What a task sent with the manager's Notify(): this one, or another.
        virtual void OnNotify(WPARAM wParam, LPARAM lParam) = 0;
        virtual bool IsEqual(const CTask& other) const = 0; // would it do the same?
        virtual bool IsLong() const { return false; }       // lets others go first. Any thread

        bool IsStarted() const { return m_started; }
        bool IsDone() const { return m_done; }
        UINT GetId() const { return m_id; }
        void SetId(UINT id) { m_id = id; }

    protected:
        void SetStarted() { m_started = true; }
        void Done() { m_manager->Done(*this); } // any thread, as its last step: the manager deletes the task

        CTaskManager* const m_manager;

    private:
        friend CTaskManager;
        bool m_started = false;
        std::atomic<bool> m_done = false;
        UINT m_id = 0;
    };

    CTaskManager() = default;
    virtual ~CTaskManager() = default; // after ShutDown()
    CTaskManager(const CTaskManager&) = delete;
    CTaskManager& operator=(const CTaskManager&) = delete;

    // The owner window and the messages that it gets. Without a window nothing is sent, and nothing starts.
    void SetNotifyWnd(HWND window, UINT added, UINT started, UINT done, UINT notify);

    // --- Any thread ---
    UINT AddTask(std::unique_ptr<CTask> task); // its id, from 1 on; 0 when one that waits will do the same
    void Notify(WPARAM wParam, LPARAM lParam); // sends a notification to the tasks that have begun

    // --- The handlers of the owner window ---
    void OnTaskAdd(UINT id);
    void OnTaskEnd();
    void OnNotify(WPARAM wParam, LPARAM lParam);
    void OnTaskRevoke(UINT id); // forgets or cancels a task

    // While suspended the running task pauses, and no other begins. Each Suspend() takes a Resume().
    void Suspend();
    void Resume();
    bool IsSuspended() const { return m_suspensions != 0; }
    void SetForegroundTaskActive(std::uintptr_t activity, bool active); // suspends while any activity is active

    // --- The running task; false when there is none ---
    void Cancel(); // asks the user
    bool CanCancel() const;
    bool GetProgress(CString& text, int& percent) const;

    // Cancels what runs, waits for its end and forgets the rest. False when the user wants to keep the tasks.
    bool ShutDown();

protected:
    virtual bool ConfirmShutDown() = 0; // a task is running: cancel it?
    virtual void EnableOwnerWindow(bool enable) = 0;

private:
    bool IsShorterWaiting();
    void StartTask();
    void WaitForTaskEnd();
    void Done(CTask& task);

    // Shared with calls into the task, which may show messages to the user: it can end before they return.
    std::shared_ptr<CTask> m_current;
    std::shared_ptr<CTask> m_paused; // a long one, until no shorter one is left
    int m_suspensions = 0;
    std::set<std::uintptr_t> m_activities; // that are active
    bool m_waiting = false;                // for its end
    CEvent m_taskDone;

    std::recursive_mutex m_lock; // guards what follows
    std::deque<std::unique_ptr<CTask>> m_queue;
    UINT m_nextId = 1;
    HWND m_owner = nullptr;
    UINT m_addedMessage = 0;
    UINT m_startedMessage = 0;
    UINT m_doneMessage = 0;
    UINT m_notifyMessage = 0;
};

} // namespace OrvanAV
