#pragma once

// Reads the sound of a media file through once, so that its waveform can be drawn from far away.

#include "engine/foundation/TaskManager.h"
#include "engine/servers/WaveformServer.h"

class CWaveformTask : public OrvanAV::CTaskManager::CTask, private OrvanAV::CWaveformTaskNotify {
public:
    CWaveformTask(OrvanAV::CTaskManager* manager, const CString& path, OrvanAV::CWaveformServer& server)
        : CTask(manager), m_path(path), m_server(&server) {}

    void GetProgress(CString& text, int& percent) const override;
    bool Start() override;
    void Suspend() override { m_server->GetFileWriter().Pause(); }
    void Resume() override { m_server->GetFileWriter().Resume(); }
    void Cancel(bool /*ask*/) override { m_server->GetFileWriter().MarkFailed(m_path); }
    void OnNotify(WPARAM task, LPARAM) override;
    bool IsEqual(const CTask& other) const override;

private:
    void OnWaveformFile(const CString&, bool created) override { m_manager->Notify(GetId(), created); }

    const CString m_path;
    const Kernel::CPtr<OrvanAV::CWaveformServer> m_server;
};
