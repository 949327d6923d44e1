#include "app/program/WaveformTask.h"

#include "app/program/BackgroundTasks.h"
#include "platform/base/Resources.h"
#include "platform/windows/WinApp.h"
#include "platform/windows/Wnd.h"
#include "ui/program/Ids.h"

namespace {

constexpr UINT Writing = 531;
constexpr Resources::Text Texts[] = {{Writing, u"Writing audio waveform file for %s"}};
const Resources::Add addTexts(Texts);

} // namespace

bool CWaveformTask::Start() {
    SetStarted();
    OrvanAV::CWaveformFileWriter& writer = m_server->GetFileWriter();
    writer.SetNotifyWnd(AfxGetMainWnd()->m_hWnd, WM_WAVEFORM_PROGRESS);
    writer.Resume(); // the task before may have been cancelled while it was held
    return writer.AddFile(m_path, this);
}

void CWaveformTask::GetProgress(CString& text, int& percent) const {
    CString current;
    m_server->GetFileWriter().GetProgress(current, percent);
    text = FormatTaskText(Writing, m_path);
}

void CWaveformTask::OnNotify(WPARAM task, LPARAM) {
    if (task == GetId()) {
        Done();
    }
}

bool CWaveformTask::IsEqual(const CTask& other) const {
    const auto* const waveform = dynamic_cast<const CWaveformTask*>(&other);
    return waveform && waveform->m_path == m_path && waveform->m_server == m_server;
}
