#pragma once

// Writes a file that is played in the place of a stream: a small copy of a large film while the project is edited, or
// MP3 as plain sound.

#include "app/program/WriterTask.h"
#include "engine/mining/ProxyManager.h"

class CProxyTask : public WriterTask {
public:
    enum Kind { Pictures, Sound };
    CProxyTask(OrvanAV::CTaskManager* manager, Kind kind, const CString& source, int stream)
        : WriterTask(manager), m_kind(kind), m_source(source), m_stream(stream) {}

    bool IsEqual(const CTask& other) const override;
    bool IsLong() const override { return m_kind == Pictures; }

private:
    CString GetText() const override;
    bool StartWriter(std::unique_ptr<OrvanAV::FilmWriter>& writer, Listener listener) override;
    void OnWritten() override;
    void TellOfFailure(const CString& text) const override;
    bool ConfirmCancel() const override;

    const Kind m_kind;
    const CString m_source;
    const int m_stream;
    CString m_path; // of the new file
    OrvanAV::CProxyManager::FileTime m_sourceTime;
};
