#include "engine/capture/TapeRecorder.h"

#include "engine/capture/CaptureLog.h"
#include "platform/base/Translation.h"
#include "platform/base/Wait.h"

namespace OrvanAV {

CTapeRecorder::CTapeRecorder(TapeKind kind, Camcorder& deck)
    : m_kind(kind), m_deck(deck),
      m_preview(kind == TapeKind::Dv ? StreamPreview::DvFrames : StreamPreview::TransportStream,
                [this](std::span<const std::int16_t> pairs, int sampleRate) {
                    m_levels.Add(pairs);
                    m_loudspeaker.Play(pairs, sampleRate);
                }) {
    TakePort();
}

void CTapeRecorder::TakePort() {
    const bool isTaken = m_deck.Receive([this](std::span<const BYTE> data, int lost) { OnData(data, lost); });
    CString line;
    line.Format(u"Open %s camcorder: %s", m_kind == TapeKind::Dv ? u"DV" : u"HDV", isTaken ? u"succeeded" : u"failed");
    CCaptureLog::Instance().Log(line, isTaken ? CCaptureLog::Detail : CCaptureLog::Event);
}

CTapeRecorder::~CTapeRecorder() {
    m_deck.Close();
    Stop();
}

// On the port's thread. Packets are small, so many of them go on together.
void CTapeRecorder::OnData(std::span<const BYTE> data, int lostPictures) {
    constexpr std::size_t EnoughPackets = 64 << 10;
    m_preview.Feed(data);
    const std::lock_guard lock(m_lock);
    m_arrival = GetTickCount();
    if (m_isRecording) {
        m_lostPictures += lostPictures;
        m_collected.insert(m_collected.end(), data.begin(), data.end());
        if (m_kind == TapeKind::Dv || m_collected.size() >= EnoughPackets) {
            PassOn();
        }
    }
}

// The lock is held.
void CTapeRecorder::PassOn() {
    constexpr std::size_t Most = 1 << 30; // bytes, while a disk stands still
    if (m_collected.empty()) {
        return;
    }
    if (m_waitingMemory > Most) {
        ++m_lostPictures;
        m_collected.clear();
    } else {
        m_waitingMemory += m_collected.size();
        m_waiting.push_back(std::make_shared<std::vector<BYTE>>(std::exchange(m_collected, {})));
        m_hasData.notify_one();
    }
}

// --- Files -----------------------------------------------------------------------------------------------------------
void CTapeRecorder::Start(CTapeCutter::NewPath newPath, std::int64_t largestFile) {
    Stop();
    {
        const std::lock_guard lock(m_lock);
        m_isRecording = true;
        m_waiting.clear(); // a disk was full
        m_waitingMemory = 0;
        m_arrival = GetTickCount(); // it needs a while to begin
        m_lostPictures = 0;
        m_reason.Empty();
    }
    LogCaptureEvent(u"Recording from tape");
    m_lastRun.reset();
    m_isWriting = true;
    m_writer = std::thread([this, newPath = std::move(newPath), largestFile] {
        WriteFiles(newPath, largestFile);
        m_isWriting = false;
    });
}

void CTapeRecorder::End() {
    const std::lock_guard lock(m_lock);
    PassOn();
    m_isRecording = false;
    m_hasData.notify_one();
}

void CTapeRecorder::Stop() {
    End();
    if (m_writer.joinable()) {
        m_writer.join();
        LogCaptureEvent(u"Stopped. Lost pictures: %d", GetLostPictures());
    }
}

void CTapeRecorder::Watch(TapeState state) {
    constexpr DWORD LongestStart = 10'000, LongestSilence = 3'000; // milliseconds
    const bool isGone = state == TapeState::Unknown;
    if (!isGone && state != TapeState::Stopped) {
        m_lastRun = GetTickCount();
        return;
    }
    {
        const std::lock_guard lock(m_lock);
        const DWORD silence = GetTickCount() - m_arrival;
        const bool isSilent = silence >= (m_path.IsEmpty() && !isGone ? LongestStart : LongestSilence);
        // Some decks go on sending the last picture.
        const bool isOver = !isGone && m_lastRun && GetTickCount() - *m_lastRun >= LongestSilence;
        if (!m_isRecording || (!isSilent && !isOver)) {
            return;
        }
    }
    EndByItself(
        isGone ? Translated(u"The camcorder does not answer any more. Was it switched off, or its cable pulled out?")
               : CString());
}

CTapeRecorder::Data CTapeRecorder::TakeNext(bool& isLate) {
    constexpr std::size_t Much = 64 << 20; // bytes
    std::unique_lock lock(m_lock);
    m_hasData.wait(lock, [this] { return !m_waiting.empty() || !m_isRecording; });
    if (m_waiting.empty()) {
        return nullptr;
    }
    const Data data = m_waiting.front();
    m_waiting.pop_front();
    isLate = m_waitingMemory > Much;
    m_waitingMemory -= data->size();
    return data;
}

void CTapeRecorder::WriteFiles(const CTapeCutter::NewPath& newPath, std::int64_t largestFile) {
    const auto takePath = [&](const CString& extension) {
        const CString path = newPath(extension);
        const std::lock_guard lock(m_lock);
        m_path = path;
        return path;
    };
    const auto onFile = [this](const CString& path) {
        const std::lock_guard lock(m_lock);
        m_files.push_back(path);
        m_path.Empty();
    };
    CTapeCutter files(m_kind, takePath, onFile, largestFile);
    bool isLate = false;
    while (const Data data = TakeNext(isLate)) {
        if (!files.Write(*data, m_isSplitByShot, isLate)) {
            EndByItself(files.GetReason());
            break;
        }
    }
    if (!files.Finish()) {
        EndByItself(files.GetReason());
    }
    const std::lock_guard lock(m_lock);
    m_path.Empty(); // also when nothing has come into it
}

void CTapeRecorder::EndByItself(const CString& reason) {
    LogCaptureEvent(u"Recording has ended: %s", reason.IsEmpty() ? CString(u"the tape is over") : reason);
    {
        const std::lock_guard lock(m_lock);
        m_reason = reason;
    }
    End();
}

bool CTapeRecorder::IsReceiving() const {
    constexpr DWORD Longest = 2'000; // milliseconds
    const std::lock_guard lock(m_lock);
    return GetTickCount() - m_arrival < Longest;
}

bool CTapeRecorder::IsRecording() const {
    const std::lock_guard lock(m_lock);
    return m_isRecording;
}

CString CTapeRecorder::GetReason() const {
    const std::lock_guard lock(m_lock);
    return m_reason;
}

bool CTapeRecorder::IsSaving() const {
    return m_isWriting && !IsRecording();
}

int CTapeRecorder::GetLostPictures() const {
    const std::lock_guard lock(m_lock);
    return m_lostPictures;
}

CString CTapeRecorder::GetPath() const {
    const std::lock_guard lock(m_lock);
    return m_path;
}

std::vector<CString> CTapeRecorder::TakeFiles() {
    const std::lock_guard lock(m_lock);
    return std::exchange(m_files, {});
}

} // namespace OrvanAV
