#include "platform/windows/QtDialogs.h"

#include "platform/windows/QtFocus.h"
#include "platform/windows/WaitingWindows.h"

#include <QDialog>
#include <QGuiApplication>
#include <QScreen>

#include <optional>

QSize GetRoomOnScreen(const QWidget& window) {
    constexpr int TitleBar = 40; // the highest that desktops add
    return window.screen()->availableGeometry().size() - QSize(0, TitleBar);
}

namespace {

// While somebody has to answer, nobody is busy.
class UsualPointer {
public:
    UsualPointer() {
        for (; IsBusy(); ++m_count) {
            QGuiApplication::restoreOverrideCursor();
        }
    }
    ~UsualPointer() {
        for (; m_count > 0; --m_count) {
            QGuiApplication::setOverrideCursor(Qt::WaitCursor);
        }
    }
    UsualPointer(const UsualPointer&) = delete;
    UsualPointer& operator=(const UsualPointer&) = delete;

private:
    static bool IsBusy() {
        const QCursor* const pointer = QGuiApplication::overrideCursor();
        return pointer && pointer->shape() == Qt::WaitCursor;
    }

    int m_count = 0;
};

} // namespace

int RunDialog(QDialog& dialog, HWND owner) {
    const UsualPointer pointer;
    const HWND active = GetActiveWindow(), focused = GetFocus(); // which loses it now
    std::optional<WaitingWindows> waiting(owner);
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
    waiting.reset(); // before the dialog is gone, or another program comes to the front
    if (Window* const window = Window::Find(active); window && window->IsEnabled()) {
        ActivateWindow(*window);
        if (IsWindow(focused)) {
            SetFocus(focused);
        }
    }
    return dialog.result();
}
