#pragma once

// Inside this folder: reads all packets of a stream once, on a thread of its own, while others already use what it has
// found. Indexes of pictures and of sound derive from it.

#include "platform/media/AvInput.h"

#include <condition_variable>
#include <map>
#include <mutex>
#include <thread>

class StreamScan {
protected:
    StreamScan(const CString& path, int stream) : m_path(path), m_stream(stream) {}
    ~StreamScan() = default;

    void Start() { m_thread = std::thread(&StreamScan::Run, this); } // at the end of the derived constructor
    void End();                                                      // in the derived destructor
    virtual void Scan(AvInput& input, AVStream& stream) = 0;         // on the scan's own thread

    using Lock = std::unique_lock<std::mutex>;
    // Waits until the scan has come far enough, or has ended, or nobody wants the answer any more.
    template<class Condition>
    void WaitUntil(Lock& lock, const std::atomic<bool>& stop, Condition condition) {
        while (!condition() && !m_complete && !stop) {
            m_changed.wait_for(lock, std::chrono::milliseconds(20));
        }
    }

    // One scan for each stream of a file, as long as somebody holds it.
    template<class Index, class Make>
    static std::shared_ptr<Index> Share(const CString& path, const FILETIME& fileTime, int stream, Make make) {
        using Key = std::tuple<CString, std::uint64_t, int>;
        static std::mutex lock; // guards indexes
        static std::map<Key, std::weak_ptr<Index>> indexes;

        const std::lock_guard guard(lock);
        std::erase_if(indexes, [](const auto& entry) { return entry.second.expired(); });
        std::weak_ptr<Index>& known = indexes[{path, fileTime.Value(), stream}];
        std::shared_ptr<Index> index = known.lock();
        if (!index) {
            index.reset(make());
            known = index;
        }
        return index;
    }

    std::mutex m_lock; // guards m_complete and what the derived class finds
    std::condition_variable m_changed;
    bool m_complete = false;

private:
    void Run();

    const CString m_path;
    const int m_stream;
    std::atomic<bool> m_stop = false;
    std::thread m_thread;
};
