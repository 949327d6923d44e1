#include "platform/common/WorkerThread.h"

#include "platform/base/Messages.h"

OCWorkerThread::OCWorkerThread() {
    m_bAutoDelete = false;
}

OCWorkerThread::~OCWorkerThread() = default;

bool OCWorkerThread::Start() {
    const std::lock_guard lock(m_lock);
    if (!CreateThread()) {
        return false;
    }
    ++m_lastStart;
    return true;
}

void OCWorkerThread::Abort() {
    {
        const std::lock_guard lock(m_lock);
        m_lastAbort = m_lastStart;
        m_exitEvent.SetEvent();
    }
    OnAbort();
}

bool OCWorkerThread::InitInstance() {
    const std::lock_guard lock(m_lock);
    if (++m_currentRun > m_lastAbort) { // else this run was aborted before it could begin
        m_exitEvent.ResetEvent();
    }
    return true;
}

int OCWorkerThread::Run() {
    Go();
    return ExitInstance();
}

int OCWorkerThread::ExitInstance() {
    OnExit();
    SendNotification(IsAborted() ? Aborted : Finished, 0);
    return 0;
}

bool OCWorkerThread::WaitUntilFinished(DWORD ms) {
    return !m_hThread || WaitForSingleObject(m_hThread, ms) == WAIT_OBJECT_0;
}

bool OCWorkerThread::SendNotification(UINT what, LPARAM value) const {
    return PostMessage(m_notifyWindow, Notification, what, value);
}
