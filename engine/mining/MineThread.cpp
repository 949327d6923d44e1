#include "engine/mining/MineThread.h"

#include "engine/mining/FileMiners.h"
#include "engine/mining/FormatMiner.h"
#include "engine/mining/ReaderPool.h"

namespace OrvanAV {
namespace {

using namespace std::chrono_literals;

constexpr auto Unused = 30s, UnusedAfterFilm = 1s;
constexpr auto ToEnd = 5s; // for miners that are told to
constexpr std::size_t UsualMiners = 32;
constexpr int ClosingRounds = 6; // what miners have open they give back, and then it is closed

} // namespace

CMineThread::~CMineThread() {
    Abort();
    WaitUntilFinished();
}

void CMineThread::DispatchRequest(const MineRequestPtr& request) {
    const std::lock_guard lock(m_lock);
    if (m_ended) {
        return; // it has been answered
    }
    for (auto miner = m_miners.begin(); miner != m_miners.end(); ++miner) {
        if ((*miner)->CanMine(*request) && (*miner)->AddRequest(request)) {
            m_miners.splice(m_miners.begin(), m_miners, miner);
            return;
        }
    }
    if (m_miners.size() >= UsualMiners) {
        const auto idle = std::find_if(m_miners.rbegin(), m_miners.rend(),
                                       [](const auto& miner) { return miner->GetIdleTime() > 0s; });
        if (idle != m_miners.rend()) {
            (*idle)->Stop();
            m_miners.erase(std::next(idle).base());
        }
    }
    m_miners.push_front(CreateMiner(*request));
    m_miners.front()->AddRequest(request);
    m_miners.front()->Start();
}

std::shared_ptr<CMiner> CMineThread::CreateMiner(const CBaseRequest& request) {
    const CMineRequestTarget& target = request.GetTarget();
    if (target.GetType() == CMineRequestTarget::Formats) {
        return std::make_shared<FormatMiner>(m_provider, request);
    }
    if (target.GetType() == CMineRequestTarget::Audio) {
        return std::make_shared<AudioMiner>(m_provider, request);
    }
    if (static_cast<const CVideoRequestTarget&>(target).GetStreamInfo().IsStatic()) {
        return std::make_shared<StillMiner>(m_provider, request, m_allocator);
    }
    return std::make_shared<VideoMiner>(m_provider, request, m_allocator);
}

void CMineThread::EndMiners(const Miners& miners, CMiner::Clock::duration patience) {
    std::vector<MineRequestPtr> others;
    for (const auto& miner : miners) { // all are told before any is waited for
        const std::vector<MineRequestPtr> waiting = miner->Abort();
        others.insert(others.end(), waiting.begin(), waiting.end());
    }
    const auto latest = CMiner::Clock::now() + patience;
    for (const auto& miner : miners) {
        if (!miner->WaitUntilFinished(latest)) {
            miner->Abandon();
        }
    }
    for (const MineRequestPtr& request : others) {
        DispatchRequest(request);
    }
}

void CMineThread::CloseStream(const CMineRequestTarget& target, std::uint32_t tag) {
    const std::lock_guard lock(m_lock);
    const auto found = std::ranges::find_if(m_miners, [&](const auto& miner) { return miner->Serves(target, tag); });
    if (found != m_miners.end()) {
        (*found)->Retire();
    }
}

void CMineThread::CloseUnused() {
    m_closingRounds = ClosingRounds;
}

void CMineThread::StopFile(const CString& fileName) {
    Miners stopped;
    {
        const std::lock_guard lock(m_lock);
        for (auto miner = m_miners.begin(); miner != m_miners.end();) {
            const auto current = miner++;
            if ((*current)->IsMiningFile(fileName)) {
                stopped.splice(stopped.end(), m_miners, current);
            }
        }
    }
    EndMiners(stopped, ToEnd);
    ReaderPool::Get().Close(fileName);
    StreamScan::Release(fileName);
}

void CMineThread::End() {
    m_provider->Close();
    Miners miners;
    {
        const std::lock_guard lock(m_lock);
        m_ended = true;
        miners.swap(m_miners);
    }
    EndMiners(miners, ToEnd);
    ReaderPool::Get().CloseUnused(0s);
    StreamScan::Release();
    Abort();
    WaitUntilFinished();
}

void CMineThread::Go() {
    while (WaitForSingleObject(GetExitEvent(), 1000) == WAIT_TIMEOUT) {
        const auto unused = m_closingRounds > 0 ? UnusedAfterFilm : Unused;
        if (m_closingRounds == ClosingRounds) {
            StreamScan::Release(); // or its long files would be read to their ends
        }
        m_closingRounds -= m_closingRounds > 0;
        LookAfterMiners(unused);
        ReaderPool::Get().CloseUnused(unused);
    }
}

void CMineThread::LookAfterMiners(CMiner::Clock::duration unused) {
    Miners ended;
    std::vector<MineRequestPtr> delayed;
    {
        const std::lock_guard lock(m_lock);
        for (auto miner = m_miners.begin(); miner != m_miners.end();) {
            const auto current = miner++;
            std::ranges::copy((*current)->HandOver(), std::back_inserter(delayed));
            if ((*current)->IsHanging() || (*current)->GetIdleTime() > unused) {
                ended.splice(ended.end(), m_miners, current);
            }
        }
    }
    EndMiners(ended, 0s);
    for (const MineRequestPtr& request : delayed) {
        DispatchRequest(request);
    }
}

} // namespace OrvanAV
