#pragma once

// Records a file on a camcorder's tape: AVI files of DV frames with their sound, or transport streams. The bus asks for
// data thousands of times a second and never waits, so a second of them is kept ready. Owner's thread.
//
//   tape   | it gets going | the film            | what is still on its way gets there |
//   sent   | first frame   | one after the other | last frame                          |
//
// Frames that stand are silent. In a transport stream empty packets take their place.

#include "platform/devices/Camcorder.h"
#include "platform/media/MediaResult.h"

#include <atomic>
#include <condition_variable>
#include <deque>
#include <mutex>
#include <vector>

namespace OrvanAV {

class CTapePrinter {
public:
    // Gets what goes on the tape, on the port's thread.
    using Listener = std::function<void(std::span<const BYTE> data)>;

    CTapePrinter(TapeKind kind, Camcorder& deck, Listener listener = {})
        : m_kind(kind), m_deck(deck), m_listener(std::move(listener)) {}
    ~CTapePrinter() { Stop(); }

    // The film begins so many seconds after the tape was seen to record. False: see GetReason.
    bool Start(const CString& path, int preRollSeconds);
    void Stop(); // the tape too
    // To be told twice a second what the deck does. Ends it all when the film is on the tape, or when the tape does not
    // record any more.
    void Watch(TapeState state);
    bool IsRunning() const { return m_isRunning; }
    double GetPart() const;                  // of the film that is on the tape, from 0 to 1: not before all of it is
    int GetHoles() const { return m_holes; } // where the disk was too slow, and the tape ran on
    const CString& GetReason() const { return m_reason; } // why it has ended early; empty: it has not

private:
    using Block = std::vector<BYTE>; // a frame, or a packet
    // Of the thread that reads the file. It may wait for a drive longer than anybody waits for the thread.
    struct Film {
        std::function<MediaResult(Block&)> read; // the next one
        std::int64_t size = 0;
        std::atomic<bool> isCut = false; // it could not be read to its end
        std::mutex lock;                 // guards what follows
        std::condition_variable hasRoom;
        std::deque<Block> ready;
        bool isWanted = true;
        bool isRead = false; // to its end
    };

    std::shared_ptr<Film> OpenFile(const CString& path);
    static void ReadAhead(Film& film, std::size_t most);
    bool Records(TapeState state);
    void Fail(const CString& reason);
    bool Feed(std::span<BYTE> data); // on the port's thread
    void TakeNext();
    void Stand();

    const TapeKind m_kind;
    Camcorder& m_deck;
    const Listener m_listener;
    CString m_reason;
    std::shared_ptr<Film> m_film;
    std::int64_t m_certain = 0; // bytes that had been sent while the tape was seen to record
    DWORD m_recorded = 0;       // when the tape was seen to record
    CString m_timeCode;         // moves while the deck records; for decks that don't report it
    int m_timeSteps = 0;        // how often it has gone on without a break
    std::atomic<bool> m_hasRecorded = false, m_isRunning = false, m_hasEnded = false;
    std::atomic<std::int64_t> m_sent = 0; // bytes
    std::atomic<int> m_holes = 0;
    std::atomic<DWORD> m_fed = 0; // when the tape last got what it should

    // Of the port's thread.
    Block m_current;
    std::size_t m_place = 0;         // in it
    int m_leadIn = 0, m_leadOut = 0; // blocks before and after the film that are still to come
    bool m_isInHole = false;
};

} // namespace OrvanAV
