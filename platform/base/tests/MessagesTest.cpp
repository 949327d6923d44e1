#include "platform/base/Messages.h"
#include "platform/base/Thread.h"

#include <gmock/gmock.h>
#include <thread>

using testing::ElementsAre;

namespace {

// A window without anything to see, on the thread that makes it.
class Window : public WindowProcedure {
public:
    using Handler = std::function<LRESULT(UINT message, WPARAM wParam, LPARAM lParam)>;
    explicit Window(Handler handler = {}) : m_handler(std::move(handler)) {}
    ~Window() { Destroy(); }
    void Destroy() { RemoveWindow(std::exchange(handle, nullptr)); }

    LRESULT WindowMessage(HWND, UINT message, WPARAM wParam, LPARAM lParam) override {
        received.push_back(message);
        return m_handler ? m_handler(message, wParam, lParam) : 0;
    }

    HWND handle = AddWindow(*this);
    std::vector<UINT> received;

private:
    Handler m_handler;
};

void DispatchAll() {
    for (MSG message; PeekMessage(&message, nullptr, 0, 0, PM_REMOVE);) {
        DispatchMessage(&message);
    }
}

// Runs its function on a thread with a window, then serves the window until it gets WM_QUIT.
class ThreadWithWindow : public CWinThread {
public:
    explicit ThreadWithWindow(Window::Handler handler) : m_handler(std::move(handler)) {
        m_bAutoDelete = false;
        CreateThread();
        WaitForSingleObject(m_ready, INFINITE);
    }
    ~ThreadWithWindow() override { End(); }
    void End() {
        PostThreadMessage(WM_QUIT, 0, 0);
        WaitForSingleObject(m_hThread, INFINITE);
    }
    bool InitInstance() override {
        m_window = std::make_unique<Window>(m_handler);
        window = m_window->handle;
        m_ready.SetEvent();
        return true;
    }
    int ExitInstance() override {
        if (closesWindow) {
            m_window.reset();
        }
        return 0;
    }

