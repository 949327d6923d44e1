#pragma once

// Lets every thread ask the user something.

#include "platform/base/Messages.h"

#include <functional>

// Runs `ask`, which shows a dialog, on the user-interface thread, and waits for it. When the calling thread is told to
// end meanwhile (CWinThread::GetExitEvent), `close` runs there, and the answer is false at once. So both may only touch
// what they share with the caller, not what belongs to it. Also false when the program has no user interface.
bool AskUser(std::function<void()> ask, std::function<void()> close);

// Makes the calling thread the one that asks, as long as it lives.
class UserAsker final : WindowProcedure {
public:
    UserAsker();
    ~UserAsker();

private:
    LRESULT WindowMessage(HWND, UINT message, WPARAM, LPARAM lParam) override;
};
