#include "engine/foundation/TaskManager.h"

#include <algorithm>
#include <utility>

namespace OrvanAV {

void CTaskManager::SetNotifyWnd(HWND window, UINT added, UINT started, UINT done, UINT notify) {
    const std::lock_guard lock(m_lock);
    m_owner = window;
    m_addedMessage = added;
    m_startedMessage = started;
    m_doneMessage = done;
    m_notifyMessage = notify;
}

UINT CTaskManager::AddTask(std::unique_ptr<CTask> task) {
    const std::lock_guard lock(m_lock);
    if (std::ranges::any_of(m_queue, [&](const auto& waiting) { return task->IsEqual(*waiting); })) {
        return 0;
    }
    const UINT id = m_nextId++;
    task->SetId(id);
    const auto place = task->IsLong() ? m_queue.end() : std::ranges::find_if(m_queue, &CTask::IsLong);
    m_queue.insert(place, std::move(task));
    PostMessage(m_owner, m_addedMessage, id);
    return id;
}

void CTaskManager::Notify(WPARAM wParam, LPARAM lParam) {
    const std::lock_guard lock(m_lock);
    PostMessage(m_owner, m_notifyMessage, wParam, lParam);
}

void CTaskManager::Done(CTask& task) {
    const std::lock_guard lock(m_lock);
    task.m_done = true;
    m_taskDone.SetEvent();
    PostMessage(m_owner, m_doneMessage);
}

// --- The queue -------------------------------------------------------------------------------------------------------
bool CTaskManager::IsShorterWaiting() {
    const std::lock_guard lock(m_lock);
    return !m_queue.empty() && !m_queue.front()->IsLong();
}

void CTaskManager::StartTask() {
    while (!m_current) {
        if (m_paused && !IsShorterWaiting()) {
            m_current = std::exchange(m_paused, nullptr);
            if (!m_current->IsDone()) {
                m_current->Resume();
                return;
            }
            m_current = nullptr;
        }
        {
            const std::lock_guard lock(m_lock);
            if (m_queue.empty()) {
                return;
            }
            m_current = std::move(m_queue.front());
            m_queue.pop_front();
        }
        if (const std::shared_ptr<CTask> task = m_current; task->Start()) {
            const std::lock_guard lock(m_lock);
            PostMessage(m_owner, m_startedMessage);
        } else {
            m_current = nullptr;
        }
    }
}

void CTaskManager::OnTaskAdd(UINT) {
    if (IsSuspended()) {
        return;
    }
    if (m_current && m_current->IsLong() && IsShorterWaiting()) {
        m_current->Suspend();
        m_paused = std::exchange(m_current, nullptr);
    }
    StartTask();
}

void CTaskManager::OnTaskEnd() {
    // The message may be late: of a task whose end ShutDown() has seen.
    if (!m_waiting && m_current && m_current->IsDone()) {
        m_current = nullptr;
        if (!IsSuspended()) {
            StartTask();
        }
    }
}

void CTaskManager::OnNotify(WPARAM wParam, LPARAM lParam) {
    for (const std::shared_ptr<CTask>& task : {m_current, m_paused}) {
        if (task) {
            task->OnNotify(wParam, lParam);
        }
    }
}

void CTaskManager::OnTaskRevoke(UINT id) {
    for (const std::shared_ptr<CTask>& task : {m_current, m_paused}) {
        if (task && task->GetId() == id) {
            task->Cancel(false);
            return;
        }
    }
    const std::lock_guard lock(m_lock);
    std::erase_if(m_queue, [id](const auto& task) { return task->GetId() == id; });
}

// --- Suspending ------------------------------------------------------------------------------------------------------
void CTaskManager::Suspend() {
    if (m_suspensions++ == 0 && m_current) {
        m_current->Suspend();
    }
}

void CTaskManager::Resume() {
    if (--m_suspensions != 0) {
        return;
    }
    if (m_current && m_current->IsLong() && IsShorterWaiting()) { // it came meanwhile
        m_paused = std::exchange(m_current, nullptr);
    }
    if (m_current) {
        m_current->Resume();
    } else {
        StartTask();
    }
}

void CTaskManager::SetForegroundTaskActive(std::uintptr_t activity, bool active) {
    if (active && m_activities.insert(activity).second) {
        Suspend();
    } else if (!active && m_activities.erase(activity)) {
        Resume();
    }
}

// --- The running task ------------------------------------------------------------------------------------------------
void CTaskManager::Cancel() {
    if (const std::shared_ptr<CTask> task = m_current) {
        task->Cancel(true);
    }
}
bool CTaskManager::CanCancel() const {
    return m_current && m_current->CanCancel();
}
bool CTaskManager::GetProgress(CString& text, int& percent) const {
    if (m_current) {
        m_current->GetProgress(text, percent);
    }
    return m_current != nullptr;
}

bool CTaskManager::ShutDown() {
    if (m_current && m_current->IsWorthAsking() && !ConfirmShutDown()) {
        return false;
    }
    // They can have ended while the user thought.
    for (bool isHeld = IsSuspended(); m_current || m_paused; isHeld = true) {
        m_current = m_current ? m_current : std::exchange(m_paused, nullptr);
        m_current->Cancel(false);
        if (isHeld) {
            m_current->Resume(); // or it would never end
        }
        WaitForTaskEnd();
        m_current = nullptr;
    }
    const std::lock_guard lock(m_lock);
    m_queue.clear();
    return true;
}

void CTaskManager::WaitForTaskEnd() {
    EnableOwnerWindow(false);
    m_waiting = true;
    const HANDLE done = m_taskDone;
    while (!m_current->IsDone()) {
        MsgWaitForMultipleObjects(1, &done, INFINITE);
        DispatchWaitingMessages();
    }
    const std::lock_guard lock(m_lock); // so that its thread has left Done()
    m_waiting = false;
    EnableOwnerWindow(true);
}

} // namespace OrvanAV
