#include "engine/video/Pipeline.h"

#include "engine/foundation/RenderServices.h"
#include "engine/mining/Mine.h"
#include "platform/base/Path.h"
#include "platform/base/Wait.h"

#include <algorithm>
#include <omp.h>

namespace OrvanAV {

CPipeline::~CPipeline() {
    Stop();
}

void CPipeline::Build(bool, bool) {
    Cmd::ForEachCommand<Cmd::CAVCmd>(*m_graph, [this](Cmd::CAVCmd& command) {
        command.SetMine(m_engine.GetMine());
        command.SetThreadCount(m_threadCount);
    });
}

void CPipeline::SetThreadCount(int count) {
    m_threadCount = count;
    if (m_graph) {
        Cmd::ForEachCommand<Cmd::CAVCmd>(*m_graph, [=](Cmd::CAVCmd& command) { command.SetThreadCount(count); });
    }
}

void CPipeline::Start(HANDLE wakeEvent, bool inOrder, BYTE priority, std::uint32_t tag, CHintsMap* hints) {
    {
        const CSingleLock lock(&m_lock, true);
        m_wakeEvent = wakeEvent;
        m_isOfFilm = priority > 0;
    }
    const PrefetchDescriptor descriptor{inOrder, priority, &OnCommandDone, this, tag};
    Cmd::ForEachCommand<Cmd::CAVCmd>(*m_graph,
                                     [&](Cmd::CAVCmd& command) { command.Prefetch(descriptor, m_pending, hints); });
}

// On any thread, also on the one that asks.
void CPipeline::OnCommandDone(int id, const CMineRequestTarget& target, HRESULT result, void* context,
                              CMineFeedback* feedback) {
    auto* const pipeline = static_cast<CPipeline*>(static_cast<Kernel::CRefCount*>(context));
    const bool isLost = result == MineResult_Unreadable || result == MineResult_FileChanged || result == E_OUTOFMEMORY;
    if (isLost && pipeline->m_isOfFilm) {
        pipeline->m_engine.OnUnreadableFile(target.GetFileName(), result);
    }
    if (result == MineResult_Guessed) {
        pipeline->m_isGuessed = true;
    }
    if (result < 0) {
        const CSingleLock lock(&pipeline->m_lock, true);
        pipeline->m_failedRequests.push_back(id);
    }
    --pipeline->m_pending;
    pipeline->Wake();
    const CTPos now = pipeline->m_engine.GetPlaybackTime();
    if (feedback && pipeline->m_playbackStart >= 0 && now > 0) {
        feedback->lateness = (now - pipeline->m_playbackStart).GetSamples();
    }
    pipeline->Release();
}

void CPipeline::Wake() {
    const CSingleLock lock(&m_lock, true);
    if (++m_wakes == 1 && m_wakeEvent) {
        SetEvent(m_wakeEvent);
    }
}

CmdResult CPipeline::Pull() {
    std::vector<int> failed;
    bool isWaiting;
    {
        const CSingleLock lock(&m_lock, true);
        isWaiting = m_pending > 0; // asked first: what arrives during the pull, or fails then, may come too late for it
        m_lastActivity = GetTickCount();
        if (m_wakes.exchange(0) == 0 || m_result != CmdNotReady) {
            return m_result;
        }
        if (m_wakeEvent) {
            ResetEvent(m_wakeEvent);
        }
        failed.swap(m_failedRequests);
    }
    if (!ReplaceFailedSources(failed)) {
        return m_result = CmdFailed;
    }
    if (m_isGuessed) {
        m_graph->SetCache(nullptr);
    }
    omp_set_num_threads(m_threadCount); // several pipelines run at once
    m_result = m_graph->Pull();
    if (m_result == CmdNotReady && !isWaiting) {
        m_result = CmdFailed; // nothing would ever wake it
    }
    return m_result;
}

// One damaged file must not take the others from the screen. The picture without it is not kept for later.
bool CPipeline::ReplaceFailedSources(const std::vector<int>& requests) {
    m_lacksSource = m_lacksSource || !requests.empty();
    return std::all_of(requests.begin(), requests.end(), [this](int request) {
        bool isReplaced = false;
        Cmd::ForEachCommand<Cmd::CAVCmd>(
            *m_graph, [&](Cmd::CAVCmd& command) { isReplaced = command.OnRequestFailed(request) || isReplaced; });
        m_graph->SetCache(nullptr);
        return isReplaced;
    });
}

void CPipeline::Stop() {
    {
        const CSingleLock lock(&m_lock, true);
        m_wakeEvent = nullptr;
    }
    if (m_graph) {
        Cmd::ForEachCommand<Cmd::CAVCmd>(*m_graph, [](Cmd::CAVCmd& command) { command.CancelPrefetch(); });
        m_graph = nullptr;
    }
}

void CPipeline::DescribeDot(const CString& name) const {
    m_graph->WriteDotFile(GetTempPathW() + (name.IsEmpty() ? CString(u"Graph") : name) + u".dot");
}

} // namespace OrvanAV
