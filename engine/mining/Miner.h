#pragma once

// Reads one stream of a file, for the requests of one tag, on a thread of its own. The thread holds the miner: one that
// hangs, in a file of a lost network, may be left alone and goes when it wakes.

#include "engine/mining/MineProvider.h"

#include <chrono>
#include <condition_variable>
#include <deque>

namespace OrvanAV {

// In a tag: somebody is shown this picture until the exact one is there, and does not wait for a long file to be read.
inline constexpr std::uint32_t AtAGlance = 0x8000'0000;

class CMiner : public std::enable_shared_from_this<CMiner> {
public:
    using Clock = std::chrono::steady_clock;

    CMiner(std::shared_ptr<MineProvider> provider, const CBaseRequest& first)
        : m_provider(std::move(provider)), m_baseTarget(first.GetTarget().BaseClone()), m_tag(first.GetTag()) {}
    virtual ~CMiner() = default;
    void Start();

    virtual bool CanMine(const CBaseRequest& request) const;
    bool Serves(const CMineRequestTarget& target, std::uint32_t tag) const;
    bool AddRequest(const MineRequestPtr& request);   // false when it was told to stop
    bool IsMiningFile(const CString& fileName) const; // at this moment, or the last one
    Clock::duration GetIdleTime() const;              // 0 while there is work
    bool IsHanging() const;                           // in one request, for which nothing more comes from its file
    // This miner is held up: the requests that others should serve now. None where only this one can read the stream.
    virtual std::vector<MineRequestPtr> HandOver() { return {}; }

    void Stop();   // once its requests are done
    void Retire(); // the same, and the file that it has read is closed
    // At once. Its requests fail; those that only waited behind another file's are handed back.
    std::vector<MineRequestPtr> Abort();
    bool WaitUntilFinished(Clock::time_point latest) const;
    void Abandon(); // after Abort: answers in place of a thread that hangs

protected:
    virtual void Mine(const MineRequestPtr& request) = 0;
    // Called while there is nothing to do. False when there is nothing to prepare either.
    virtual bool ReadAhead() { return false; }

    bool IsHeldUp() const; // by a drive that gives nothing for a moment
    void NoteProgress();   // whoever waits for others is not held up by a drive
    std::vector<MineRequestPtr> TakeWaiting();
    void Deliver(const MineRequestPtr& request, HRESULT result, const MineData& data = nullptr, std::size_t bytes = 0) {
        m_provider->Deliver(request, result, data, bytes);
    }
    MineProvider& GetProvider() const { return *m_provider; }
    const std::atomic<bool>& GetAbortFlag() const { return m_aborted; }
    // A flag that Abort sets too; null: none.
    void SetInterrupt(std::atomic<bool>* flag);
    const CMineRequestTarget& GetBaseTarget() const { return *m_baseTarget; } // of the first request

private:
    void Go();
    void TryToMine(const MineRequestPtr& request);
    MineRequestPtr WaitForRequest(); // null: it is time to end
    void Fail(const MineRequestPtr& request);
    const CString& GetCurrentFile() const; // the lock is held
    Clock::duration GetSilence() const;    // of the file that is read; 0 while there is none

    const std::shared_ptr<MineProvider> m_provider;
    const std::unique_ptr<CMineRequestTarget> m_baseTarget;
    const std::uint32_t m_tag;
    std::atomic<bool> m_aborted = false;
    std::atomic<bool> m_isRetired = false;

    mutable std::mutex m_lock; // guards everything below
    mutable std::condition_variable m_changed;
    std::deque<MineRequestPtr> m_queue;
    MineRequestPtr m_current;
    Clock::time_point m_since = Clock::now(); // of the current request, or of the end of the last one
    std::atomic<bool>* m_interrupt = nullptr;
    bool m_stopped = false;
    bool m_finished = false;
    MineRequestPtr m_abandoned; // was answered by others
};

} // namespace OrvanAV
