#pragma once

// Makes the peak files of media files (WaveformFile.h), one at a time, on a thread of its own. The waveform server asks
// for them; a program with a queue of background tasks stands between the two, so that the user sees the work, and it
// can be held and cancelled. Any thread may call.

#include "platform/base/String.h"
#include "platform/common/WorkerThread.h"

#include <deque>
#include <map>
#include <optional>

namespace OrvanAV {

class CWaveformServer;
class RenderServices;

class CWaveformTaskNotify {
public:
    // Once for each file that was added, on any thread.
    virtual void OnWaveformFile(const CString& path, bool created) = 0;

protected:
    ~CWaveformTaskNotify() = default;
};

class CWaveformFileWriter : public OCWorkerThread {
public:
    CWaveformFileWriter(RenderServices& engine, CWaveformServer& server);
    ~CWaveformFileWriter() override;

    bool AddFile(const CString& path, CWaveformTaskNotify* notify); // false: it waits already, or the writer has ended
    void Pause() { m_runs.ResetEvent(); }                           // within a moment
    void Resume() { m_runs.SetEvent(); }

    // A media file that has failed, or was cancelled, gets no peak file until it changes or the mark is cleared.
    void MarkFailed(const CString& path);
    void ClearFailed(const CString& path);
    bool IsFailed(const CString& path) const;

    void SetNotifyWnd(HWND window, UINT message);        // is posted when the progress changes
    void GetProgress(CString& path, int& percent) const; // no path: it does nothing

    void Exit(); // returns at once; nothing is made any more
    void Go() override;

private:
    struct Entry {
        CString path;
        CWaveformTaskNotify* notify; // or null
    };

    std::optional<Entry> TakeNext();
    bool MakeFile(const CString& path);
    bool MayGoOn(const CString& path); // waits while it is paused
    void SetProgress(const CString& path, int percent);
    void Report(const Entry& entry, bool created);

    RenderServices& m_engine;
    CWaveformServer& m_server;
    CEvent m_changed; // the queue, or what has failed
    CEvent m_runs{true, true};

    mutable CCriticalSection m_lock; // guards what follows
    std::deque<Entry> m_queue;
    std::map<CString, std::uint32_t> m_failed; // with their hashes at the time
    bool m_hasEnded = false;
    HWND m_window = nullptr;
    UINT m_message = 0;
    CString m_current;
    int m_percent = 0;
};

} // namespace OrvanAV
