#pragma once

// What takes part in playing: the engine, its clock, threads, stores and outputs. Each stands in Stop, Pause or Play
// and gets from one of the outer two to the other through Pause. A request returns at once; its state is reached later,
// often on another thread. Whoever has children reaches a state when all of them have.
//
// Any thread may call all of this. A request holds the state lock, parents before their children; a report holds the
// observer lock, children before their parents, and takes no state lock.

#include "platform/common/WorkerThread.h"
#include "platform/kernel/RefCount.h"

#include <vector>

namespace OrvanAV {

class CPlayable;
class CRenderEngine;

enum class PlayState : std::int32_t { Stop, Pause, Play };

enum class NotifyMsg : std::int32_t { // and its value
    StateReached = 0,                 // the PlayState
    SeekStarted = 1,                  // the position sought, in ticks
    EndOfStream = 2,                  // all has been shown and heard
    JobFinished = 3,                  // an export; its HRESULT
    FramePainted = 4,                 // the address of the CRect, valid during the call
    FormatsChanged = 5                // the engine makes other pictures or sound from now on
};

// The key is what AddObserver got. Called on the thread that reports.
using PlayObserver = void (*)(CPlayable* sender, NotifyMsg message, std::int64_t value, std::uintptr_t key);

class CPlayable : public Kernel::CRefCount {
public:
    explicit CPlayable(CRenderEngine* engine = nullptr) : m_engine(engine) {}
    ~CPlayable() override;

    CRenderEngine* GetRenderEngine() const { return m_engine; } // may be null

    // Stop and Play only do something in Pause: ask for Pause first, and wait for it.
    virtual void Stop();
    virtual bool Pause(); // false when it cannot be reached
    virtual bool Play();
    bool SetState(PlayState state);

    // The state asked for last; waits at most so long until it is reached.
    PlayState GetState(bool* isTransitioning = nullptr, DWORD ms = 0) const;
    bool IsState(PlayState state) const { return GetState() == state; } // reached or not
    bool IsStateFixedAs(PlayState state) const;                         // asked for and reached
    bool IsTransitioning() const;
    bool IsStop() const { return IsStateFixedAs(PlayState::Stop); }
    bool IsPause() const { return IsStateFixedAs(PlayState::Pause); }
    bool IsPlay() const { return IsStateFixedAs(PlayState::Play); }
    bool IsStopping() const { return IsState(PlayState::Stop); }
    bool IsPausing() const { return IsState(PlayState::Pause); }
    bool IsPlaying() const { return IsState(PlayState::Play); }

    virtual bool WaitForState(PlayState state, DWORD ms); // false when it was not reached in time

    // While it flushes, an object drops its data and takes none. Each start takes an end.
    virtual void StartFlush();
    virtual void EndFlush();
    virtual bool IsFlushing() const { return m_flushes > 0; }

    void AddObserver(PlayObserver observer, std::uintptr_t key);    // a pair that is there already counts once
    void RemoveObserver(PlayObserver observer, std::uintptr_t key); // it is not being called any more
    void NotifyObservers(NotifyMsg message, std::int64_t value);

protected:
    bool IsDelivering() const { return !IsFlushing() && !IsStopping(); } // and taking data in

    // What a request does. Each ends in OnStateChange, at once or later on any thread.
    virtual void PauseToStop() { DoState(PlayState::Stop); }
    virtual void PauseToPlay() { DoState(PlayState::Play); }
    virtual bool StopToPause() { return DoState(PlayState::Pause); }
    virtual void PlayToPause() { DoState(PlayState::Pause); }
    virtual bool DoState(PlayState state);       // passes it on to the children
    virtual void OnStateChange(PlayState state); // it has been reached

    virtual int GetChildObjectCount() const { return 0; }
    virtual CPlayable* GetChildObject(int /*index*/) const { return nullptr; } // none below the count

    // Makes a state the one asked for, whatever it was before, and passes it on.
    bool ForceState(PlayState state);
    void SetReached(PlayState state); // without telling anybody
    // The children report no more. Whoever has some calls it in its destructor.
    void OnStateClear();

    HANDLE GetNotFlushingEvent() const { return m_notFlushing; } // signalled while no flush is under way

private:
    struct Observer {
        PlayObserver function;
        std::uintptr_t key;
        friend bool operator==(const Observer&, const Observer&) = default;
    };

    static void S_OnChildStateChange(CPlayable*, NotifyMsg message, std::int64_t, std::uintptr_t key);
    void OnChildStateChange();
    void BeginTransition(PlayState state);

    CRenderEngine* const m_engine;
    CCriticalSection m_stateLock; // held during a request

    mutable std::mutex m_reportLock; // guards what follows
    PlayState m_requested = PlayState::Stop;
    CEvent m_reached{true, true};
    std::vector<Kernel::CPtr<CPlayable>> m_children; // that were asked for the state
    bool m_hasAsked = false; // until then there are no children, and a late report would find them all ready

    std::mutex m_flushLock; // of the event against the count
    std::atomic<int> m_flushes = 0;
    CEvent m_notFlushing{true, true};

    CCriticalSection m_observerLock; // held while observers are called. Whoever waits for it lets messages through
    std::vector<Observer> m_observers;
};

// A thread that runs in Pause and in Play.
class CPlayableThread : public OCWorkerThread, public CPlayable {
public:
    explicit CPlayableThread(CRenderEngine* engine) : CPlayable(engine) {}
    ~CPlayableThread() override; // a subclass calls EndThread in its own: Go uses its members

    bool InitInstance() override;
    int ExitInstance() override;

protected:
    void EndThread(); // waits for it
    bool StopToPause() override { return Start(); }
    void PauseToStop() override { Abort(); }
};

} // namespace OrvanAV
