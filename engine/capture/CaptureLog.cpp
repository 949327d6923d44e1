#include "engine/capture/CaptureLog.h"

#include "platform/base/Path.h"
#include "platform/common/FileName.h"

namespace OrvanAV {

CCaptureLog& CCaptureLog::Instance() {
    static CCaptureLog log;
    return log;
}

void CCaptureLog::Initialise(const CString& folder, const CString& prefix) {
    Close();
    const std::lock_guard lock(m_lock);
    m_folder = folder;
    m_prefix = prefix;
}

void CCaptureLog::StartLogging() {
    {
        const std::lock_guard lock(m_lock);
        if (!m_file.IsOpen()) {
            const CString name = m_prefix + CTime::GetCurrentTime().Format(u"%Y%m%d") + u".log";
            if (m_folder.IsEmpty() || m_prefix.IsEmpty() ||
                !m_file.Open(OCFileName::Join(m_folder, name), CFile::modeCreate | CFile::modeNoTruncate |
                                                                   CFile::modeReadWrite | CFile::shareExclusive)) {
                return;
            }
            m_before = m_file.SeekToEnd();
            m_hasEvents = false;
        }
        m_isLogging = true;
    }
    Log(u"********** Start Logging **********", Detail);
}

void CCaptureLog::StopLogging() {
    Log(u"********** Stop Logging **********", Detail);
    m_isLogging = false;
}

void CCaptureLog::Log(const CString& line, Kind kind) {
    const std::lock_guard lock(m_lock);
    if (m_isLogging && m_file.IsOpen()) {
        m_hasEvents |= kind == Event;
        try {
            m_file.WriteString(line + u"\n");
        } catch (CFileException* exception) { // a full disk ends the log, not the recording
            exception->Delete();
            m_isLogging = false;
        }
    }
}

void CCaptureLog::Close() {
    const std::lock_guard lock(m_lock);
    if (!m_file.IsOpen()) {
        return;
    }
    const CString path = m_file.GetFilePath();
    try {
        if (!m_hasEvents) {
            m_file.SetLength(m_before);
        }
        m_file.Close();
    } catch (CFileException* exception) { // its drive has been pulled out
        exception->Delete();
        m_file.Abort();
    }
    if (!m_hasEvents && m_before == 0) {
        DeleteFileW(path);
    }
}

} // namespace OrvanAV
