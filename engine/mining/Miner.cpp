#include "engine/mining/Miner.h"

#include "engine/mining/ReaderPool.h"
#include "platform/base/Exceptions.h"
#include "platform/common/KnownFiles.h"
#include "platform/media/ReadingOrder.h"

#include <algorithm>

namespace OrvanAV {

void CMiner::Start() {
    std::thread([self = shared_from_this()] { self->Go(); }).detach();
}

bool CMiner::CanMine(const CBaseRequest& request) const {
    return Serves(request.GetTarget(), request.GetTag());
}
bool CMiner::Serves(const CMineRequestTarget& target, std::uint32_t tag) const {
    return !m_isRetired && ((tag ^ m_tag) & ~AtAGlance) == 0 && m_baseTarget->IsEqualStream(target) &&
           m_baseTarget->IsEqualFormat(target);
}

const CString& CMiner::GetCurrentFile() const {
    return (m_current ? m_current->GetTarget() : *m_baseTarget).GetFileName();
}
bool CMiner::IsMiningFile(const CString& fileName) const {
    const std::lock_guard lock(m_lock);
    return GetCurrentFile().CompareNoCase(fileName) == 0;
}

bool CMiner::AddRequest(const MineRequestPtr& request) {
    const std::lock_guard lock(m_lock);
    if (m_stopped) {
        return false;
    }
    m_queue.push_back(request);
    m_changed.notify_all();
    return true;
}

CMiner::Clock::duration CMiner::GetIdleTime() const {
    const std::lock_guard lock(m_lock);
    return m_current || !m_queue.empty() ? Clock::duration::zero() : Clock::now() - m_since;
}
CMiner::Clock::duration CMiner::GetSilence() const {
    const std::lock_guard lock(m_lock);
    return m_current ? Clock::now() - std::max(m_since, KnownFiles::GetLastData(GetCurrentFile()))
                     : Clock::duration::zero();
}
bool CMiner::IsHanging() const {
    // Whoever watches a film rather misses a picture.
    const bool isPatient = GetBaseTarget().GetType() == CMineRequestTarget::Formats || m_provider->GetOptions().isExact;
    return GetSilence() > (isPatient ? std::chrono::seconds(30) : std::chrono::seconds(10));
}
bool CMiner::IsHeldUp() const {
    return GetSilence() > std::chrono::seconds(1);
}
void CMiner::NoteProgress() {
    const std::lock_guard lock(m_lock);
    m_since = Clock::now();
}
std::vector<MineRequestPtr> CMiner::TakeWaiting() {
    const std::lock_guard lock(m_lock);
    std::vector<MineRequestPtr> waiting(m_queue.begin(), m_queue.end());
    m_queue.clear();
    return waiting;
}

void CMiner::SetInterrupt(std::atomic<bool>* flag) {
    const std::lock_guard lock(m_lock);
    m_interrupt = flag;
    if (m_interrupt && m_aborted) {
        *m_interrupt = true;
    }
}

// --- Ending ----------------------------------------------------------------------------------------------------------

void CMiner::Stop() {
    const std::lock_guard lock(m_lock);
    m_stopped = true;
    m_changed.notify_all();
}

void CMiner::Retire() {
    m_isRetired = true;
    Stop();
}

std::vector<MineRequestPtr> CMiner::Abort() {
    std::vector<MineRequestPtr> waiting;
    CString fileName;
    {
        const std::lock_guard lock(m_lock);
        m_stopped = true;
        m_aborted = true;
        if (m_interrupt) {
            *m_interrupt = true;
        }
        waiting.assign(m_queue.begin(), m_queue.end());
        m_queue.clear();
        fileName = GetCurrentFile();
        m_changed.notify_all();
    }
    const auto ofThisFile = std::partition(waiting.begin(), waiting.end(), [&](const MineRequestPtr& request) {
        return request->GetTarget().GetFileName() != fileName;
    });
    std::for_each(ofThisFile, waiting.end(), [this](const MineRequestPtr& request) { Fail(request); });
    waiting.erase(ofThisFile, waiting.end());
    return waiting;
}

void CMiner::Abandon() {
    MineRequestPtr current;
    {
        const std::lock_guard lock(m_lock);
        current = m_current;
    }
    if (!current) {
        return;
    }
    // Whoever asks for the file while the thread hangs in it would wait as long again.
    m_provider->StopFile(current->GetTarget().GetFileName());
    std::unique_lock lock(m_lock);
    const bool hasWoken = m_finished;
    m_abandoned = hasWoken ? nullptr : current;
    lock.unlock();
    if (hasWoken) {
        m_provider->StartFile(current->GetTarget().GetFileName());
    }
    Fail(current);
}

void CMiner::Fail(const MineRequestPtr& request) {
    Deliver(request, MineResult_Unreadable);
}

bool CMiner::WaitUntilFinished(Clock::time_point latest) const {
    std::unique_lock lock(m_lock);
    return m_changed.wait_until(lock, latest, [this] { return m_finished; });
}

// --- The thread ------------------------------------------------------------------------------------------------------

// A damaged file can claim more than there is memory for.
void CMiner::TryToMine(const MineRequestPtr& request) {
    static const std::atomic<int> last = ReadingOrder::NobodyWaits;
    const ReadingOrder rank(m_provider->GetOptions().isAwaited ? request->GetPriority() : last);
    HRESULT result = E_FAIL;
    try {
        return Mine(request);
    } catch (const std::bad_alloc&) {
        result = E_OUTOFMEMORY;
    } catch (const std::exception&) {
    } catch (CException* const error) {
        error->Delete();
    }
    Deliver(request, result);
}

void CMiner::Go() {
    while (const MineRequestPtr request = WaitForRequest()) {
        if (m_provider->IsWanted(request)) {
            TryToMine(request);
        }
    }
    if (m_isRetired) {
        ReaderPool::Get().CloseOf(this);
    }
    std::unique_lock lock(m_lock);
    while (const MineRequestPtr abandoned = std::exchange(m_abandoned, nullptr)) {
        lock.unlock();
        m_provider->StartFile(abandoned->GetTarget().GetFileName());
        lock.lock();
    }
    m_finished = true;
    m_changed.notify_all();
}

MineRequestPtr CMiner::WaitForRequest() {
    std::unique_lock lock(m_lock);
    m_current = nullptr;
    m_since = Clock::now();
    while (m_queue.empty() && !m_stopped) {
        lock.unlock();
        const bool hasMore = ReadAhead();
        lock.lock();
        if (!hasMore) {
            m_changed.wait(lock, [this] { return !m_queue.empty() || m_stopped; });
        }
    }
    if (m_aborted || m_queue.empty()) {
        return nullptr;
    }
    const auto priorityOf = [](const MineRequestPtr& request) { return request->GetPriority().load(); };
    const auto next = std::ranges::max_element(m_queue, {}, priorityOf); // the first of them
    m_current = *next;
    m_queue.erase(next);
    m_since = Clock::now();
    return m_current;
}

} // namespace OrvanAV
