#pragma once

// Inside the layer, with Qt: lets Qt work whenever the message loop has nothing to do, and the message loop whenever a
// loop of Qt runs instead.

#include "platform/base/Messages.h"

bool IsUserInterfaceThread();
void WakeUserInterface(); // any thread: something is there to be shown

void ShowNow(); // what was drawn, although no message loop runs; at most once in 15 ms

// Stands in every function of ours that a signal of Qt calls: its sender is still at work, so no widget may be deleted
// by the loops that a handler runs.
class SignalHandler {
public:
    SignalHandler() { ++s_running; }
    ~SignalHandler() { --s_running; }
    SignalHandler(const SignalHandler&) = delete;
    SignalHandler& operator=(const SignalHandler&) = delete;

    static bool IsRunning() { return s_running > 0; }
    // Is Qt handling an event of its own accord (a drop-down list, a menu)? Then messages are posted, not sent.
    static bool IsInsideEvents();

private:
    static inline int s_running = 0;
};
