#include "engine/mining/ReaderPool.h"

#include "engine/foundation/MediaUtilities.h"
#include "engine/foundation/MemBlock.h"
#include "platform/common/KnownFiles.h"

#include <algorithm>
#include <malloc.h>
#include <semaphore>
#include <thread>

namespace OrvanAV {
namespace {

constexpr std::chrono::milliseconds BetweenFrames(500); // whoever has not read for longer does not play
constexpr std::chrono::seconds AllInUse(3);
constexpr std::chrono::seconds Besides(2);  // those for small pictures stay open
constexpr std::size_t SoundBytes = 1 << 20; // what a reader of sound holds, roughly

std::counting_semaphore<> turns(std::max<int>(static_cast<int>(std::thread::hardware_concurrency()), 4));

} // namespace

ReaderPool& ReaderPool::Get() {
    static ReaderPool& pool = []() -> ReaderPool& {
        // Decoders take tables of some megabytes for every picture. As long as the system gave them fresh each time,
        // that took longer than decoding.
        mallopt(M_MMAP_THRESHOLD, 8 << 20);
        mallopt(M_TRIM_THRESHOLD, 64 << 20);
        return *new ReaderPool; // never destroyed: a miner may hang beyond main()
    }();
    return pool;
}

ReaderPool::Turn::Turn() : m_isCounted(turns.try_acquire_for(BetweenFrames)) {}
ReaderPool::Turn::~Turn() {
    if (m_isCounted) {
        turns.release();
    }
}

ReaderPool::PhotoTurn::PhotoTurn(const CSize& size, const std::atomic<int>& priority)
    : m_bytes(std::size_t{8} * static_cast<std::size_t>(size.cx) * static_cast<std::size_t>(size.cy)),
      m_priority(priority) {
    const std::lock_guard lock(Get().m_lock);
    Get().m_waitingPhotos.push_back(this);
}

ReaderPool::PhotoTurn::~PhotoTurn() {
    const std::lock_guard lock(Get().m_lock);
    Get().m_waitingPhotos.remove(this);
    Get().m_photoBytes -= m_hasBegun ? m_bytes : 0;
    Get().m_photoEnded.notify_all();
}

bool ReaderPool::PhotoTurn::Begin() {
    ReaderPool& pool = Get();
    std::unique_lock lock(pool.m_lock);
    m_hasBegun = pool.m_photoEnded.wait_for(lock, std::chrono::milliseconds(100), [&] {
        const bool hasRoom = pool.m_photoBytes == 0 || pool.m_bytes + pool.m_photoBytes + m_bytes <= pool.GetLimit();
        return hasRoom && std::ranges::none_of(pool.m_waitingPhotos, [this](const PhotoTurn* other) {
                   return other->m_priority > m_priority;
               });
    });
    if (m_hasBegun) {
        pool.m_waitingPhotos.remove(this);
        pool.m_photoBytes += m_bytes;
    }
    return m_hasBegun;
}

// The lock is held.
std::size_t ReaderPool::GetLimit() const {
    return std::min<std::size_t>(GetMemoryLimit(m_bytes), 900 << 20);
}

bool ReaderPool::IsMemoryShort() const {
    const std::lock_guard lock(m_lock);
    return m_bytes > GetLimit() / 2;
}

int ReaderPool::CountThreads(int priority, int lines) {
    constexpr int Usual = 5, ForAllBesides = 16;
    constexpr int Large = 1000; // smaller ones are decoded sooner than more threads have started
    Entries closed;
    const std::lock_guard lock(m_lock);
    const Clock::time_point now = Clock::now();
    while (m_bytes > GetLimit() / 2 && !m_entries.empty() && now - m_entries.back().lastUse > BetweenFrames) {
        m_bytes -= m_entries.back().stream->bytes;
        closed.splice(closed.end(), m_entries, std::prev(m_entries.end()));
    }
    if (m_bytes > GetLimit() / 2) {
        return 1;
    }
    return priority == 0 ? std::clamp(ForAllBesides / std::max<int>(OpenStream::besides, 1), 2, Usual)
           : priority == 2 && lines >= Large ? 8
                                             : Usual;
}

std::unique_ptr<OpenStream> ReaderPool::Take(const CMineRequestTarget& target, const void* user, int priority) {
    const std::lock_guard lock(m_lock);
    const Clock::time_point now = Clock::now();
    auto best = m_entries.end();
    for (auto entry = m_entries.begin(); entry != m_entries.end(); ++entry) {
        if (!entry->target->IsEqualStream(target) || entry->target->GetFileVersion() != target.GetFileVersion() ||
            entry->stream->isBesides != (priority == 0)) {
            continue;
        }
        if (entry->user == user) {
            best = entry;
            break;
        }
        if (now - entry->lastUse > BetweenFrames) {
            best = entry;
        }
    }
    if (best == m_entries.end()) {
        return nullptr;
    }
    std::unique_ptr<OpenStream> stream = std::move(best->stream);
    m_entries.erase(best);
    return stream;
}

// The lock is held.
void ReaderPool::Count(OpenStream& stream) {
    const std::size_t bytes = stream.stop || stream.IsOutdated() ? 0
                              : stream.video                     ? stream.video->GetMemory()
                                                                 : SoundBytes;
    m_bytes += bytes - std::exchange(stream.bytes, bytes);
}
void ReaderPool::Add(OpenStream& stream) {
    const std::lock_guard lock(m_lock);
    Count(stream);
}

void ReaderPool::GiveBack(std::unique_ptr<OpenStream> stream, const CMineRequestTarget& target, const void* user) {
    Entries closed;
    const std::lock_guard lock(m_lock);
    Count(*stream);
    if (stream->bytes > 0) {
        m_entries.push_front({std::move(stream), target.BaseClone(), user, Clock::now()});
    }
    while (m_bytes > GetLimit() && !m_entries.empty()) {
        // When all are needed again and again, closing the oldest would close each just before its turn.
        const bool areAllInUse = Clock::now() - m_entries.back().lastUse < AllInUse;
        const auto victim = areAllInUse ? m_entries.begin() : std::prev(m_entries.end());
        m_bytes -= victim->stream->bytes;
        closed.splice(closed.end(), m_entries, victim);
    }
}

template<class Condition>
ReaderPool::Entries ReaderPool::TakeIf(Condition condition) {
    const std::lock_guard lock(m_lock);
    Entries taken;
    for (auto entry = m_entries.begin(); entry != m_entries.end();) {
        const auto current = entry++;
        if (condition(*current)) {
            m_bytes -= current->stream->bytes;
            taken.splice(taken.end(), m_entries, current);
        }
    }
    return taken;
}

void ReaderPool::Close(const CString& fileName) {
    TakeIf([&](const Entry& entry) { return entry.target->GetFileName().CompareNoCase(fileName) == 0; });
}
void ReaderPool::CloseOf(const void* user) {
    TakeIf([user](const Entry& entry) { return entry.user == user; });
}
void ReaderPool::CloseUnused(Clock::duration age) {
    const Clock::time_point now = Clock::now();
    Entries closed = TakeIf([=](const Entry& entry) {
        return now - entry.lastUse >= (entry.stream->isBesides ? std::min<Clock::duration>(age, Besides) : age);
    });
    if (closed.empty()) {
        return;
    }
    std::thread closing([closed = std::move(closed)]() mutable {
        closed.clear();
        malloc_trim(0); // their tables would stay with the program, and so would their pictures
        GetMemAllocator()->Trim();
    });
    // Whoever looks after all miners must not wait for the drive of one.
    if (KnownFiles::IsAnySilent()) {
        closing.detach();
    } else {
        closing.join();
    }
}

} // namespace OrvanAV