    std::atomic<HWND> window = nullptr;
    bool closesWindow = true;

private:
    Window::Handler m_handler;
    std::unique_ptr<Window> m_window;
    CEvent m_ready{false, true};
};

TEST(Messages, ArriveInTheOrderOfPosting) {
    Window window;
    MSG message;
    for (UINT number : {WM_APP + 1, WM_APP + 2, WM_APP + 1, WM_APP + 3}) {
        PostMessage(window.handle, number);
    }
    ASSERT_TRUE(PeekMessage(&message, nullptr, 0, 0, PM_NOREMOVE));
    EXPECT_EQ(message.message, WM_APP + 1);
    ASSERT_TRUE(PeekMessage(&message, window.handle, WM_APP + 2, WM_APP + 2, PM_REMOVE));
    EXPECT_EQ(message.message, WM_APP + 2);
    DispatchAll();
    EXPECT_THAT(window.received, ElementsAre(WM_APP + 1, WM_APP + 1, WM_APP + 3));
}

TEST(Messages, OfAWindowThatIsGoneAreDropped) {
    Window window;
    const HWND handle = window.handle;
    PostMessage(handle, WM_APP);
    window.Destroy();
    EXPECT_FALSE(IsWindow(handle));
    EXPECT_FALSE(PostMessage(handle, WM_APP));
    EXPECT_EQ(SendMessage(handle, WM_APP), 0);
    MSG message;
    EXPECT_FALSE(PeekMessage(&message, nullptr, 0, 0, PM_REMOVE));
    Window next;
    EXPECT_NE(next.handle, handle);
}

TEST(Messages, SentToAnotherThreadAreAnsweredThere) {
    ThreadWithWindow other([](UINT message, WPARAM wParam, LPARAM lParam) -> LRESULT {
        if (message == WM_APP) {
            return static_cast<LRESULT>(wParam) * lParam;
        }
        EXPECT_TRUE(ReplyMessage(7));
        EXPECT_FALSE(ReplyMessage(8));
        return 9;
    });
    EXPECT_EQ(SendMessage(other.window, WM_APP, 6, 7), 42);
    EXPECT_EQ(SendMessage(other.window, WM_APP + 1), 7);
}

// The receiver sends back while the sender waits, as deep as they like.
TEST(Messages, AWaitingSenderHandlesWhatIsSentToIt) {
    HWND here = nullptr;
    ThreadWithWindow other(
        [&](UINT, WPARAM depth, LPARAM) -> LRESULT { return depth ? SendMessage(here, WM_APP, depth - 1) + 1 : 0; });
    Window window([&](UINT, WPARAM depth, LPARAM) -> LRESULT {
        return depth ? SendMessage(other.window, WM_APP, depth - 1) + 1 : 0;
    });
    here = window.handle;
    EXPECT_EQ(SendMessage(other.window, WM_APP, 20), 20);
}

TEST(Messages, ThreeThreadsSendCrosswise) {
    constexpr int Rounds = 2000;
    std::atomic<HWND> windows[3] = {};
    std::atomic<int> handled = 0, finished = 0;
    std::vector<std::thread> threads;
    for (int self = 0; self < 3; ++self) {
        threads.emplace_back([&, self] {
            Window window([&](UINT, WPARAM number, LPARAM) { return ++handled, static_cast<LRESULT>(number + 1); });
            windows[self] = window.handle;
            while (!windows[0] || !windows[1] || !windows[2]) {
                std::this_thread::yield();
            }
            for (int round = 0; round < Rounds; ++round) {
                ASSERT_EQ(SendMessage(windows[(self + 1 + round % 2) % 3], WM_APP, round), round + 1);
            }
            ++finished;
            while (finished < 3) {
                Sleep(1);
            }
        });
    }
    for (std::thread& thread : threads) {
        thread.join();
    }
    EXPECT_EQ(handled, 3 * Rounds);
}

TEST(Messages, AThreadThatEndsLeavesNobodyWaiting) {
    CEvent busy, go;
    ThreadWithWindow other([&](UINT message, WPARAM, LPARAM) -> LRESULT {
        if (message == WM_APP) {
            busy.SetEvent();
            std::this_thread::sleep_for(std::chrono::milliseconds(20)); // the next message is sent meanwhile
            PostQuitMessage(0);
        }
        return 1;
    });
    other.closesWindow = false;
    PostMessage(other.window, WM_APP);
    busy.Lock();
    EXPECT_LE(SendMessage(other.window, WM_APP + 1), 1); // answered, or 0 because the thread had ended
    WaitForSingleObject(other.m_hThread, INFINITE);
    EXPECT_FALSE(IsWindow(other.window));
    EXPECT_FALSE(other.PostThreadMessage(WM_APP, 0, 0));
}

TEST(Messages, TimersComeWhenNothingElseIsQueuedAndDoNotPileUp) {
    Window window;
    SetTimer(window.handle, 5, 10);
    SetTimer(window.handle, 6, 10);
    KillTimer(window.handle, 6);
    std::this_thread::sleep_for(std::chrono::milliseconds(60));
    PostMessage(window.handle, WM_APP);
    MSG message;
    ASSERT_TRUE(GetMessage(&message, nullptr, 0, 0));
    EXPECT_EQ(message.message, WM_APP);
    ASSERT_TRUE(GetMessage(&message, nullptr, 0, 0));
    EXPECT_EQ(message.message, WM_TIMER);
    EXPECT_EQ(message.wParam, 5u);
    int more = 0;
    while (PeekMessage(&message, nullptr, 0, 0, PM_REMOVE)) {
        ++more;
    }
    EXPECT_LE(more, 1);
}

TEST(Messages, AThreadTimerCallsItsProcedure) {
    static UINT_PTR called;
    called = 0;
    const UINT_PTR id = SetTimer(nullptr, 0, 5, [](HWND, UINT, UINT_PTR timer, DWORD) { called = timer; });
    MSG message;
    ASSERT_TRUE(GetMessage(&message, nullptr, 0, 0));
    DispatchMessage(&message);
    EXPECT_EQ(called, id);
    EXPECT_TRUE(KillTimer(nullptr, id));
    EXPECT_FALSE(KillTimer(nullptr, id));
}

TEST(Messages, InputKeepsItsOriginalAndItsText) {
    std::vector<std::pair<WPARAM, InputEvent*>> seen;
    Window window([&](UINT message, WPARAM wParam, LPARAM) -> LRESULT {
        seen.emplace_back(wParam, CurrentInput().get());
        if (message == WM_KEYDOWN) { // a loop inside a handler has an input of its own
            DispatchAll();
            seen.emplace_back(0, CurrentInput().get());
            SendMessage(window.handle, WM_NULL); // what a handler sends is no input
        }
        return 0;
    });
    const auto key = std::make_shared<InputEvent>(), move = std::make_shared<InputEvent>();
    key->text = u"ab";
    PostInput(window.handle, WM_KEYDOWN, 'A', 0, {}, key);
    PostInput(window.handle, WM_MOUSEMOVE, 0, 1, {1, 0}, nullptr);
    PostInput(window.handle, WM_MOUSEMOVE, 0, 2, {-2, 3}, move); // takes the place of the one before
    MSG message;
    ASSERT_TRUE(GetMessage(&message, nullptr, 0, 0));
    TranslateMessage(&message);
    DispatchMessage(&message);
    EXPECT_THAT(seen, ElementsAre(std::pair('A', key.get()), std::pair('a', key.get()), std::pair('b', nullptr),
                                  std::pair(0, move.get()), std::pair(0, key.get()), std::pair(0, nullptr)));
    EXPECT_EQ(CPoint(static_cast<LPARAM>(GetMessagePos())), CPoint(-2, 3));
}

// Requests that wait at the head of the queue are merged by looking at it without taking.
class Counter : public CWinThread {
public:
    LRESULT OnAdd(WPARAM amount, LPARAM) { return total += static_cast<int>(amount), 0; }
    bool InitInstance() override { return true; }
    bool OnIdle(int count) override { return ++idle, count < 2; }
    std::atomic<int> total = 0, idle = 0;
    DECLARE_MESSAGE_MAP()
};
BEGIN_MESSAGE_MAP(Counter, CWinThread)
ON_MESSAGE(WM_APP + 1, OnAdd)
END_MESSAGE_MAP()

TEST(Thread, HandlesItsMessagesAndCanRunAgain) {
    Counter thread;
    thread.m_bAutoDelete = false;
    for (int run = 1; run <= 3; ++run) { // the next run is started while this one ends
        ASSERT_TRUE(thread.CreateThread());
        EXPECT_TRUE(thread.PostThreadMessage(WM_APP + 1, run, 0));
        EXPECT_TRUE(thread.PostThreadMessage(WM_QUIT, 0, 0));
    }
    EXPECT_EQ(WaitForSingleObject(thread.m_hThread, INFINITE), WAIT_OBJECT_0);
    EXPECT_EQ(thread.total, 6);
}

TEST(Thread, IsIdleUntilItHasNoMoreToDo) {
    Counter thread;
    thread.m_bAutoDelete = false;
    thread.CreateThread();
    while (thread.idle < 3) {
        Sleep(1);
    }
    Sleep(5);
    EXPECT_EQ(thread.idle, 3);
    thread.PostThreadMessage(WM_QUIT, 0, 0);
    WaitForSingleObject(thread.m_hThread, INFINITE);
}

TEST(Thread, AOneOffWorkerRuns) {
    CEvent done;
    ASSERT_TRUE(AfxBeginThread([](void* event) -> UINT { return static_cast<CEvent*>(event)->SetEvent(); }, &done));
    EXPECT_EQ(WaitForSingleObject(done, 5000), WAIT_OBJECT_0);
}

} // namespace
