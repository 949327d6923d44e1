#pragma once

// While one exists, the next dialog or message box over the main window is answered with these keys.

#include "app/shell/MainFrame.h"
#include "platform/windows/TestInput.h"

#include <functional>

class Answering {
public:
    explicit Answering(std::function<void()> keys) {
        GetMainFrame()->SetActiveWindow();
        TestInput::HandleMessages();
        s_keys = std::move(keys);
        GetMainFrame()->SetTimer(Timer, 1, [](HWND, UINT, UINT_PTR, DWORD) {
            if (s_keys && !GetMainFrame()->IsWindowEnabled()) {
                std::exchange(s_keys, nullptr)();
            }
        });
    }
    ~Answering() { GetMainFrame()->KillTimer(Timer); }
    bool WasAsked() const { return !s_keys; }

private:
    static constexpr UINT_PTR Timer = 0x7E57;
    static inline std::function<void()> s_keys;
};
