#include "platform/common/WorkerThread.h"
#include "platform/base/Messages.h"

#include <gmock/gmock.h>

using testing::ElementsAre;

namespace {

class Worker : public OCWorkerThread {
public:
    ~Worker() override {
        Abort();
        WaitUntilFinished();
    }
    void Go() override {
        ++runs;
        if (endless) {
            WaitForSingleObject(GetExitEvent(), INFINITE);
        }
    }
    void OnExit() override { ++exits; }

    std::atomic<int> runs = 0, exits = 0;
    std::atomic<bool> endless = true;
};

// The clock is paused and played again faster than its thread can end.
TEST(WorkerThread, StartsAndAbortsAreNeverLost) {
    Worker worker;
    EXPECT_TRUE(worker.WaitUntilFinished(0));
    for (int i = 0; i < 20; ++i) {
        ASSERT_TRUE(worker.Start());
        worker.Abort();
    }
    worker.Start();
    while (worker.runs < 21) {
        Sleep(1);
    }
    EXPECT_FALSE(worker.WaitUntilFinished(1));
    EXPECT_EQ(worker.exits, 20);
    EXPECT_FALSE(worker.IsAborted());
    worker.Abort();
    EXPECT_TRUE(worker.WaitUntilFinished(5000));
}

TEST(WorkerThread, TellsItsWindowHowARunEnded) {
    struct Window : WindowProcedure {
        LRESULT WindowMessage(HWND, UINT message, WPARAM wParam, LPARAM) override {
            EXPECT_EQ(message, OCWorkerThread::Notification);
            ends.push_back(wParam);
            return 0;
        }
        std::vector<WPARAM> ends;
    } window;
    const HWND handle = AddWindow(window);
    Worker worker;
    worker.SetNotifyWindow(handle);
    worker.Start();
    worker.Abort();
    worker.WaitUntilFinished();
    worker.endless = false;
    worker.Start();
    worker.WaitUntilFinished();
    DispatchWaitingMessages();
    EXPECT_THAT(window.ends, ElementsAre(OCWorkerThread::Aborted, OCWorkerThread::Finished));
    RemoveWindow(handle);
}

} // namespace
