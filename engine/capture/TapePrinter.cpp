#include "engine/capture/TapePrinter.h"

#include "engine/capture/CaptureLog.h"
#include "engine/foundation/DVPacks.h"
#include "platform/base/Translation.h"
#include "platform/base/Wait.h"
#include "platform/common/ReadWhole.h"
#include "platform/media/PacketReader.h"

#include <algorithm>

namespace OrvanAV {

namespace {

const std::atomic<bool> goOn = false; // for readers that could be stopped
constexpr std::size_t packetSize = 188;
constexpr BYTE packetStart = 0x47;

std::vector<BYTE> MakeEmptyPacket() {
    std::vector<BYTE> packet{packetStart, 0x1F, 0xFF, 0x10}; // and what follows does not matter
    packet.resize(packetSize, 0xFF);
    return packet;
}

} // namespace

// --- The file --------------------------------------------------------------------------------------------------------
CTapePrinter::Reader CTapePrinter::OpenFile(const CString& path) {
    if (m_kind == TapeKind::Dv) {
        const std::shared_ptr<PacketReader> file = PacketReader::Open(path, 0, goOn, m_reason);
        const auto read = [file](Block& block) {
            const std::span<const BYTE> frame = file->Read();
            block.assign(frame.begin(), frame.end());
            return block.size() == GetDVFrameSize(true) || block.size() == GetDVFrameSize(false); // the last may be cut
        };
        return file && file->IsDV() ? Reader(read) : Reader();
    }
    const auto file = std::make_shared<CFile>();
    CFileException error;
    if (!file->Open(path, CFile::modeRead | CFile::shareDenyWrite, &error)) {
        error.GetErrorMessage(m_reason);
        return {};
    }
    return [file](Block& block) {
        block.resize(packetSize);
        return ReadWhole(*file, block.data(), packetSize) && block[0] == packetStart;
    };
}

void CTapePrinter::ReadAhead(const Reader& read) {
    const std::size_t most = m_kind == TapeKind::Dv ? 30 : 20'000; // blocks of about a second
    std::int64_t missing = m_fileSize;
    for (Block block; m_isRunning && read(block);) {
        missing -= static_cast<std::int64_t>(block.size());
        std::unique_lock lock(m_lock);
        m_hasRoom.wait(lock, [&] { return m_ready.size() < most || !m_isRunning; });
        m_ready.push_back(std::move(block));
    }
    m_isCut = missing > (1 << 20) + m_fileSize / 100; // no file says more of itself
    const std::lock_guard lock(m_lock);
    m_isRead = true;
}

// --- The tape --------------------------------------------------------------------------------------------------------
bool CTapePrinter::Start(const CString& path, int preRollSeconds) {
    constexpr int emptyPackets = 25'000'000 / 8 / packetSize; // a second
    constexpr int leadOutSeconds = 2;
    Stop();
    m_reason.Empty();
    const Reader read = OpenFile(path);
    CFileStatus status;
    Block first;
    if (!read || !CFile::GetStatus(path, status) || !read(first)) {
        if (m_reason.IsEmpty()) {
            m_reason = Translated(u"There is nothing in this file that a tape can hold.");
        }
        return false;
    }
    m_fileSize = static_cast<std::int64_t>(status.m_size);
    const bool isPal = first.size() == GetDVFrameSize(true);
    const int blocks = m_kind == TapeKind::Hdv ? emptyPackets : isPal ? 25 : 30;
    m_leadIn = preRollSeconds * blocks;
    m_leadOut = leadOutSeconds * blocks;
    m_current = first;
    Stand();
    m_place = m_current.size();
    m_ready.clear();
    m_ready.push_back(std::move(first));
    m_sent = m_certain = 0;
    m_holes = 0;
    m_hasEnded = m_isRead = m_isCut = m_isInHole = m_hasRecorded = false;
    m_recorded = GetTickCount();
    m_timeCode.Empty();
    m_timeSteps = 0;
    m_isRunning = true;
    m_reader = std::thread([this, read] { ReadAhead(read); });
    const bool isTaken = m_deck.Send(isPal, [this](std::span<BYTE> data) { return Feed(data); });
    LogCaptureEvent(u"Write %s to tape: %s", path, isTaken ? u"begun" : u"refused");
    if (!isTaken) {
        Stop();
        m_reason =
            Translated(u"The camcorder does not take the film. Is it in VCR mode, with a tape that can be recorded?");
        return false;
    }
    m_deck.Do(Camcorder::Command::Record);
    return true;
}

void CTapePrinter::Stop() {
    if (m_isRunning) {
        m_deck.Do(Camcorder::Command::Stop);
        m_deck.Close();
        const std::lock_guard lock(m_lock);
        m_isRunning = false;
        m_ready.clear();
        m_hasRoom.notify_one();
    }
    if (m_reader.joinable()) {
        m_reader.join();
        LogCaptureEvent(u"Written to tape: %d MB, holes: %d", m_sent >> 20, m_holes.load());
    }
}

// Some decks never say that they record, but the time of their tape runs. It also does for a moment while a tape stops.
bool CTapePrinter::Records(TapeState state) {
    if (state != TapeState::Stopped && state != TapeState::Unknown) {
        return state == TapeState::Recording;
    }
    const CString before = std::exchange(m_timeCode, m_deck.GetTimeCode());
    const bool runs = !before.IsEmpty() && !m_timeCode.IsEmpty() && m_timeCode != before;
    m_timeSteps = runs ? m_timeSteps + 1 : 0;
    return m_timeSteps >= (m_hasRecorded ? 1 : 3);
}

void CTapePrinter::Watch(TapeState state) {
    constexpr DWORD longestStart = 10'000, longestDoubt = 1'500; // milliseconds: decks miss a question now and then
    if (!m_isRunning) {
        return;
    }
    if (Records(state)) {
        m_recorded = GetTickCount();
        m_hasRecorded = true;
        m_certain = m_sent;
        if (m_hasEnded && m_isCut) {
            Fail(Translated(u"The rest of the file cannot be read. Is its drive still connected?"));
        } else if (m_hasEnded) {
            Stop();
        }
    } else if (GetTickCount() - m_recorded > (m_hasRecorded ? longestDoubt : longestStart)) {
        Fail(state == TapeState::Unknown ? Translated(u"The camcorder does not answer any more.")
             : m_hasRecorded             ? Translated(u"The tape has stopped. Is it at its end?")
                                         : Translated(u"The tape does not record. Is it protected?"));
        m_sent = m_certain;
    }
}

void CTapePrinter::Fail(const CString& reason) {
    Stop(); // until then the port goes on counting
    m_hasEnded = false;
    m_reason = reason;
    LogCaptureEvent(u"Writing to tape has failed: %s", reason);
}

double CTapePrinter::GetPart() const {
    constexpr double nearlyAll = 0.999;
    const double part = static_cast<double>(m_sent) / static_cast<double>(std::max<std::int64_t>(m_fileSize, 1));
    return m_hasEnded ? 1 : std::min(part, nearlyAll);
}

bool CTapePrinter::Feed(std::span<BYTE> data) {
    if (m_place == m_current.size()) {
        TakeNext();
    }
    std::copy_n(m_current.begin() + static_cast<std::ptrdiff_t>(m_place), data.size(), data.begin());
    m_place += data.size();
    return true; // after the end the last frame stands until the tape is stopped
}

// The sound of a frame that comes again and again would buzz.
void CTapePrinter::Stand() {
    if (m_kind == TapeKind::Dv) {
        DVMute(m_current.data(), m_current.size() == GetDVFrameSize(true));
    } else {
        m_current = MakeEmptyPacket();
    }
}

// The tape runs on when nothing is ready: then it gets the frame before once more, or an empty packet.
void CTapePrinter::TakeNext() {
    m_place = 0;
    if (!m_hasRecorded || m_leadIn > 0) {
        m_leadIn -= m_hasRecorded;
        return;
    }
    const std::lock_guard lock(m_lock);
    if (!m_ready.empty()) {
        m_current = std::move(m_ready.front());
        m_ready.pop_front();
        m_sent += static_cast<std::int64_t>(m_current.size());
        if (m_listener) {
            m_listener(m_current);
        }
        m_isInHole = false;
        m_hasRoom.notify_one();
        return;
    }
    Stand();
    if (!m_isRead) {
        m_holes += !std::exchange(m_isInHole, true);
    } else if (--m_leadOut <= 0) {
        m_hasEnded = true;
    }
}

} // namespace OrvanAV
