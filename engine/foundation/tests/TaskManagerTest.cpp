#include "engine/foundation/TaskManager.h"
#include "platform/base/WindowMessages.h"

#include <gtest/gtest.h>

#include <thread>

using namespace OrvanAV;

namespace {

enum : UINT { Added = WM_APP, Started, Ended, Notified };

// The owner window and its manager, and what happened in them.
class Tasks : public CTaskManager, WindowProcedure {
public:
    Tasks() { SetNotifyWnd(m_window, Added, Started, Ended, Notified); }
    ~Tasks() override { RemoveWindow(m_window); }

    void RunUntil(const char* event) {
        while (log.find(event) == std::string::npos) {
            WaitMessage();
            DispatchWaitingMessages();
        }
    }

    std::string log;
    bool allowShutDown = true;

private:
    LRESULT WindowMessage(HWND, UINT message, WPARAM wParam, LPARAM lParam) override {
        switch (message) {
        case Added:
            OnTaskAdd(static_cast<UINT>(wParam));
            break;
        case Ended:
            OnTaskEnd();
            break;
        case Notified:
            OnNotify(wParam, lParam);
            break;
        }
        return 0;
    }
    bool ConfirmShutDown() override { return log += "? ", allowShutDown; }
    void EnableOwnerWindow(bool enable) override { log += enable ? "on " : "off "; }

    const HWND m_window = AddWindow(*this);
};

// Works until it is cancelled, or for a moment.
class Task : public CTaskManager::CTask {
public:
    Task(Tasks& tasks, const char* name, bool endless = true)
        : CTask(&tasks), m_tasks(tasks), m_name(name), m_endless(endless) {}
    ~Task() override {
        if (m_thread.joinable()) {
            m_thread.join();
        }
        m_tasks.log += "~" + m_name + " ";
    }

    void GetProgress(CString& text, int& percent) const override { text = u"Working", percent = 50; }
    bool Start() override {
        SetStarted();
        Log("start");
        if (m_name == "nothing") {
            return false;
        }
        m_thread = std::thread([this] {
            m_manager->Notify(7, 8);
            while (m_paused || (m_endless && !m_cancelled)) {
                Sleep(1);
            }
            Done();
        });
        return true;
    }
    void Suspend() override { m_paused = true, Log("pause"); }
    void Resume() override { m_paused = false, Log("go"); }
    void Cancel(bool ask) override { m_cancelled = true, Log(ask ? "ask" : "cancel"); }
    void OnNotify(WPARAM wParam, LPARAM lParam) override { Log(wParam == 7 && lParam == 8 ? "heard" : "?"); }
    bool IsEqual(const CTask& other) const override { return static_cast<const Task&>(other).m_name == m_name; }
    bool IsLong() const override { return m_name == "long"; }

private:
    void Log(const char* what) { m_tasks.log += m_name + ":" + what + " "; }

    Tasks& m_tasks;
    const std::string m_name;
    const bool m_endless;
    std::atomic<bool> m_paused = false, m_cancelled = false;
    std::thread m_thread;
};

UINT Add(Tasks& tasks, const char* name, bool endless = true) {
    return tasks.AddTask(std::make_unique<Task>(tasks, name, endless));
}

TEST(TaskManager, OneAfterTheOther) {
    Tasks tasks;
    EXPECT_EQ(Add(tasks, "nothing"), 1u);
    EXPECT_EQ(Add(tasks, "a", false), 2u);
    EXPECT_EQ(Add(tasks, "a"), 0u);
    EXPECT_EQ(Add(tasks, "b"), 3u);
    tasks.RunUntil("b:heard");
    EXPECT_EQ(tasks.log, "~a nothing:start ~nothing a:start a:heard ~a b:start b:heard ");
    CString text;
    int percent = 0;
    EXPECT_TRUE(tasks.GetProgress(text, percent) && percent == 50);

    EXPECT_EQ(Add(tasks, "b"), 4u); // only those that wait are compared
    Add(tasks, "c");
    tasks.log.clear();
    tasks.OnTaskRevoke(4);
    tasks.OnTaskRevoke(3);
    tasks.RunUntil("c:heard");
    EXPECT_EQ(tasks.log, "~b b:cancel ~b c:start c:heard ");
    EXPECT_TRUE(tasks.ShutDown());
}

TEST(TaskManager, LetsShortOnesGoFirst) {
    Tasks tasks;
    for (const auto& [name, endless] : {std::pair("a", false), {"long", true}, {"b", false}, {"c", false}}) {
        Add(tasks, name, endless);
    }
    tasks.RunUntil("long:heard");
    EXPECT_EQ(tasks.log, "a:start a:heard ~a b:start b:heard ~b c:start c:heard ~c long:start long:heard ");
    EXPECT_TRUE(tasks.ShutDown());
}

TEST(TaskManager, PausesLongOnesForShortOnes) {
    Tasks tasks;
    Add(tasks, "long");
    tasks.RunUntil("long:heard");
    tasks.log.clear();
    Add(tasks, "a", false);
    tasks.RunUntil("long:go");
    EXPECT_EQ(tasks.log, "long:pause a:start a:heard long:heard ~a long:go ");

    tasks.Suspend(); // what comes while all is held goes first, too
    Add(tasks, "b");
    tasks.log.clear();
    tasks.Resume();
    tasks.RunUntil("b:heard");
    EXPECT_EQ(tasks.log, "b:start b:heard long:heard ");
    tasks.log.clear();
    EXPECT_TRUE(tasks.ShutDown());
    EXPECT_EQ(tasks.log, "? b:cancel off on ~b long:cancel long:go off on ~long ");
}

TEST(TaskManager, SuspendsAsOftenAsItResumes) {
    Tasks tasks;
    Add(tasks, "a");
    tasks.RunUntil("a:heard");
    tasks.log.clear();
    tasks.SetForegroundTaskActive(5, false);
    tasks.SetForegroundTaskActive(5, true);
    tasks.SetForegroundTaskActive(5, true);
    tasks.Suspend();
    tasks.SetForegroundTaskActive(5, false);
    EXPECT_TRUE(tasks.IsSuspended());
    tasks.Resume();
    EXPECT_EQ(tasks.log, "a:pause a:go ");

    tasks.Cancel();
    tasks.Suspend(); // what ends now is not followed by another
    Add(tasks, "b");
    tasks.log.clear();
    tasks.Resume();
    tasks.RunUntil("b:heard");
    tasks.ShutDown();
}

TEST(TaskManager, ShutsDownWhenTheUserAgrees) {
    Tasks tasks;
    EXPECT_TRUE(tasks.ShutDown());
    Add(tasks, "a");
    Add(tasks, "b");
    tasks.RunUntil("a:heard");
    tasks.log.clear();
    tasks.allowShutDown = false;
    EXPECT_FALSE(tasks.ShutDown());
    EXPECT_EQ(tasks.log, "? ");

    tasks.allowShutDown = true;
    tasks.Suspend(); // a paused task ends too
    tasks.log.clear();
    EXPECT_TRUE(tasks.ShutDown());
    EXPECT_EQ(tasks.log, "? a:cancel a:go off on ~a ~b ");
    Add(tasks, "c"); // must not be ended by a late message of the first one
    tasks.Resume();
    tasks.RunUntil("c:heard");
    EXPECT_EQ(tasks.log.find("~c"), std::string::npos);
    tasks.ShutDown();
}

} // namespace
