#pragma once

// Records a file on a camcorder's tape: AVI files of DV frames with their sound, or transport streams. The bus asks for
// data thousands of times a second and never waits, so a second of them is kept ready. Owner's thread.

#include "platform/devices/Camcorder.h"

#include <atomic>
#include <condition_variable>
#include <deque>
#include <mutex>
#include <thread>
#include <vector>

namespace OrvanAV {

class CTapePrinter {
public:
    CTapePrinter(TapeKind kind, std::unique_ptr<Camcorder> deck) : m_kind(kind), m_deck(std::move(deck)) {}
    ~CTapePrinter() { Stop(); }

    Camcorder& GetDeck() { return *m_deck; }

    // The tape needs some seconds to get going, and gets the first frame meanwhile. False: see GetReason.
    bool Start(const CString& path, int preRollSeconds);
    void Stop(); // the tape too
    bool IsRunning() const { return m_isRunning && !m_hasEnded; }
    double GetPart() const; // that is on the tape, from 0 to 1
    const CString& GetReason() const { return m_reason; }

private:
    using Block = std::vector<BYTE>;            // a frame, or a packet
    using Reader = std::function<bool(Block&)>; // false at the end of the file

    Reader OpenFile(const CString& path);
    void ReadAhead(const Reader& read);
    bool Feed(std::span<BYTE> data); // on the port's thread
    void TakeNext();

    const TapeKind m_kind;
    const std::unique_ptr<Camcorder> m_deck;
    CString m_reason;
    std::int64_t m_fileSize = 0;
    std::atomic<bool> m_isRunning = false, m_hasEnded = false;
    std::atomic<std::int64_t> m_sent = 0; // bytes

    // Of the port's thread.
    Block m_current;
    std::size_t m_place = 0; // in it
    std::int64_t m_heldFrames = 0;

    std::mutex m_lock; // guards what follows
    std::condition_variable m_hasRoom;
    std::deque<Block> m_ready;
    bool m_isRead = false; // the whole file

    std::thread m_reader;
};

} // namespace OrvanAV
