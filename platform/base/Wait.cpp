#include "platform/base/Wait.h"

#include "platform/base/MessageQueue.h"

#include <algorithm>
#include <optional>
#include <span>
#include <thread>

// An event, or a timer, which is an event that signals itself when its time has come.
struct WaitableHandle {
    std::mutex lock; // guards what follows; `signalled` may be read without it
    std::atomic<bool> signalled;
    const bool manualReset;
    const bool isTimer;
    Clock::time_point due = Clock::time_point::max();
    std::vector<MessageQueue*> waiting; // threads, by their queues

    WaitableHandle(bool manualReset, bool signalled, bool isTimer)
        : signalled(signalled), manualReset(manualReset), isTimer(isTimer) {}

    // True when signalled; resets it if it does so by itself.
    bool Take() {
        if (!signalled && !isTimer) {
            return false;
        }
        const std::lock_guard guard(lock);
        if (due <= Clock::now()) {
            due = Clock::time_point::max();
            return true;
        }
        return manualReset ? signalled.load() : signalled.exchange(false);
    }
    void Set(bool signal, Clock::time_point time = Clock::time_point::max()) {
        const std::lock_guard guard(lock);
        signalled = signal;
        due = time;
        if (signal || isTimer) {
            for (MessageQueue* thread : waiting) {
                thread->Wake();
            }
        }
    }
    Clock::time_point Due() {
        const std::lock_guard guard(lock);
        return due;
    }
};

HANDLE CreateEventW(bool manualReset, bool signalled) {
    return new WaitableHandle(manualReset, signalled, false);
}

HANDLE CreateWaitableTimerW() {
    return new WaitableHandle(false, false, true);
}

bool SetEvent(HANDLE event) {
    return event && (event->Set(true), true);
}

bool ResetEvent(HANDLE event) {
    return event && (event->Set(false), true);
}

bool SetWaitableTimer(HANDLE timer, std::int64_t after) {
    using Steps = std::chrono::duration<std::int64_t, std::ratio<1, 10'000'000>>;
    return timer && (timer->Set(false, Clock::now() + Steps(after)), true);
}

bool CancelWaitableTimer(HANDLE timer) {
    return ResetEvent(timer);
}

bool CloseHandle(HANDLE handle) {
    delete handle;
    return handle != nullptr;
}

namespace {

// The thread is woken when one of the handles changes.
class Registration {
public:
    Registration(std::span<const HANDLE> handles, MessageQueue& thread) : m_handles(handles), m_thread(thread) {
        for (HANDLE handle : handles) {
            const std::lock_guard guard(handle->lock);
            handle->waiting.push_back(&thread);
        }
    }
    ~Registration() {
        for (HANDLE handle : m_handles) {
            const std::lock_guard guard(handle->lock);
            handle->waiting.erase(std::find(handle->waiting.begin(), handle->waiting.end(), &m_thread));
        }
    }

private:
    std::span<const HANDLE> m_handles;
    MessageQueue& m_thread;
};

DWORD WaitForAny(std::span<const HANDLE> handles, DWORD ms, bool orMessage) {
    if (std::find(handles.begin(), handles.end(), nullptr) != handles.end()) {
        return WAIT_FAILED;
    }
    const auto signalled = [&]() -> std::optional<DWORD> {
        const auto found = std::find_if(handles.begin(), handles.end(), [](HANDLE handle) { return handle->Take(); });
        if (found != handles.end()) {
            return static_cast<DWORD>(found - handles.begin());
        }
        if (orMessage && MessageQueue::Current().HasMessage()) {
            return static_cast<DWORD>(handles.size());
        }
        return std::nullopt;
    };
    if (const auto index = signalled()) {
        return WAIT_OBJECT_0 + *index;
    }
    if (ms == 0) {
        return WAIT_TIMEOUT;
    }
    MessageQueue& thread = MessageQueue::Current();
    const Registration registration(handles, thread);
    const auto deadline = ms == INFINITE ? Clock::time_point::max() : Clock::now() + std::chrono::milliseconds(ms);
    for (;;) {
        thread.ServeSent();
        if (const auto index = signalled()) {
            return WAIT_OBJECT_0 + *index;
        }
        if (Clock::now() >= deadline) {
            return WAIT_TIMEOUT;
        }
        auto until = orMessage ? std::min(deadline, thread.NextTimer()) : deadline;
        for (HANDLE handle : handles) {
            until = std::min(until, handle->Due());
        }
        thread.Sleep(until);
    }
}

} // namespace

DWORD WaitForSingleObject(HANDLE handle, DWORD ms) {
    return WaitForAny({&handle, 1}, ms, false);
}

DWORD WaitForMultipleObjects(DWORD count, const HANDLE* handles, DWORD ms) {
    return WaitForAny({handles, count}, ms, false);
}

DWORD MsgWaitForMultipleObjects(DWORD count, const HANDLE* handles, DWORD ms) {
    return WaitForAny({handles, count}, ms, true);
}

DWORD GetTickCount() {
    return static_cast<DWORD>(
        std::chrono::duration_cast<std::chrono::milliseconds>(Clock::now().time_since_epoch()).count());
}

std::int64_t QueryPerformanceCounter() {
    return Clock::now().time_since_epoch().count();
}

std::int64_t QueryPerformanceFrequency() {
    return Clock::period::den / Clock::period::num;
}

void Sleep(DWORD ms) {
    if (ms == 0) {
        std::this_thread::yield();
    } else {
        WaitForAny({}, ms, false);
    }
}

int GetProcessorCount() {
    return static_cast<int>(std::thread::hardware_concurrency());
}
