#pragma once

// The miners of a mine: finds or makes the one for a request. Its own thread looks after them, ends those that nobody
// needs any more, and answers in place of those that hang.

#include "engine/foundation/BitmapAllocator.h"
#include "engine/mining/Miner.h"
#include "platform/common/WorkerThread.h"

namespace OrvanAV {

class CMineThread : public OCWorkerThread {
public:
    explicit CMineThread(const CBitmapAllocator& allocator) : m_allocator(allocator) {}
    ~CMineThread() override;

    MineProvider& GetProvider() const { return *m_provider; }

    void DispatchRequest(const MineRequestPtr& request);                   // any thread
    void CloseStream(const CMineRequestTarget& target, std::uint32_t tag); // any thread; returns at once
    void CloseUnused();                                                    // any thread; returns at once
    void StopFile(const CString& fileName); // any thread; when it returns nobody reads the file
    void End();                             // all requests are answered, all files closed

    void Go() override;

private:
    using Miners = std::list<std::shared_ptr<CMiner>>;
    std::shared_ptr<CMiner> CreateMiner(const CBaseRequest& request);
    void EndMiners(const Miners& miners, CMiner::Clock::duration patience);
    void LookAfterMiners(CMiner::Clock::duration unused);

    const CBitmapAllocator m_allocator;
    const std::shared_ptr<MineProvider> m_provider = std::make_shared<MineProvider>();
    std::mutex m_lock; // guards everything below
    Miners m_miners;   // the one used last comes first
    bool m_ended = false;
    std::atomic<int> m_closingRounds = 0; // in which files are closed soon
};

} // namespace OrvanAV
