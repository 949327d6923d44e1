#include "app/program/WriterTask.h"

#include "platform/windows/MessageBox.h"

using namespace OrvanAV;

void WriterTask::GetProgress(CString& text, int& percent) const {
    text = GetText();
    percent = m_writer ? m_writer->GetProgress() : 0;
}

bool WriterTask::Start() {
    SetStarted();
    const bool isStarted =
        StartWriter(m_writer, [this](HRESULT result) { m_manager->Notify(GetId(), static_cast<LPARAM>(result)); });
    if (!isStarted && m_writer) {
        Fail();
    }
    return isStarted;
}

// It may have ended or been cancelled a moment ago.
void WriterTask::Suspend() {
    if (m_writer) {
        m_writer->Suspend();
    }
}
void WriterTask::Resume() {
    if (m_writer) {
        m_writer->Resume();
    }
}

void WriterTask::Cancel(bool ask) {
    if (!m_writer || (ask && !ConfirmCancel()) || !m_writer) { // it may have ended during the question
        return;
    }
    m_writer = nullptr;
    OnFailed();
    Done();
}

void WriterTask::OnNotify(WPARAM task, LPARAM result) {
    if (task != GetId() || !m_writer) { // of a task that was cancelled
        return;
    }
    if (FAILED(static_cast<HRESULT>(result))) {
        Fail();
    } else {
        m_writer = nullptr;
        OnWritten();
    }
    Done();
}

void WriterTask::Fail() {
    const CString reason = m_writer->GetReason();
    m_writer = nullptr;
    OnFailed();
    TellOfFailure(GetText() + u"\n\n" + reason);
}

void WriterTask::TellOfFailure(const CString& text) const {
    AfxMessageBox(text, MB_ICONWARNING);
}
