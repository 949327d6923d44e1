#include "engine/servers/WaveformFileWriter.h"

#include "engine/mining/LateFiles.h"
#include "engine/servers/SoundRange.h"
#include "engine/servers/WaveformFile.h"
#include "engine/servers/WaveformServer.h"
#include "platform/base/Messages.h"

namespace OrvanAV {

CWaveformFileWriter::CWaveformFileWriter(RenderServices& engine, CWaveformServer& server)
    : m_engine(engine), m_server(server) {
    SetThreadPriority(THREAD_PRIORITY_BELOW_NORMAL);
}

CWaveformFileWriter::~CWaveformFileWriter() {
    Exit();
    WaitUntilFinished();
}

void CWaveformFileWriter::Exit() {
    Abort();
    std::deque<Entry> dropped;
    {
        const CSingleLock lock(&m_lock, true);
        m_hasEnded = true;
        dropped.swap(m_queue);
    }
    for (const Entry& entry : dropped) {
        Report(entry, false);
    }
}

// --- What is to be made ----------------------------------------------------------------------------------------------
bool CWaveformFileWriter::AddFile(const CString& path, CWaveformTaskNotify* notify) {
    const CSingleLock lock(&m_lock, true);
    if (m_hasEnded || std::ranges::count(m_queue, path, &Entry::path) != 0) {
        return false;
    }
    m_queue.push_back({path, notify});
    m_changed.SetEvent();
    return true;
}

void CWaveformFileWriter::MarkFailed(const CString& path) {
    const std::uint32_t hash = CWaveformServer::GetHash(path).value_or(0);
    std::optional<Entry> dropped;
    {
        const CSingleLock lock(&m_lock, true);
        m_failed[path] = hash;
        if (const auto entry = std::ranges::find(m_queue, path, &Entry::path); entry != m_queue.end()) {
            dropped = *entry;
            m_queue.erase(entry);
        }
    }
    m_changed.SetEvent(); // wakes the writer, which may be waiting to go on with this file
    if (dropped) {
        Report(*dropped, false);
    }
}

void CWaveformFileWriter::ClearFailed(const CString& path) {
    const CSingleLock lock(&m_lock, true);
    m_failed.erase(path);
}

bool CWaveformFileWriter::IsFailed(const CString& path) const {
    const CSingleLock lock(&m_lock, true);
    const auto failed = m_failed.find(path);
    return failed != m_failed.end() && failed->second == CWaveformServer::GetHash(path).value_or(0);
}

// --- How far it has come ---------------------------------------------------------------------------------------------
void CWaveformFileWriter::SetNotifyWnd(HWND window, UINT message) {
    const CSingleLock lock(&m_lock, true);
    m_window = window;
    m_message = message;
}

void CWaveformFileWriter::GetProgress(CString& path, int& percent) const {
    const CSingleLock lock(&m_lock, true);
    path = m_current;
    percent = m_percent;
}

void CWaveformFileWriter::SetProgress(const CString& path, int percent) {
    const CSingleLock lock(&m_lock, true);
    if (m_window && (path != m_current || percent != m_percent)) {
        PostMessage(m_window, m_message);
    }
    m_current = path;
    m_percent = percent;
}

void CWaveformFileWriter::Report(const Entry& entry, bool created) {
    m_server.NotifyCreatedFile(entry.path, created);
    if (entry.notify) {
        entry.notify->OnWaveformFile(entry.path, created);
    }
}

// --- Its thread ------------------------------------------------------------------------------------------------------
void CWaveformFileWriter::Go() {
    const HANDLE events[] = {GetExitEvent(), m_changed};
    do {
        while (const std::optional<Entry> entry = TakeNext()) {
            const bool created = MakeFile(entry->path);
            SetProgress({}, 0);
            if (!created && !LateFiles::IsLate(entry->path)) {
                MarkFailed(entry->path);
            }
            Report(*entry, created);
        }
    } while (WaitForMultipleObjects(2, events, INFINITE) != WAIT_OBJECT_0);
}

std::optional<CWaveformFileWriter::Entry> CWaveformFileWriter::TakeNext() {
    const CSingleLock lock(&m_lock, true);
    if (m_queue.empty()) {
        return std::nullopt;
    }
    const Entry entry = m_queue.front();
    m_queue.pop_front();
    return entry;
}

bool CWaveformFileWriter::MayGoOn(const CString& path) {
    const HANDLE events[] = {GetExitEvent(), m_runs, m_changed};
    while (!IsAborted() && !IsFailed(path)) {
        if (WaitForMultipleObjects(3, events, INFINITE) == WAIT_OBJECT_0 + 1) {
            return true;
        }
    }
    return false;
}

bool CWaveformFileWriter::MakeFile(const CString& path) {
    constexpr int SamplesAtOnce = 81'920;
    const CString peakPath = CWaveformServer::GetWaveformFilePath(path); // as the file is before it is read
    const SoundStream stream = FindSound(m_engine, path);
    if (peakPath.IsEmpty() || !stream.info) {
        return false;
    }
    CWaveformFileBuilder peaks(stream.info->GetPCMFormat().GetChannelCount());
    const std::int64_t length = stream.info->GetSampleCount();
    for (std::int64_t position = 0; position < length;) {
        SetProgress(path, static_cast<int>(position * 100 / length));
        const std::int64_t end = std::min(position + SamplesAtOnce, length);
        Kernel::CPtr<CAudioBuffer> sound;
        const CmdResult result = MayGoOn(path) ? ReadSound(sound, m_engine, path, stream, CTRange(position, end),
                                                           GetExitEvent(), ReadingOrder::NobodyWaits)
                                               : CmdFailed;
        if (result == CmdFailed || (result == CmdNotReady && LateFiles::IsLate(path))) { // others may be awake
            return false;
        }
        if (result == CmdDone) { // what did not come in time is asked for again
            peaks.Add(*sound);
            position = end;
        }
    }
    return peaks.Save(peakPath);
}

} // namespace OrvanAV
