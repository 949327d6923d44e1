#include "platform/discs/DiscTask.h"

#include "platform/base/Messages.h"
#include "platform/base/Path.h"
#include "platform/base/Translation.h"
#include "platform/base/Wait.h"
#include "platform/common/FileName.h"

#include <algorithm>
#include <cstdlib>
#include <utility>

using OrvanBurnAS::CProgressInfo;

namespace {

constexpr DWORD PostEvery = 500; // ms, while the percentage stands still

// Before that, an estimate of the time that remains would jump about.
constexpr DWORD LeastTime = 2'000;
constexpr double LeastPercent = 2;

CString Explain(const std::string& program, const CString& complaint) {
    if (complaint.Find(u"Input/output error") >= 0) {
        return Translated(u"The disc could not be put together: the hard disk reports an error.");
    }
    for (const char16_t* const sign : {u"No space left on device", u"File too large", u"writing data"}) {
        if (complaint.Find(sign) >= 0) {
            return Translated(u"The hard disk is full: there is no room to put the disc together.");
        }
    }
    return complaint.IsEmpty()
               ? FormatTranslated(u"The disc could not be put together. %s broke off.", CString::FromUtf8(program))
               : FormatTranslated(u"The disc could not be put together. %s says: %s", CString::FromUtf8(program),
                                  complaint);
}

} // namespace

void PostProgress(HWND window, const CProgressInfo& info) {
    auto posted = std::make_unique<CProgressInfo>(info);
    if (PostMessage(window, CProgressInfo::Message, 0, reinterpret_cast<LPARAM>(posted.get()))) {
        posted.release(); // now the receiver's
    }
}

DiscTask::DiscTask(HWND window, std::shared_ptr<const std::atomic<bool>> isStopped, const CString& logPath)
    : m_window(window), m_isStopped(std::move(isStopped)), m_begin(GetTickCount()) {
    if (!logPath.IsEmpty()) {
        m_log.Open(logPath, CFile::modeCreate | CFile::modeNoTruncate | CFile::modeWrite | CFile::shareDenyNone);
    }
    if (m_log.IsOpen()) {
        m_log.SeekToEnd();
    }
}

void DiscTask::CheckStopped() const {
    if (*m_isStopped) {
        throw DiscFailure{Translated(u"It was stopped.")};
    }
}

void DiscTask::Log(const CString& line) {
    if (m_log.IsOpen()) {
        m_log.WriteString(line + u"\n");
    }
}

// --- Progress --------------------------------------------------------------------------------------------------------
void DiscTask::BeginStep(const CString& message, int endPercent) {
    Log(message);
    m_message = message;
    m_stepBegin = std::exchange(m_stepEnd, endPercent);
    m_percent = -1;
    SetProgress(0);
}

void DiscTask::SetProgress(double share) {
    CheckStopped();
    ShowProgress(share);
}

void DiscTask::ShowProgress(double share) {
    const double percent = m_stepBegin + std::clamp(share, 0.0, 1.0) * (m_stepEnd - m_stepBegin);
    const DWORD now = GetTickCount(), elapsed = now - m_begin;
    if (static_cast<int>(percent) == m_percent && now - m_postTime < PostEvery) {
        return;
    }
    m_percent = static_cast<int>(percent);
    m_postTime = now;
    const bool isKnown = elapsed >= LeastTime && percent >= LeastPercent;
    PostProgress(m_window,
                 {.percent = m_percent,
                  .secondsRemaining = isKnown ? static_cast<int>(elapsed * (100 - percent) / percent / 1'000) : -1,
                  .message = m_message});
}

// --- Drives that do not answer ---------------------------------------------------------------------------------------
CString NoAnswer() {
    return Translated(u"The drive does not answer any more. Is it still connected?");
}

void DiscTask::ShowSilence() const {
    PostProgress(m_window, {.percent = std::max(m_percent.load(), 0), .message = NoAnswer()});
}

void DiscTask::GiveUp() {
    const std::lock_guard lock(m_ownerLock);
    m_isGivenUp = true;
}

bool DiscTask::AskOwner(const std::function<bool()>& work) {
    const std::lock_guard lock(m_ownerLock);
    return !m_isGivenUp && work();
}

// --- Programs --------------------------------------------------------------------------------------------------------
void DiscTask::Run(const ChildCommand& command, const std::function<void(const CString&)>& onLine) {
    CChildProcess child;
    Start(child, command);
    Finish(child, command.program, onLine);
}

void DiscTask::Start(CChildProcess& child, const ChildCommand& command) {
    CheckStopped();
    Log(CString::FromUtf8(command.program));
    if (!child.Start(command)) {
        throw DiscFailure{FormatTranslated(u"The program \"%s\" is needed for this, but could not be started.",
                                           CString::FromUtf8(command.program))};
    }
}

void DiscTask::Finish(CChildProcess& child, const std::string& program,
                      const std::function<void(const CString&)>& onLine) {
    CString complaint;
    const auto listen = [&](const CString& line) {
        Log(line);
        if (line.Find(u"ERR") >= 0 || complaint.Find(u"ERR") < 0) {
            complaint = line;
        }
        if (onLine) {
            onLine(line);
        }
    };
    while (!child.Wait(100, listen)) {
        CheckStopped();
    }
    if (child.GetExitCode() != 0) {
        throw DiscFailure{Explain(program, complaint)};
    }
}

// --- Room to work ----------------------------------------------------------------------------------------------------
TemporaryFolder::TemporaryFolder(const CString& parent, const CString& name) {
    std::string path = ToNative(OCFileName::Join(parent, name + u"-XXXXXX"));
    if (!mkdtemp(path.data())) {
        throw DiscFailure{FormatTranslated(u"Nothing can be written to the folder \"%s\".", parent)};
    }
    m_path = FromNative(path);
}

TemporaryFolder::~TemporaryFolder() {
    OCFileName::DeleteDirectory(m_path);
}

CString TemporaryFolder::GetPath(const CString& name) const {
    return OCFileName::Join(m_path, name);
}
