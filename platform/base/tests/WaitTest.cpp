#include "platform/base/Wait.h"
#include "platform/base/Messages.h"

#include <gtest/gtest.h>
#include <thread>

namespace {

TEST(Wait, TheLowestSignalledIndexCounts) {
    CEvent exit(false, true), work, more;
    const HANDLE handles[] = {exit, work, more};
    EXPECT_EQ(WaitForMultipleObjects(3, handles, 0), WAIT_TIMEOUT);
    more.SetEvent();
    work.SetEvent();
    EXPECT_EQ(WaitForMultipleObjects(3, handles, INFINITE), WAIT_OBJECT_0 + 1);
    EXPECT_EQ(WaitForMultipleObjects(3, handles, INFINITE), WAIT_OBJECT_0 + 2);
    EXPECT_EQ(WaitForMultipleObjects(3, handles, 1), WAIT_TIMEOUT);
    exit.SetEvent();
    EXPECT_EQ(WaitForMultipleObjects(3, handles, INFINITE), WAIT_OBJECT_0);
    EXPECT_EQ(WaitForMultipleObjects(3, handles, INFINITE), WAIT_OBJECT_0); // it stays signalled
}

TEST(Wait, ATimerFiresOnceAndCanBeSetAgainDuringTheWait) {
    constexpr std::int64_t Millisecond = 10'000;
    const HANDLE timer = CreateWaitableTimerW();
    SetWaitableTimer(timer, 5 * Millisecond);
    EXPECT_EQ(WaitForSingleObject(timer, 1000), WAIT_OBJECT_0);
    EXPECT_EQ(WaitForSingleObject(timer, 10), WAIT_TIMEOUT);

    SetWaitableTimer(timer, 3600'000 * Millisecond);
    std::thread other([=] { SetWaitableTimer(timer, Millisecond); });
    EXPECT_EQ(WaitForSingleObject(timer, 5000), WAIT_OBJECT_0);
    other.join();

    SetWaitableTimer(timer, Millisecond);
    CancelWaitableTimer(timer);
    EXPECT_EQ(WaitForSingleObject(timer, 10), WAIT_TIMEOUT);
    CloseHandle(timer);
}

TEST(Wait, AnAutomaticEventLetsOneThreadPassEachTime) {
    constexpr int Threads = 4, Signals = 500;
    CEvent work, exit(false, true);
    std::atomic<int> taken = 0;
    std::vector<std::thread> workers;
    for (int i = 0; i < Threads; ++i) {
        workers.emplace_back([&] {
            const HANDLE handles[] = {exit, work};
            while (WaitForMultipleObjects(2, handles, INFINITE) == WAIT_OBJECT_0 + 1) {
                ++taken;
            }
        });
    }
    for (int i = 1; i <= Signals; ++i) {
        work.SetEvent();
        while (taken < i) {
            std::this_thread::yield();
        }
    }
    exit.SetEvent();
    for (std::thread& worker : workers) {
        worker.join();
    }
    EXPECT_EQ(taken, Signals);
}

TEST(Wait, EndsForAMessageToo) {
    CEvent never;
    const HANDLE handle = never;
    EXPECT_EQ(MsgWaitForMultipleObjects(1, &handle, 1), WAIT_TIMEOUT);
    const UINT_PTR timer = SetTimer(nullptr, 0, 5);
    EXPECT_EQ(MsgWaitForMultipleObjects(1, &handle, 5000), WAIT_OBJECT_0 + 1);
    KillTimer(nullptr, timer);
    PostQuitMessage(3);
    EXPECT_EQ(MsgWaitForMultipleObjects(1, &handle, 5000), WAIT_OBJECT_0 + 1);
    MSG message;
    EXPECT_FALSE(GetMessage(&message, nullptr, 0, 0));
    EXPECT_EQ(message.wParam, 3u);
}

} // namespace
