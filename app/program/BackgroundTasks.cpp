#include "app/program/BackgroundTasks.h"

#include "app/program/MpegIndexTask.h"
#include "app/program/PluginTask.h"
#include "app/program/ProxyTask.h"
#include "app/program/WaveformTask.h"
#include "platform/base/Resources.h"
#include "platform/common/FileName.h"
#include "platform/windows/MessageBox.h"
#include "ui/program/Ids.h"
#include "ui/program/Program.h"

namespace {

constexpr UINT CancelTasksQuestion = 669;
constexpr Resources::Text Texts[] = {
    {CancelTasksQuestion,
     u"Kestrava is in the process of creating auxilliary files (e.g. waveforms, proxy files etc.)\nDo you want to "
     u"cancel these tasks?\nYour project will not be affected, and Kestrava will recreate these files the next time "
     u"they are needed. "},
};
const Resources::Add addTexts(Texts);

} // namespace

CBackgroundTasks& GetBackgroundTasks() {
    static auto* const tasks = new CBackgroundTasks;
    return *tasks;
}

CString FormatTaskText(UINT textId, const CString& path) {
    CString text;
    text.Format(LoadResourceString(textId), OCFileName::GetTitle(path));
    return text;
}

void CBackgroundTasks::SetNotifyWnd(HWND window) {
    m_window = window;
    CTaskManager::SetNotifyWnd(window, WM_TASK_ADDED, WM_TASK_STARTED, WM_TASK_DONE, WM_TASK_NOTIFY);
}

UINT CBackgroundTasks::AddIndexTask(const CString& path, int kinds, std::function<void(const CString&, bool)> atEnd) {
    return AddTask(std::make_unique<CMpegIndexTask>(this, path, kinds, std::move(atEnd)));
}

UINT CBackgroundTasks::AddWaveformTask(const CString& path, OrvanAV::CWaveformServer& server) {
    return AddTask(std::make_unique<CWaveformTask>(this, path, server));
}

UINT CBackgroundTasks::AddProxyTask(const CString& path, int stream) {
    return AddTask(std::make_unique<CProxyTask>(this, CProxyTask::Pictures, path, stream));
}

UINT CBackgroundTasks::AddConformAudioTask(const CString& path, int stream) {
    return AddTask(std::make_unique<CProxyTask>(this, CProxyTask::Sound, path, stream));
}

UINT CBackgroundTasks::AddPluginTask(std::function<void()> atEnd) {
    return AddTask(std::make_unique<CPluginTask>(this, std::move(atEnd)));
}

void CBackgroundTasks::RevokeTask(UINT id) {
    PostMessage(m_window, WM_TASK_REVOKED, id);
}

bool CBackgroundTasks::ConfirmShutDown() {
    return AfxMessageBox(CancelTasksQuestion, MB_YESNO | MB_ICONWARNING) == IDYES;
}

void CBackgroundTasks::EnableOwnerWindow(bool enable) {
    if (enable) {
        m_waitingWindows.reset();
    } else {
        m_waitingWindows.emplace(nullptr);
    }
}
