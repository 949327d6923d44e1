#pragma once

// While somebody answers a dialog, the main window waits, and all that belongs to it: nobody changes the film behind
// the dialog that works with it. User-interface thread only.

#include "platform/base/Types.h"

#include <vector>

class WaitingWindows {
public:
    explicit WaitingWindows(HWND owner); // of a dialog that is made or shown afterwards
    ~WaitingWindows();                   // those that waited for this dialog alone work again
    WaitingWindows(const WaitingWindows&) = delete;
    WaitingWindows& operator=(const WaitingWindows&) = delete;

private:
    void Add(HWND member); // and its family

    std::vector<HWND> m_windows;
};

// Above whom a dialog stays in front: the active window, or the main one while another program is active.
HWND FindDialogOwner();
