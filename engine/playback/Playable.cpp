#include "engine/playback/Playable.h"

#include <algorithm>
#include <utility>

namespace OrvanAV {

namespace {

// The thread that holds the lock may be sending a message to a window of the one that waits here.
class ObserverLock {
public:
    explicit ObserverLock(CCriticalSection& lock) : m_lock(lock) {
        while (!m_lock.TryLock()) {
            Sleep(1);
        }
    }
    ~ObserverLock() { m_lock.Unlock(); }

private:
    CCriticalSection& m_lock;
};

} // namespace

CPlayable::~CPlayable() {
    OnStateClear();
}

void CPlayable::Stop() {
    const CSingleLock lock(&m_stateLock, true);
    if (IsPausing()) {
        BeginTransition(PlayState::Stop);
        PauseToStop();
    }
}

bool CPlayable::Pause() {
    const CSingleLock lock(&m_stateLock, true);
    switch (GetState()) {
    case PlayState::Stop:
        BeginTransition(PlayState::Pause);
        return StopToPause();
    case PlayState::Play:
        BeginTransition(PlayState::Pause);
        PlayToPause();
        break;
    case PlayState::Pause:
        break;
    }
    return true;
}

bool CPlayable::Play() {
    const CSingleLock lock(&m_stateLock, true);
    if (IsPausing()) {
        BeginTransition(PlayState::Play);
        PauseToPlay();
    }
    return true;
}

bool CPlayable::SetState(PlayState state) {
    switch (state) {
    case PlayState::Stop:
        Stop();
        return true;
    case PlayState::Pause:
        return Pause();
    case PlayState::Play:
        return Play();
    }
    return false;
}

void CPlayable::BeginTransition(PlayState state) {
    const std::lock_guard lock(m_reportLock);
    m_requested = state;
    m_reached.ResetEvent();
}

PlayState CPlayable::GetState(bool* isTransitioning, DWORD ms) const {
    PlayState state;
    {
        const std::lock_guard lock(m_reportLock);
        state = m_requested;
    }
    if (isTransitioning) {
        *isTransitioning = WaitForSingleObject(m_reached, ms) != WAIT_OBJECT_0;
    }
    return state;
}

bool CPlayable::IsStateFixedAs(PlayState state) const {
    const std::lock_guard lock(m_reportLock);
    return m_requested == state && !IsTransitioning();
}

bool CPlayable::IsTransitioning() const {
    return WaitForSingleObject(m_reached, 0) != WAIT_OBJECT_0;
}

bool CPlayable::WaitForState(PlayState state, DWORD ms) {
    const DWORD start = GetTickCount();
    while (!IsStateFixedAs(state)) {
        const DWORD waited = GetTickCount() - start;
        if (waited >= ms) {
            return false;
        }
        WaitForSingleObject(m_reached, ms - waited);
        Sleep(1); // another state may have been reached, and this one be asked for next
    }
    return true;
}

void CPlayable::StartFlush() {
    const std::lock_guard lock(m_flushLock);
    if (++m_flushes == 1) {
        m_notFlushing.ResetEvent();
    }
}

void CPlayable::EndFlush() {
    const std::lock_guard lock(m_flushLock);
    if (--m_flushes == 0) {
        m_notFlushing.SetEvent();
    }
}

void CPlayable::AddObserver(PlayObserver observer, std::uintptr_t key) {
    const ObserverLock lock(m_observerLock);
    if (const Observer added{observer, key};
        std::find(m_observers.begin(), m_observers.end(), added) == m_observers.end()) {
        m_observers.push_back(added);
    }
}

void CPlayable::RemoveObserver(PlayObserver observer, std::uintptr_t key) {
    const ObserverLock lock(m_observerLock);
    std::erase(m_observers, Observer{observer, key});
}

void CPlayable::NotifyObservers(NotifyMsg message, std::int64_t value) {
    const ObserverLock lock(m_observerLock);
    for (const Observer& observer : std::vector(m_observers)) {
        if (std::find(m_observers.begin(), m_observers.end(), observer) != m_observers.end()) { // not removed meanwhile
            observer.function(this, message, value, observer.key);
        }
    }
}

bool CPlayable::DoState(PlayState state) {
    OnStateClear();
    std::vector<Kernel::CPtr<CPlayable>> children;
    for (int i = 0; i < GetChildObjectCount(); ++i) {
        children.emplace_back(GetChildObject(i));
    }
    {
        const std::lock_guard lock(m_reportLock);
        m_children = children;
        m_hasAsked = true;
    }
    for (CPlayable* const child : children) {
        child->AddObserver(&S_OnChildStateChange, reinterpret_cast<std::uintptr_t>(this));
        child->SetState(state);
    }
    OnChildStateChange(); // children that were at the place already report no change
    return true;
}

bool CPlayable::ForceState(PlayState state) {
    const CSingleLock lock(&m_stateLock, true);
    BeginTransition(state);
    return DoState(state);
}

void CPlayable::OnStateClear() {
    std::vector<Kernel::CPtr<CPlayable>> children;
    {
        const std::lock_guard lock(m_reportLock);
        children.swap(m_children);
        m_hasAsked = false;
    }
    for (CPlayable* const child : children) {
        child->RemoveObserver(&S_OnChildStateChange, reinterpret_cast<std::uintptr_t>(this));
    }
}

void CPlayable::S_OnChildStateChange(CPlayable*, NotifyMsg message, std::int64_t, std::uintptr_t key) {
    if (message == NotifyMsg::StateReached) {
        reinterpret_cast<CPlayable*>(key)->OnChildStateChange();
    }
}

// The children are asked, not counted: reports may come late, or not at all.
void CPlayable::OnChildStateChange() {
    PlayState state;
    {
        const std::lock_guard lock(m_reportLock);
        state = m_requested;
        if (!m_hasAsked || !IsTransitioning() ||
            !std::all_of(m_children.begin(), m_children.end(),
                         [=](CPlayable* child) { return child->IsStateFixedAs(state); })) {
            return;
        }
    }
    OnStateChange(state);
}

void CPlayable::SetReached(PlayState state) {
    const std::lock_guard lock(m_reportLock);
    if (state == m_requested) { // else it is a late report
        m_reached.SetEvent();
    }
}

void CPlayable::OnStateChange(PlayState state) {
    SetReached(state);
    NotifyObservers(NotifyMsg::StateReached, static_cast<std::int64_t>(state));
}

CPlayableThread::~CPlayableThread() {
    EndThread();
}

bool CPlayableThread::InitInstance() {
    OCWorkerThread::InitInstance();
    OnStateChange(PlayState::Pause);
    return true;
}

int CPlayableThread::ExitInstance() {
    const int result = OCWorkerThread::ExitInstance();
    OnStateChange(PlayState::Stop);
    return result;
}

void CPlayableThread::EndThread() {
    Abort();
    WaitUntilFinished();
}

} // namespace OrvanAV
