#pragma once

// Work on media that can wait: one task at a time, and none while the user plays or scrubs. The status bar shows how
// far it has come. User-interface thread only, but for adding a task.
//
// A new kind of task derives from CTaskManager::CTask in a file of its own, like MpegIndexTask.

#include "engine/foundation/TaskManager.h"
#include "engine/servers/WaveformTaskManager.h"
#include "platform/windows/WaitingWindows.h"

#include <functional>
#include <optional>

class CBackgroundTasks : public OrvanAV::CTaskManager, public OrvanAV::CWaveformTaskManager {
public:
    void SetNotifyWnd(HWND window); // which gets the WM_TASK_ messages and hands them back; null: none

    // Each answers the task's id, or 0 when it was not queued: the same one waits already, or nothing can do it.
    // `kinds`: MpegIndexFlags
    UINT AddIndexTask(const CString& path, int kinds, std::function<void(const CString& path, bool success)> atEnd);
    UINT AddWaveformTask(const CString& path, OrvanAV::CWaveformServer& server) override;
    UINT AddProxyTask(const CString& path, int stream); // of pictures; see ProxyManager.h
    UINT AddConformAudioTask(const CString& path, int stream);
    UINT AddPluginTask(std::function<void()> atEnd); // see PluginTask.h
    void RevokeTask(UINT id);                        // any thread

protected:
    bool ConfirmShutDown() override;
    void EnableOwnerWindow(bool enable) override;

private:
    std::atomic<HWND> m_window = nullptr;
    std::optional<WaitingWindows> m_waitingWindows; // until a task has ended
};

CBackgroundTasks& GetBackgroundTasks();

// "Indexing %s" and the like, with the title of the file.
CString FormatTaskText(UINT textId, const CString& path);
