#include "platform/windows/QtDialogs.h"

#include "platform/windows/QtFocus.h"

#include <QDialog>
#include <QScreen>

QSize GetRoomOnScreen(const QWidget& window) {
    constexpr int TitleBar = 40; // the highest that desktops add
    return window.screen()->availableGeometry().size() - QSize(0, TitleBar);
}

int RunDialog(QDialog& dialog, HWND owner) {
    Window* const found = Window::Find(owner);
    Window* const top = found ? found->TopLevel() : nullptr;
    const HWND disabled = top && top->IsEnabled() ? top->handle : nullptr;
    const HWND focused = GetFocus(); // loses it now
    if (disabled) {
        top->Enable(false);
    }
    struct Waker final : WindowProcedure { // ends the wait for a message when the dialog has closed
        LRESULT WindowMessage(HWND, UINT, WPARAM, LPARAM) override { return 0; }
        const HWND handle = AddWindow(*this);
        ~Waker() { RemoveWindow(handle); }
    } const waker;
    bool closed = false;
    QObject::connect(&dialog, &QDialog::finished, [&] {
        closed = true;
        PostMessage(waker.handle, WM_NULL);
    });
    dialog.setWindowModality(Qt::NonModal);
    dialog.show();
    dialog.activateWindow();
    for (MSG message; !closed && PumpMessage(message);) {
    }
    if (Window* window = Window::Find(disabled)) { // before the dialog is gone, or another program comes to the front
        window->Enable(true);
        ActivateWindow(*window);
        if (IsWindow(focused)) {
            SetFocus(focused);
        }
    }
    return dialog.result();
}
