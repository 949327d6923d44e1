#include "platform/media/ReadingOrder.h"

#include <algorithm>
#include <array>
#include <mutex>
#include <thread>
#include <utility>

namespace {

using namespace std::chrono_literals;
using Clock = std::chrono::steady_clock;

constexpr auto FromMemory = 300us; // a piece that took longer came from a slow drive
constexpr auto ReadsOn = 50ms;     // whoever has read from one probably wants more of it
constexpr auto LongestPause = 100ms;
constexpr auto BetweenLooks = 1ms;
// A film that plays never ends, and leaves most of its drive's time to others. So one of those that pause reads on for
// a moment, and then they pause again.
constexpr auto Interlude = 25ms;
constexpr auto BetweenInterludes = 75ms;

struct Readers {
    std::atomic<Clock::time_point> busyUntil;
    std::atomic<std::thread::id> last;
};
std::array<Readers, ReadingOrder::PictureAlone - ReadingOrder::NobodyWaits + 1> readers; // by rank

thread_local const std::atomic<int>* ownRank = nullptr;

Readers& GetReaders(int rank) {
    return readers.at(static_cast<std::size_t>(rank - ReadingOrder::NobodyWaits));
}

bool IsBusy(int rank) {
    return GetReaders(rank).busyUntil.load() > Clock::now();
}

struct {
    std::mutex lock; // guards what follows
    std::thread::id reader;
    Clock::time_point end;
} interlude;

bool HasInterlude(int rank) { // this thread
    const std::lock_guard lock(interlude.lock);
    const auto now = Clock::now();
    const int patience = std::max(ReadingOrder::Film - rank, 1); // higher ranks come first
    if (now > interlude.end + patience * BetweenInterludes && !IsBusy(ReadingOrder::PictureAlone)) {
        interlude.reader = std::this_thread::get_id();
        interlude.end = now + Interlude;
    }
    return now < interlude.end && interlude.reader == std::this_thread::get_id();
}

bool IsTurnOfOthers(int rank) {
    for (int above = rank + 1; above <= ReadingOrder::PictureAlone; ++above) {
        if (IsBusy(above)) {
            return true;
        }
    }
    return rank == ReadingOrder::NobodyWaits && IsBusy(rank) && GetReaders(rank).last != std::this_thread::get_id();
}

} // namespace

ReadingOrder::ReadingOrder(const std::atomic<int>& rank) : m_outer(std::exchange(ownRank, &rank)) {}
ReadingOrder::~ReadingOrder() {
    ownRank = m_outer;
}
int ReadingOrder::GetRank() {
    return ownRank ? ownRank->load() : Usual;
}

ReadingOrder::Turn::Turn(const std::atomic<bool>& stop) : m_rank(GetRank()) {
    const auto latest = Clock::now() + LongestPause;
    m_isOwn = !IsTurnOfOthers(m_rank);
    while (!m_isOwn && !HasInterlude(m_rank) && !stop && Clock::now() < latest) {
        std::this_thread::sleep_for(BetweenLooks);
        m_isOwn = !IsTurnOfOthers(m_rank);
    }
    m_begin = Clock::now();
}
ReadingOrder::Turn::~Turn() {
    const bool goesOn = m_isOwn || m_rank != NobodyWaits; // or else several such readers would hold up each other
    if (const auto end = Clock::now(); goesOn && end - m_begin > FromMemory) {
        GetReaders(m_rank).busyUntil = end + ReadsOn;
        GetReaders(m_rank).last = std::this_thread::get_id();
    }
}
