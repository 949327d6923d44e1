#include "engine/capture/TapePrinter.h"

#include "engine/capture/CaptureLog.h"
#include "engine/foundation/DVPacks.h"
#include "platform/base/Translation.h"
#include "platform/base/Wait.h"
#include "platform/common/KnownFiles.h"
#include "platform/media/PacketReader.h"

#include <algorithm>
#include <thread>

namespace OrvanAV {

namespace {

const std::atomic<bool> goOn = false; // for readers that could be stopped
constexpr std::size_t PacketSize = 188;
constexpr BYTE PacketStart = 0x47;

std::vector<BYTE> MakeEmptyPacket() {
    std::vector<BYTE> packet{PacketStart, 0x1F, 0xFF, 0x10}; // and what follows does not matter
    packet.resize(PacketSize, 0xFF);
    return packet;
}

} // namespace

// --- The file --------------------------------------------------------------------------------------------------------
std::shared_ptr<CTapePrinter::Film> CTapePrinter::OpenFile(const CString& path) {
    const KnownFiles::Answer found = KnownFiles::Ask(path);
    if (found.state == KnownFiles::Silent) {
        m_reason = GetReasonOfDrive();
        return nullptr;
    }
    const auto film = std::make_shared<Film>();
    film->size = static_cast<std::int64_t>(found.status.m_size);
    if (m_kind == TapeKind::Dv) {
        const std::shared_ptr<PacketReader> file = PacketReader::Open(path, 0, goOn, m_reason);
        film->read = [file](Block& block) {
            const std::span<const BYTE> frame = file->Read();
            block.assign(frame.begin(), frame.end());
            const bool isWhole = block.size() == GetDVFrameSize(true) || block.size() == GetDVFrameSize(false);
            return isWhole                 ? MediaResult::Done
                   : file->HasReadErrors() ? MediaResult::Unreadable
                                           : MediaResult::NothingThere; // the last frame may be cut
        };
        return file && file->IsDV() ? film : nullptr;
    }
    const auto file = std::make_shared<CFile>();
    CFileException error;
    if (!file->Open(path, CFile::modeRead | CFile::shareDenyWrite, &error)) {
        error.GetErrorMessage(m_reason);
        return nullptr;
    }
    film->read = [file](Block& block) {
        block.resize(PacketSize);
        try {
            const bool isWhole = file->Read(block.data(), PacketSize) == PacketSize && block[0] == PacketStart;
            return isWhole ? MediaResult::Done : MediaResult::NothingThere;
        } catch (CFileException* const failed) {
            failed->Delete();
            return MediaResult::Unreadable;
        }
    };
    return film;
}

void CTapePrinter::ReadAhead(Film& film, std::size_t most) {
    std::int64_t missing = film.size;
    MediaResult result = MediaResult::Done;
    for (Block block; (result = film.read(block)) == MediaResult::Done;) {
        missing -= static_cast<std::int64_t>(block.size());
        std::unique_lock lock(film.lock);
        film.hasRoom.wait(lock, [&] { return film.ready.size() < most || !film.isWanted; });
        if (!film.isWanted) {
            return;
        }
        film.ready.push_back(std::move(block));
    }
    const std::int64_t mostOfItself = (1 << 20) + film.size / 100;
    film.isCut = result == MediaResult::Unreadable || missing > mostOfItself;
    const std::lock_guard lock(film.lock);
    film.isRead = true;
}

// --- The tape --------------------------------------------------------------------------------------------------------
bool CTapePrinter::Start(const CString& path, int preRollSeconds) {
    constexpr int EmptyPackets = 25'000'000 / 8 / PacketSize; // a second
    constexpr int LeadOutSeconds = 2;
    Stop();
    m_reason.Empty();
    m_film = OpenFile(path);
    Block first;
    const MediaResult result = m_film ? m_film->read(first) : MediaResult::NothingThere;
    if (result != MediaResult::Done) {
        if (m_reason.IsEmpty()) {
            m_reason = result == MediaResult::Unreadable
                           ? GetReasonOfDrive()
                           : Translated(u"There is nothing in this file that a tape can hold.");
        }
        return false;
    }
    const bool isPal = first.size() == GetDVFrameSize(true);
    const int blocks = m_kind == TapeKind::Hdv ? EmptyPackets : isPal ? 25 : 30;
    m_leadIn = preRollSeconds * blocks;
    m_leadOut = LeadOutSeconds * blocks;
    m_current = first;
    Stand();
    m_place = m_current.size();
    m_film->ready.push_back(std::move(first));
    m_sent = m_certain = 0;
    m_holes = 0;
    m_hasEnded = m_isInHole = m_hasRecorded = false;
    m_recorded = m_fed = GetTickCount();
    m_timeCode.Empty();
    m_timeSteps = 0;
    m_isRunning = true;
    const std::size_t second = m_kind == TapeKind::Dv ? 30 : 20'000; // blocks, about
    std::thread([film = m_film, second] { ReadAhead(*film, second); }).detach();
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
        m_isRunning = false;
        const std::lock_guard lock(m_film->lock);
        m_film->isWanted = false;
        m_film->hasRoom.notify_one();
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
    constexpr DWORD LongestStart = 10'000, LongestDoubt = 1'500; // milliseconds: decks miss a question now and then
    constexpr DWORD LongestHole = 10'000;
    if (!m_isRunning) {
        return;
    }
    if (Records(state)) {
        m_recorded = GetTickCount();
        m_hasRecorded = true;
        m_certain = m_sent;
        if (m_hasEnded ? m_film->isCut.load() : GetTickCount() - m_fed > LongestHole) {
            Fail(Translated(u"The rest of the file cannot be read. Is its drive still connected?"));
        } else if (m_hasEnded) {
            Stop();
        }
    } else if (GetTickCount() - m_recorded > (m_hasRecorded ? LongestDoubt : LongestStart)) {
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
    constexpr double NearlyAll = 0.999;
    const std::int64_t size = m_film ? m_film->size : 0;
    const double part = static_cast<double>(m_sent) / static_cast<double>(std::max<std::int64_t>(size, 1));
    return m_hasEnded ? 1 : std::min(part, NearlyAll);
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
        m_fed = GetTickCount();
        return;
    }
    const std::lock_guard lock(m_film->lock);
    if (!m_film->ready.empty()) {
        m_current = std::move(m_film->ready.front());
        m_film->ready.pop_front();
        m_fed = GetTickCount();
        m_sent += static_cast<std::int64_t>(m_current.size());
        if (m_listener) {
            m_listener(m_current);
        }
        m_isInHole = false;
        m_film->hasRoom.notify_one();
        return;
    }
    Stand();
    if (!m_film->isRead) {
        m_holes += !std::exchange(m_isInHole, true);
    } else if (--m_leadOut <= 0) {
        m_hasEnded = true;
    }
}

} // namespace OrvanAV
