#include "platform/windows/WaitingWindows.h"

#include "platform/windows/QtFocus.h"
#include "platform/windows/WinApp.h"
#include "platform/windows/Wnd.h"

#include <algorithm>

namespace {

HWND GetMainWindow() {
    const CWnd* const window = AfxGetMainWnd();
    return window ? window->m_hWnd : nullptr;
}

} // namespace

WaitingWindows::WaitingWindows(HWND owner) {
    Add(owner);
    Add(GetMainWindow());
}

void WaitingWindows::Add(HWND member) {
    const Window* const found = Window::Find(member);
    for (const HWND handle : found ? found->GetFamily() : std::vector<HWND>()) {
        if (Window* const window = Window::Find(handle); window && !(window->style & WS_DISABLED)) {
            m_windows.push_back(handle);
            window->Enable(false);
        }
    }
}

WaitingWindows::~WaitingWindows() {
    for (const HWND handle : m_windows) {
        if (Window* const window = Window::Find(handle); window && window->style & WS_DISABLED) {
            window->Enable(true);
        }
    }
}

HWND FindDialogOwner() {
    const HWND active = GetActiveWindow();
    const Window* const main = Window::Find(GetMainWindow());
    if (!main || !main->IsVisible() || main->widget->isMinimized()) {
        return active;
    }
    const Window* const usable = FindUsable(*main);
    return std::ranges::count(main->GetFamily(), active) ? active : usable ? usable->handle : main->handle;
}
