#include "engine/capture/TapePrinter.h"

#include "platform/base/File.h"
#include "platform/media/PacketReader.h"

#include <algorithm>

namespace OrvanAV {

namespace {

const std::atomic<bool> goOn = false; // for readers that could be stopped
constexpr std::size_t packetSize = 188;
constexpr BYTE packetStart = 0x47;
constexpr BYTE emptyPacket[] = {packetStart, 0x1F, 0xFF, 0x10}; // and what follows does not matter

} // namespace

// --- The file --------------------------------------------------------------------------------------------------------
CTapePrinter::Reader CTapePrinter::OpenFile(const CString& path) {
    if (m_kind == TapeKind::Dv) {
        const std::shared_ptr<PacketReader> file = PacketReader::Open(path, 0, goOn, m_reason);
        const auto read = [file](Block& block) {
            const std::span<const BYTE> frame = file->Read();
            block.assign(frame.begin(), frame.end());
            return !block.empty();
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
        return file->Read(block.data(), packetSize) == packetSize && block[0] == packetStart;
    };
}

void CTapePrinter::ReadAhead(const Reader& read) {
    const std::size_t most = m_kind == TapeKind::Dv ? 30 : 20'000; // blocks of about a second
    for (Block block; m_isRunning && read(block);) {
        std::unique_lock lock(m_lock);
        m_hasRoom.wait(lock, [&] { return m_ready.size() < most || !m_isRunning; });
        m_ready.push_back(std::move(block));
    }
    const std::lock_guard lock(m_lock);
    m_isRead = true;
}

// --- The tape --------------------------------------------------------------------------------------------------------
bool CTapePrinter::Start(const CString& path, int preRollSeconds) {
    Stop();
    const Reader read = OpenFile(path);
    CFileStatus status;
    Block first;
    if (!read || !CFile::GetStatus(path, status) || !read(first)) {
        if (m_reason.IsEmpty()) {
            m_reason = u"There is nothing in this file that a tape can hold.";
        }
        return false;
    }
    m_fileSize = static_cast<std::int64_t>(status.m_size);
    const bool isPal = first.size() == 144'000;
    m_heldFrames = m_kind == TapeKind::Dv ? preRollSeconds * (isPal ? 25 : 30) : 0;
    m_current = std::move(first);
    m_place = 0;
    m_sent = 0;
    m_hasEnded = m_isRead = false;
    m_isRunning = true;
    m_reader = std::thread([this, read] { ReadAhead(read); });
    if (!m_deck->Send(isPal, [this](std::span<BYTE> data) { return Feed(data); })) {
        Stop();
        m_reason = u"The camcorder does not take the film. Is it in VCR mode, with a tape that can be recorded?";
        return false;
    }
    m_deck->Do(Camcorder::Command::Record);
    return true;
}

void CTapePrinter::Stop() {
    if (m_isRunning) {
        m_deck->Do(Camcorder::Command::Stop);
        m_deck->Close();
        const std::lock_guard lock(m_lock);
        m_isRunning = false;
        m_ready.clear();
        m_hasRoom.notify_one();
    }
    if (m_reader.joinable()) {
        m_reader.join();
    }
}

double CTapePrinter::GetPart() const {
    return std::min(static_cast<double>(m_sent) / static_cast<double>(std::max<std::int64_t>(m_fileSize, 1)), 1.0);
}

bool CTapePrinter::Feed(std::span<BYTE> data) {
    if (m_place == m_current.size()) {
        TakeNext();
    }
    std::copy_n(m_current.begin() + static_cast<std::ptrdiff_t>(m_place), data.size(), data.begin());
    m_place += data.size();
    return true; // after the end the last frame stands until the tape is stopped
}

// The tape runs on when nothing is ready: then it gets the frame before once more, or an empty packet.
void CTapePrinter::TakeNext() {
    m_place = 0;
    if (m_heldFrames > 0) {
        --m_heldFrames;
        return;
    }
    const std::lock_guard lock(m_lock);
    if (!m_ready.empty()) {
        m_sent += static_cast<std::int64_t>(m_current.size());
        m_current = std::move(m_ready.front());
        m_ready.pop_front();
        m_hasRoom.notify_one();
        return;
    }
    m_hasEnded = m_isRead;
    if (m_kind == TapeKind::Hdv) {
        std::ranges::copy(emptyPacket, m_current.begin());
    }
}

} // namespace OrvanAV
