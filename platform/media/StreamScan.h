#pragma once

// Reads all packets of a stream once, on a thread of its own, while others already use what it has found. Indexes of
// pictures and of sound derive from it.

#include "platform/base/File.h"
#include "platform/media/AvInput.h"
#include "platform/media/IndexStore.h"
#include "platform/media/ReadingOrder.h"

#include <algorithm>
#include <condition_variable>
#include <map>
#include <mutex>
#include <thread>

class StreamScan {
public:
    int GetPercent(); // how much of the file is read
    bool Save();      // for later runs; that of a long file is saved by itself. Only when the scan is complete.
    // Why nothing follows: NothingThere at the end of the file, Unreadable when the drive gave an error on the way.
    // Such a scan is used, but not kept, and after some seconds it is time for another one, which may get further.
    MediaResult GetEnd() const;
    bool IsOutdated() const;

    // The last ones stay when nobody holds them, so that long files are read to their end. This gives up those of a
    // file, or without a path all.
    static void Release(const CString& path = {});

protected:
    StreamScan(const IndexName& name, AvInput::Purpose purpose) : m_name(name), m_purpose(purpose) {}
    virtual ~StreamScan() = default;

    void Start() { m_thread = std::thread(&StreamScan::Run, this); } // at the end of the derived constructor
    void End();                                                      // in the derived destructor
    virtual void Scan(AvInput& input, AVStream& stream) = 0;         // on the scan's own thread
    virtual void Serialize(CArchive& archive) = 0;                   // what was found; the lock is held
    virtual void Clear() = 0;                                        // after reading it has failed; the lock is held

    using Lock = std::unique_lock<std::mutex>;
    using Clock = std::chrono::steady_clock;
    static constexpr std::chrono::milliseconds Patience{300}; // most scans are done sooner than another way is found
    Clock::duration GetAge() const { return Clock::now() - m_begun; }
    // Waits until the scan has come far enough, or has ended, or nobody wants the answer any more.
    template<class Condition>
    void WaitUntil(Lock& lock, const std::atomic<bool>& stop, Condition condition) {
        while (!condition() && !m_complete && !stop) {
            m_rank = std::max<int>(m_rank, ReadingOrder::GetRank()); // again and again: several may wait
            m_changed.wait_for(lock, std::chrono::milliseconds(20));
        }
        m_rank = ReadingOrder::NobodyWaits;
    }

    // One scan for each stream of a file.
    template<class Index, class Make>
    static std::shared_ptr<Index> Share(const CString& path, const CFileStatus& file, int stream, Make make) {
        using Key = std::tuple<CString, std::uint64_t, ULONGLONG, int>;
        static std::mutex lock; // guards indexes
        // Never destroyed: a miner may hang beyond main().
        static auto& indexes = *new std::map<Key, std::weak_ptr<Index>>;

        std::shared_ptr<Index> index;
        {
            const std::lock_guard guard(lock);
            std::erase_if(indexes, [](const auto& entry) { return entry.second.expired(); });
            std::weak_ptr<Index>& known = indexes[{path, file.m_mtime.Value(), file.m_size, stream}];
            index = known.lock();
            if (!index || index->IsOutdated()) {
                index.reset(make());
                known = index;
            }
        }
        Hold(index);
        return index;
    }

    std::mutex m_lock; // guards m_complete and what the derived class finds
    std::condition_variable m_changed;
    bool m_complete = false;
    std::int64_t m_position = 0; // of the last packet in the file

private:
    static void Hold(const std::shared_ptr<StreamScan>& scan);
    void Run();
    bool Load();
    void Complete();

    const IndexName m_name;
    const AvInput::Purpose m_purpose;
    const Clock::time_point m_begun = Clock::now();
    std::int64_t m_fileSize = 0;             // guarded by m_lock
    std::atomic<Clock::time_point> m_failed; // its drive; never: 0
    std::atomic<bool> m_stop = false;
    std::atomic<int> m_rank = ReadingOrder::NobodyWaits; // the highest of those who wait
    std::thread m_thread;
};
