#include "platform/windows/QtFocus.h"

#include "platform/windows/Input.h"
#include "platform/windows/QtInput.h"

#include <QApplication>
#include <QDialog>
#include <QWindow>

namespace {

constexpr UINT_PTR LeftTimer = 1;
constexpr UINT LeftDelay = 150; // ms: a dialog that closes leaves nobody active for a moment

HWND focus = nullptr;
HWND capture = nullptr;
HWND active = nullptr;
QPointer<QWidget> grabber; // holds the desktop's mouse for the capture

void SetActive(HWND next) {
    if (next == active) {
        return;
    }
    const HWND before = std::exchange(active, next);
    SendMessage(before, WM_ACTIVATE, WA_INACTIVE, reinterpret_cast<LPARAM>(next));
    if (!next) {
        ForgetKeys();
        SetFocus(nullptr);
        SendMessage(before, WM_ACTIVATEAPP, FALSE);
        return;
    }
    if (!before) {
        SendMessage(next, WM_ACTIVATEAPP, TRUE);
    }
    SendMessage(next, WM_ACTIVATE, WA_ACTIVE, reinterpret_cast<LPARAM>(before));
}

bool IsAbove(const QWindow* window, const QWindow* owner) {
    do {
        window = window->transientParent();
    } while (window && window != owner);
    return window;
}

} // namespace

QtFocus::QtFocus() {
    connect(qApp, &QGuiApplication::focusWindowChanged, this, [this] { PostMessage(m_handle, WM_NULL); });
}
QtFocus::~QtFocus() {
    RemoveWindow(m_handle);
}

LRESULT QtFocus::WindowMessage(HWND, UINT message, WPARAM, LPARAM) {
    const QWindow* const front = QGuiApplication::focusWindow();
    if (!front && message != WM_TIMER) {
        SetTimer(m_handle, LeftTimer, LeftDelay);
        return 0;
    }
    KillTimer(m_handle, LeftTimer);
    if (!front) {
        SetActive(nullptr);
        return 0;
    }
    for (QWidget* const widget : QApplication::topLevelWidgets()) {
        if (Window* const window = widget->windowHandle() == front ? Window::Of(widget) : nullptr) {
            if (window->IsEnabled() || !ShowEnabledPopup(*window)) {
                SetActive(window->handle);
            }
        }
    }
    return 0;
}

void ActivateWindow(Window& window) {
    if (window.widget) {
        window.widget->raise();
        window.widget->activateWindow();
        SetActive(window.handle);
    }
}

void LoseInput(const Window& window) {
    if (const Window* const captured = Window::Find(capture); captured && captured->IsInside(&window)) {
        ReleaseCapture();
    }
    if (const Window* const focused = Window::Find(focus); focused && focused->IsInside(&window)) {
        SetFocus(window.IsChild() && window.parent ? window.parent->handle : nullptr);
    }
}

void WindowHidden(Window& window) {
    LoseInput(window);
    if (active == window.handle) {
        if (window.parent && window.parent->TopLevel()->IsVisible()) {
            ActivateWindow(*window.parent->TopLevel());
        } else {
            SetActive(nullptr);
        }
    }
}

Window* FindUsable(const Window& window) {
    for (const HWND handle : window.GetFamily()) {
        if (Window* const member = Window::Find(handle); member->IsVisible() && member->IsEnabled()) {
            return member;
        }
    }
    return nullptr;
}

bool ShowEnabledPopup(const Window& window) {
    if (Window* const popup = FindUsable(window)) {
        ActivateWindow(*popup);
        return true;
    }
    // Messages and the dialogs for files are Qt's own, not in our table. One may belong to another. And one that came
    // while the main window was minimized belongs to some other window, or to none.
    const QWindow* front = nullptr;
    QWidget* found = nullptr;
    for (QWidget* const widget : QApplication::topLevelWidgets()) {
        if (qobject_cast<QDialog*>(widget) && widget->isVisible() &&
            (!found || IsAbove(widget->windowHandle(), front))) {
            found = widget;
            front = widget->windowHandle();
        }
    }
    if (found) {
        found->raise();
        found->activateWindow();
    }
    return found;
}

HWND GetActiveWindow() {
    return active;
}

// --- Focus and capture -----------------------------------------------------------------------------------------------
HWND SetFocus(HWND handle) {
    Window* const window = Window::Find(handle);
    if (handle == focus || (window && !window->IsEnabled())) {
        return focus;
    }
    EndCompositionInControl();
    const HWND before = std::exchange(focus, handle);
    if (window) {
        Window* const top = window->TopLevel();
        top->lastFocus = handle;
        if (top->handle != active && top->IsVisible()) {
            ActivateWindow(*top);
        }
    }
    RouteInputAgain();
    SendMessage(before, WM_KILLFOCUS, reinterpret_cast<WPARAM>(handle));
    if (focus == handle && IsWindow(handle)) { // the handler may have moved it on
        // Who moves on with the keys sees where they go.
        window->widget->window()->setAttribute(Qt::WA_KeyboardFocusChange, GetKeyState(VK_TAB) < 0);
        window->widget->setFocus(Qt::OtherFocusReason);
        SendMessage(handle, WM_SETFOCUS, reinterpret_cast<WPARAM>(before));
    }
    return before;
}

void ActivateFocus() {
    Window* const focused = Window::Find(focus);
    if (focused && focused->TopLevel()->handle != active) {
        ActivateWindow(*focused->TopLevel());
    }
}

HWND GetFocus() {
    return IsWindow(focus) ? focus : nullptr;
}

HWND SetCapture(HWND window) {
    const HWND before = std::exchange(capture, window);
    if (!window) {
        CaptureEnded();
    }
    if (before != window) {
        RouteInputAgain();
        SendMessage(before, WM_CAPTURECHANGED, 0, reinterpret_cast<LPARAM>(window));
    }
    return before;
}

void ReleaseCapture() {
    if (grabber) {
        std::exchange(grabber, nullptr)->releaseMouse();
    }
    SetCapture(nullptr);
}

HWND GetCapture() {
    return IsWindow(capture) ? capture : nullptr;
}

void FollowCapture() {
    const Window* const window = Window::Find(capture);
    if (grabber && (!window || grabber != window->widget)) {
        std::exchange(grabber, nullptr)->releaseMouse();
    }
    // While a button is down the desktop sends us everything anyway.
    if (window && !grabber && !QGuiApplication::mouseButtons() && window->IsVisible()) {
        grabber = window->widget;
        grabber->grabMouse();
    }
}
