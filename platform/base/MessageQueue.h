#pragma once

// Inside the layer: what a thread's queue consists of. Every wait of a thread is the same loop: handle the messages
// sent to its windows, look whether what it waits for has come, sleep until somebody wakes it.

#include "platform/base/Messages.h"

#include <atomic>
#include <chrono>
#include <condition_variable>
#include <deque>
#include <functional>
#include <mutex>
#include <vector>

using Clock = std::chrono::steady_clock;

// Held by shared_ptr: others may still post while its thread ends.
class MessageQueue : public std::enable_shared_from_this<MessageQueue> {
public:
    static MessageQueue& Current(); // the calling thread's, made at first use
    static void SetCurrent(std::shared_ptr<MessageQueue> queue);
    void Close(); // its thread ends: its windows are gone, and those who wait for an answer get 0

    // --- Any thread ---
    bool Post(HWND window, UINT message, WPARAM wParam, LPARAM lParam); // false when closed
    LRESULT Send(HWND window, UINT message, WPARAM wParam, LPARAM lParam);
    UINT_PTR SetTimer(HWND window, UINT_PTR id, UINT milliseconds, TimerProcedure procedure);
    bool KillTimer(HWND window, UINT_PTR id);
    void Wake(); // ends the thread's sleep, or its next one

    // --- Its own thread ---
    // The first message that fits, as PeekMessage.
    bool Take(MSG& message, HWND window = nullptr, UINT first = 0, UINT last = 0, bool remove = true);
    void WaitForMessage(); // or shorter: look again afterwards
    bool HasMessage();     // posted, or a timer that is due
    Clock::time_point NextTimer();
    LRESULT Dispatch(const MSG& message);
    void PostInput(const MSG& message, std::shared_ptr<InputEvent> input);
    // Input that is still waiting may have to go elsewhere by now. `route` answers false for what nobody gets; it must
    // not look at the queue.
    void RouteInputAgain(const std::function<bool(MSG&, const std::shared_ptr<InputEvent>&)>& route);
    bool Translate(const MSG& message);
    void RemoveWindow(HWND window); // its messages and timers
    void SetSource(MessageSource* source);

    void ServeSent();
    LRESULT CallOwnWindow(HWND window, UINT message, WPARAM wParam, LPARAM lParam);
    bool Reply(LRESULT result);
    void Sleep(Clock::time_point until); // or shorter

    MessageSource* Source() const { return m_source; }
    const MSG& Taken() const { return m_taken.message; }
    const std::shared_ptr<InputEvent>& TakenInput() const { return m_taken.input; }
    const std::shared_ptr<InputEvent>& Input() const { return m_input; }
    MessageHook hook = nullptr;

private:
    struct Posted {
        MSG message;
        std::shared_ptr<InputEvent> input;
    };
    struct Filter {
        HWND window;
        UINT first, last;
        bool Matches(HWND window, UINT message) const;
    };
    struct Sent { // waits for its answer
        const HWND window;
        const UINT message;
        const WPARAM wParam;
        const LPARAM lParam;
        const std::shared_ptr<MessageQueue> sender;
        LRESULT result = 0;
        std::atomic<bool> answered = false;

        bool Answer(LRESULT answer); // by the receiver; only the first counts
    };
    struct Timer {
        HWND window;
        UINT_PTR id;
        std::chrono::milliseconds period;
        TimerProcedure procedure;
        Clock::time_point due;
    };

    std::shared_ptr<Sent> NextSent();
    // Calls a window's procedure. Meanwhile `serving` is what ReplyMessage answers, `input` what CurrentInput does.
    LRESULT Call(HWND window, UINT message, WPARAM wParam, LPARAM lParam, std::shared_ptr<Sent> serving,
                 std::shared_ptr<InputEvent> input);
    void Collect();
    std::shared_ptr<InputEvent> InputOf(const MSG& message) const;
    bool TakePosted(MSG& message, const Filter& filter, bool remove);
    bool TakePaint(MSG& message, const Filter& filter);
    bool TakeTimer(MSG& message, const Filter& filter, bool remove);
    void WakeLocked();

    std::mutex m_lock; // guards what follows
    std::condition_variable m_wakened;
    bool m_awake = false;
    bool m_closed = false;
    std::deque<Posted> m_posted;
    std::deque<std::shared_ptr<Sent>> m_sent;
    std::vector<Timer> m_timers;
    UINT_PTR m_lastTimerId = 0;        // of those without a window
    MessageSource* m_source = nullptr; // changed by the own thread only, which reads it without the lock

    // Used by the own thread only.
    Posted m_taken; // the message taken last
    std::shared_ptr<InputEvent> m_input;
    std::shared_ptr<Sent> m_serving; // whose handler is running
    POINT m_pointer;
    Clock::time_point m_collected;
    bool m_paintedLast = false;
};

void RemoveWindowsOf(const MessageQueue& queue);
