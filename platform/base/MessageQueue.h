#pragma once

// Inside the layer: what a thread's queue consists of. Every wait of a thread is the same loop: serve the messages
// sent to its windows, look whether what it waits for has come, sleep until somebody wakes it.

#include "platform/base/Messages.h"

#include <atomic>
#include <chrono>
#include <condition_variable>
#include <deque>
#include <memory>
#include <mutex>
#include <vector>

using Clock = std::chrono::steady_clock;

// From now; INFINITE gives the end of all days.
Clock::time_point DeadlineAfter(DWORD ms);
DWORD MillisecondsUntil(Clock::time_point time); // rounded up; 0 when it has passed

// Held by shared_ptr: others may still post while its thread ends.
class MessageQueue : public std::enable_shared_from_this<MessageQueue> {
public:
    static MessageQueue& Current();                        // the calling thread's, made at first use
    static void SetCurrent(std::shared_ptr<MessageQueue>); // for a thread that begins
    void Close(); // the thread ends: its windows are gone, and those who wait for an answer get 0

    // --- Any thread ---
    struct Posted {
        MSG message;
        std::shared_ptr<InputEvent> input;
    };
    bool Post(HWND window, UINT message, WPARAM wParam, LPARAM lParam);
    LRESULT Send(HWND window, UINT message, WPARAM wParam, LPARAM lParam);
    void SetTimer(HWND window, UINT_PTR id, UINT milliseconds, TimerProcedure procedure);
    bool KillTimer(HWND window, UINT_PTR id);
    void Wake(); // ends the thread's sleep, or its next one

    // --- Its own thread ---
    void PostInput(Posted input);
    bool Take(MSG* message, HWND window, UINT first, UINT last, bool remove);
    void WaitForMessage();
    bool HasMessage(); // posted, or a timer that is due
    void ServeSent();
    void Sleep(Clock::time_point until); // or shorter: look again afterwards
    Clock::time_point NextTimer();
    void ForgetWindow(HWND window);

private:
};
