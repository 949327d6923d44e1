#pragma once

// The base of tasks that write a film to a file. The file is there when the task says so; of one that was cancelled or
// failed nothing is left.

#include "engine/exporting/FilmWriter.h"
#include "engine/foundation/TaskManager.h"

class WriterTask : public OrvanAV::CTaskManager::CTask {
public:
    void GetProgress(CString& text, int& percent) const override;
    bool Start() override;
    void Suspend() override;
    void Resume() override;
    void Cancel(bool ask) override;
    void OnNotify(WPARAM task, LPARAM result) override;

protected:
    using CTask::CTask;
    using Listener = OrvanAV::FilmWriter::Listener;

    virtual CString GetText() const = 0; // of what it does
    // Makes the writer and starts it. False when that refuses; without a writer there is nothing to do.
    virtual bool StartWriter(std::unique_ptr<OrvanAV::FilmWriter>& writer, Listener listener) = 0;
    virtual void OnWritten() = 0;
    virtual void OnFailed() {} // or cancelled
    virtual void TellOfFailure(const CString& text) const;
    virtual bool ConfirmCancel() const { return true; }

private:
    void Fail();

    std::unique_ptr<OrvanAV::FilmWriter> m_writer; // while it works
};
