#pragma once

// A text file beside the recordings, one for each day, for whoever looks into a recording that failed. Any thread.
// Details stay in it only if something has happened, too.

#include "platform/base/File.h"

#include <atomic>
#include <mutex>

namespace OrvanAV {

class CCaptureLog {
public:
    static CCaptureLog& Instance();

    void Initialise(const CString& folder, const CString& prefix); // "folder/prefix20240131.log"
    void StartLogging();
    void StopLogging();
    enum Kind { Event, Detail };
    void Log(const CString& line, Kind kind = Event); // on the disk at once; nothing while it is stopped
    void Close();
    bool IsLogging() const { return m_isLogging; }

private:
    std::mutex m_lock; // guards what follows
    CString m_folder, m_prefix;
    CStdioFile m_file;
    ULONGLONG m_before = 0; // its size when it was opened
    bool m_hasEvents = false;
    std::atomic<bool> m_isLogging = false;
};

template<class... Values>
void LogCaptureEvent(const char16_t* pattern, const Values&... values) {
    if (CCaptureLog::Instance().IsLogging()) {
        CString line;
        line.Format(pattern, values...);
        CCaptureLog::Instance().Log(line);
    }
}

} // namespace OrvanAV
