#pragma once

// Inside the layer, with Qt: turns what Qt tells about mouse, keys and desktop into messages, and gives back to Qt's
// controls what no object of ours took. Also who has the keyboard, the mouse and the foreground.
//
// No handler runs while Qt delivers an event, except to ask WM_NCHITTEST: everything is queued first.

#include "platform/windows/Input.h"
#include "platform/windows/WindowTable.h"

#include <QObject>

class QtInput final : public QObject {
public:
    QtInput();
    ~QtInput() override;

    bool eventFilter(QObject* receiver, QEvent* event) override;

private:
    bool TakeInput(QWidget* receiver, QEvent* event);

    struct Desktop;
    std::unique_ptr<Desktop> m_desktop;
};

// Gives the input message being dispatched to the control it was meant for. False: there is none, or its characters
// come later.
bool HandBack(const Window& window, UINT message);

// Around a message loop: input that Qt delivers there is new, even if the loop runs in a control that got some back.
class OutsideHandingBack {
public:
    OutsideHandingBack();
    ~OutsideHandingBack();

private:
    const int m_before;
};

// Asks WM_MOUSEACTIVATE and WM_SETCURSOR, if the message comes from the mouse itself.
void BeforeMouseMessage(Window& window, UINT message, WPARAM wParam);

void ActivateWindow(Window& window);         // a top-level one
void ShowEnabledPopup(const Window& window); // the dialog that keeps it from hearing anything
void LoseInput(const Window& window);        // the mouse and the keyboard, if it or a child has them
void WindowHidden(Window& window);           // that, and the foreground go elsewhere
HWND GetActiveWindow();

HWND SetFocus(HWND window); // null: nobody. Answers who had it
HWND GetFocus();
HWND SetCapture(HWND window);
HWND GetCapture();
void FollowCapture(); // before waiting: the mouse is held although no button is down
