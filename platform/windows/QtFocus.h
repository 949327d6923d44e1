#pragma once

// Inside the layer, with Qt: who has the foreground, the keyboard and the mouse.

#include "platform/windows/WindowTable.h"

#include <QObject>

// Follows the desktop when another window comes to the foreground.
class QtFocus final : public QObject, private WindowProcedure {
public:
    QtFocus();
    ~QtFocus() override;

private:
    LRESULT WindowMessage(HWND, UINT message, WPARAM wParam, LPARAM lParam) override;

    const HWND m_handle = AddWindow(*this); // no handler runs while Qt delivers an event, so we post to ourselves
};

void ActivateWindow(Window& window);         // a top-level one
bool ShowEnabledPopup(const Window& window); // the dialog that keeps it from hearing anything; false: none
// Of the windows that belong together the first that does not wait for another. Null: all wait for a dialog of Qt's.
Window* FindUsable(const Window& window);
void LoseInput(const Window& window); // the mouse and the keyboard, if it or a child has them
void WindowHidden(Window& window);    // that, and the foreground go elsewhere
HWND GetActiveWindow();

void ActivateFocus();       // the window that has the keyboard: only there do dead keys and input methods work
HWND SetFocus(HWND window); // null: nobody. Answers who had it
HWND GetFocus();
HWND SetCapture(HWND window);
HWND GetCapture();
void FollowCapture(); // before waiting: the mouse is held although no button is down
void CaptureEnded();  // the pointer's picture is that of the window below it again
