#pragma once

// Inside the layer, with Qt: turns what Qt tells about mouse, keys and desktop into messages, and gives back to Qt's
// controls what no object of ours took.
//
// No handler runs while Qt delivers an event, except to ask WM_NCHITTEST: everything is queued first.

#include "platform/windows/WindowTable.h"

#include <QObject>

class QtInput final : public QObject {
public:
    QtInput();

    bool eventFilter(QObject* receiver, QEvent* event) override;

private:
    bool TakeInput(QWidget* receiver, QEvent* event);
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

// Focus or capture have changed: what people did before we got to know of it belongs to who has them now.
void RouteInputAgain();

// A menu has opened. It gets the keys that the user typed while it was opening.
void GiveKeysToMenu();

HWND GetHoveredWindow();        // the pointer was last seen there
void EndCompositionInControl(); // so that it is kept when the focus goes elsewhere
void ForgetKeys();              // other programs hear when they are released
