#pragma once

// Open files, lent to miners. Many clips of a film come from one file, each with a miner of its own: they take over
// what others have opened and no longer use. One account for the whole process: when readers hold too much memory,
// those that nobody has used for longest are closed. Any thread may call it.

#include "engine/mining/MineRequest.h"
#include "platform/media/SoundReader.h"
#include "platform/media/VideoReader.h"

#include <chrono>
#include <condition_variable>
#include <list>
#include <mutex>

namespace OrvanAV {

struct OpenStream { // one of the two readers is there
    explicit OpenStream(int priority) : isBesides(priority == 0) { besides += isBesides; }
    ~OpenStream() { besides -= isBesides; }

    bool IsOutdated() const { // see StreamScan
        return video ? video->GetIndex().IsOutdated() : sound && sound->GetIndex().IsOutdated();
    }

    std::atomic<bool> stop = false;
    std::unique_ptr<VideoReader> video;
    std::unique_ptr<SoundReader> sound;
    std::size_t bytes = 0; // as the pool counts it

    const bool isBesides; // for small pictures of clips, not for the film
    static inline std::atomic<int> besides = 0;
};

class ReaderPool {
public:
    using Clock = std::chrono::steady_clock;
    static ReaderPool& Get();

    // Held while a reader is used. More at once than there are processors would only need more memory; but those that
    // wait long, for a slow disk, do not keep others from working.
    class Turn {
    public:
        Turn();
        ~Turn();

    private:
        const bool m_isCounted;
    };

    // Held while a photo is decoded, which takes much more memory than a picture of a film. Large ones wait for each
    // other, and those of the film come first.
    class PhotoTurn {
    public:
        PhotoTurn(const CSize& size, const std::atomic<int>& priority);
        PhotoTurn(const PhotoTurn&) = delete;
        PhotoTurn& operator=(const PhotoTurn&) = delete;
        ~PhotoTurn();
        bool Begin(); // false: not yet, after a moment

    private:
        const std::size_t m_bytes;
        const std::atomic<int>& m_priority;
        bool m_hasBegun = false;
    };

    // The one that the user gave back last, or one that nobody has used for a moment. Null: a new one is needed. The
    // film and small pictures have readers of their own, or each would lose the other's place.
    std::unique_ptr<OpenStream> Take(const CMineRequestTarget& target, const void* user, int priority);
    void Add(OpenStream& stream); // the new one, to the account
    void GiveBack(std::unique_ptr<OpenStream> stream, const CMineRequestTarget& target, const void* user);

    // What is not lent: of one file, of one user, or what has not been used for so long.
    void Close(const CString& fileName);
    void CloseOf(const void* user);
    void CloseUnused(Clock::duration age); // those for small pictures much sooner

    bool IsMemoryShort() const; // a good half is in use
    // For a decoder of pictures with so many lines. Each thread holds pictures of its own: before there is memory for
    // one alone, readers that nobody uses are closed.
    int CountThreads(int priority, int lines);

private:
    struct Entry {
        std::unique_ptr<OpenStream> stream;
        std::unique_ptr<CMineRequestTarget> target;
        const void* user;
        Clock::time_point lastUse;
    };
    using Entries = std::list<Entry>;
    std::size_t GetLimit() const; // for all of them, by what the machine has free
    void Count(OpenStream& stream);
    template<class Condition>
    Entries TakeIf(Condition condition); // closing takes time, so it is done without the lock

    mutable std::mutex m_lock;    // guards everything below
    Entries m_entries;            // the one used last comes first
    std::size_t m_bytes = 0;      // of all readers, also of those that are lent
    std::size_t m_photoBytes = 0; // of all photos that are decoded at this moment
    std::list<const PhotoTurn*> m_waitingPhotos;
    std::condition_variable m_photoEnded;
};

} // namespace OrvanAV
