// The states of what plays, alone and as children of others.

#include "engine/playback/Playable.h"

#include <gtest/gtest.h>
#include <thread>

using namespace OrvanAV;

namespace {

// Reaches a state when the test says so.
class Slow : public CPlayable {
public:
    using CPlayable::OnStateChange;

protected:
    void PauseToStop() override {}
    void PauseToPlay() override {}
    bool StopToPause() override { return true; }
    void PlayToPause() override {}
};

class Parent : public CPlayable {
public:
    explicit Parent(std::vector<CPlayable*> children) : m_objects(std::move(children)) {}
    ~Parent() override { OnStateClear(); }
    using CPlayable::ForceState;

protected:
    int GetChildObjectCount() const override { return static_cast<int>(m_objects.size()); }
    CPlayable* GetChildObject(int index) const override { return m_objects[static_cast<std::size_t>(index)]; }

private:
    std::vector<CPlayable*> m_objects;
};

class Thread : public CPlayableThread {
public:
    Thread() : CPlayableThread(nullptr) {}
    ~Thread() override { EndThread(); }
    void Go() override { WaitForSingleObject(GetExitEvent(), INFINITE); }
};

constexpr DWORD Soon = 5000;

} // namespace

TEST(Playable, ChangesOnlyThroughPause) {
    const Kernel::CPtr<CPlayable> object(new CPlayable);
    EXPECT_TRUE(object->IsStop());
    object->Play();
    EXPECT_TRUE(object->IsStop());
    object->Pause();
    EXPECT_TRUE(object->IsPause());
    object->Play();
    object->Stop();
    EXPECT_TRUE(object->IsPlay());
    object->Pause();
    object->Stop();
    EXPECT_TRUE(object->IsStop());
}

TEST(Playable, WaitsForAllChildren) {
    const Kernel::CPtr<Slow> slow(new Slow);
    const Kernel::CPtr<CPlayable> quick(new CPlayable);
    const Kernel::CPtr<Parent> parent(new Parent({slow, quick}));
    parent->Pause();
    EXPECT_TRUE(quick->IsPause());
    EXPECT_TRUE(parent->IsTransitioning());
    EXPECT_FALSE(parent->WaitForState(PlayState::Pause, 1));
    slow->OnStateChange(PlayState::Stop); // from long ago
    EXPECT_TRUE(parent->IsTransitioning());
    slow->OnStateChange(PlayState::Pause);
    EXPECT_TRUE(parent->IsPause());
}

TEST(Playable, AReportUnderWayDoesNotEndTheNextRequest) {
    const Kernel::CPtr<Slow> slow(new Slow);
    const Kernel::CPtr<Parent> parent(new Parent({slow}));
    static std::atomic<bool> isUnderWay;
    isUnderWay = false;
    const PlayObserver holdUp = [](CPlayable*, NotifyMsg, std::int64_t, std::uintptr_t key) {
        for (isUnderWay = true; !reinterpret_cast<Parent*>(key)->IsStopping();) {
            Sleep(1);
        }
        Sleep(20); // the parent has let go of its children, and waits to ask them anew
    };
    slow->AddObserver(holdUp, reinterpret_cast<std::uintptr_t>(parent.Get()));
    parent->Pause();
    const std::jthread reporter([&] { slow->OnStateChange(PlayState::Pause); });
    while (!isUnderWay) {
        Sleep(1);
    }
    parent->Stop();
    EXPECT_TRUE(parent->IsTransitioning());
}

TEST(Playable, ChildrenThatAreThereAlreadyCount) {
    const Kernel::CPtr<Slow> slow(new Slow);
    const Kernel::CPtr<Parent> parent(new Parent({slow}));
    parent->Pause();
    slow->OnStateChange(PlayState::Pause);
    parent->ForceState(PlayState::Pause);
    EXPECT_TRUE(parent->IsPause());
}

TEST(Playable, TellsItsObservers) {
    static std::vector<std::int64_t> heard;
    heard.clear();
    const PlayObserver observer = [](CPlayable*, NotifyMsg message, std::int64_t value, std::uintptr_t key) {
        heard.insert(heard.end(), {static_cast<std::int64_t>(message), value, static_cast<std::int64_t>(key)});
    };
    const Kernel::CPtr<CPlayable> object(new CPlayable);
    object->AddObserver(observer, 7);
    object->AddObserver(observer, 7);
    object->Pause();
    object->RemoveObserver(observer, 7);
    object->Play();
    EXPECT_EQ(heard, (std::vector<std::int64_t>{0, 1, 7}));
}

TEST(Playable, FlushesNest) {
    const Kernel::CPtr<CPlayable> object(new CPlayable);
    object->StartFlush();
    object->StartFlush();
    object->EndFlush();
    EXPECT_TRUE(object->IsFlushing());
    object->EndFlush();
    EXPECT_FALSE(object->IsFlushing());
}

TEST(Playable, ThreadsRunInPauseAndPlay) {
    const Kernel::CPtr<Thread> thread(new Thread);
    for (int i = 0; i < 3; ++i) {
        thread->Pause();
        EXPECT_TRUE(thread->WaitForState(PlayState::Pause, Soon));
        EXPECT_FALSE(thread->WaitUntilFinished(0));
        thread->Play();
        thread->Pause();
        thread->Stop();
        EXPECT_TRUE(thread->WaitForState(PlayState::Stop, Soon));
    }
}
