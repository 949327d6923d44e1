#include "platform/windows/TestInput.h"

#include "platform/base/Wait.h"
#include "platform/windows/QtKeys.h"
#include "platform/windows/WindowSystem.h"
#include "platform/windows/Wnd.h"

#include <QApplication>
#include <QPointer>
#include <QWheelEvent>
#include <QWidget>
#include <QWindow>

#include <algorithm>

// As declared by Qt's own test library.
Q_GUI_EXPORT void qt_handleMouseEvent(QWindow* window, const QPointF& local, const QPointF& global,
                                      Qt::MouseButtons state, Qt::MouseButton button, QEvent::Type type,
                                      Qt::KeyboardModifiers modifiers, int timestamp);
Q_GUI_EXPORT void qt_handleKeyEvent(QWindow* window, QEvent::Type type, int key, Qt::KeyboardModifiers modifiers,
                                    const QString& text = QString(), bool repeat = false, ushort count = 1);

namespace TestInput {
namespace {

QPointer<QWindow> pressedIn; // gets everything until the last button is up
Qt::MouseButtons pressed;
Qt::KeyboardModifiers heldModifiers;
QPoint place;
int timestamp = 0; // later than the double-click time after each click

Qt::MouseButton ToQt(int button) {
    return button == VK_RBUTTON ? Qt::RightButton : button == VK_MBUTTON ? Qt::MiddleButton : Qt::LeftButton;
}

Qt::KeyboardModifier ToModifier(int key) {
    return key == VK_SHIFT ? Qt::ShiftModifier : key == VK_CONTROL ? Qt::ControlModifier : Qt::AltModifier;
}

bool together = false;

// Events arrive while Qt handles events, as they do in the program.
template<class Event>
void Deliver(Event event) {
    if (together) {
        return event();
    }
    QMetaObject::invokeMethod(qApp, event, Qt::QueuedConnection);
    HandleMessages();
}

void SendMouse(QEvent::Type type, Qt::MouseButton button) {
    if (!pressedIn || !pressed) {
        pressedIn = QGuiApplication::topLevelAt(place);
    }
    pressed.setFlag(button, type == QEvent::MouseButtonPress);
    timestamp += 10;
    Deliver([=] {
        if (pressedIn) {
            qt_handleMouseEvent(pressedIn, pressedIn->mapFromGlobal(place), place, pressed, button, type, heldModifiers,
                                timestamp);
        }
    });
}

void SendKey(QEvent::Type type, int key, Qt::KeyboardModifiers modifiers, const QString& text = {}) {
    // Nobody types before the new window has come up: the desktop gives it the keyboard a moment later.
    for (int tries = 0; !together && !QGuiApplication::focusWindow() && tries < 20; ++tries) {
        HandleMessages(10);
    }
    Deliver([=] {
        if (QWindow* window = QGuiApplication::focusWindow()) {
            qt_handleKeyEvent(window, type, key, modifiers, text);
        }
    });
}

} // namespace

WindowSystem* system = nullptr; // from the first Start on, and kept: the message queue ends before statics do

void Start() {
    static int count = 1;
    static char name[] = "test";
    static char* arguments[] = {name, nullptr};
    system = system ? system : new WindowSystem(count, arguments);
}

void HandleMessages(int milliseconds) {
    const DWORD end = GetTickCount() + static_cast<DWORD>(milliseconds);
    do {
        for (MSG message; PeekMessage(&message, nullptr, 0, 0, PM_NOREMOVE);) {
            if (!PumpMessage(message)) {
                return;
            }
        }
        if (milliseconds) {
            Sleep(1);
        }
    } while (static_cast<INT>(end - GetTickCount()) > 0);
}

void Move(const CPoint& to) {
    place = {to.x, to.y};
    SendMouse(QEvent::MouseMove, Qt::NoButton);
}
void Press(int button) {
    SendMouse(QEvent::MouseButtonPress, ToQt(button));
}
void Release(int button) {
    SendMouse(QEvent::MouseButtonRelease, ToQt(button));
}

void Click(const CPoint& at, int button) {
    Move(at);
    Press(button);
    Release(button);
    timestamp += 1000;
}
void Click(const CWnd& window, int button) {
    CRect rect;
    window.GetWindowRect(&rect);
    Click(rect.CenterPoint(), button);
}

void DoubleClick(const CPoint& at) {
    Click(at);
    timestamp -= 1000;
    Click(at);
}

void Wheel(int notches) {
    Deliver([=] {
        if (QWidget* widget = QApplication::widgetAt(place)) {
            QWheelEvent event(widget->mapFromGlobal(place), place, {}, {0, notches * WHEEL_DELTA}, pressed,
                              Qt::NoModifier, Qt::NoScrollPhase, false);
            QCoreApplication::sendEvent(widget, &event);
        }
    });
}

void Key(int key, std::initializer_list<int> held) {
    Qt::KeyboardModifiers modifiers = heldModifiers;
    for (const int modifier : held) {
        modifiers |= ToModifier(modifier);
    }
    const int code = QtKeyOf(key);
    const bool writes = code < 0x80 && !(modifiers & ~Qt::AltModifier);
    const QString text = writes ? QString(QChar(code)).toLower() : QString();
    SendKey(QEvent::KeyPress, code, modifiers, text);
    SendKey(QEvent::KeyRelease, code, modifiers, text);
}

// The event of a modifier carries those that were held before it.
void Hold(int modifier, bool down) {
    const Qt::KeyboardModifiers before = heldModifiers;
    heldModifiers.setFlag(ToModifier(modifier), down);
    if (heldModifiers != before) {
        SendKey(down ? QEvent::KeyPress : QEvent::KeyRelease, QtKeyOf(modifier), before);
    }
}

void Together(const std::function<void()>& input) {
    Deliver([&] {
        together = true;
        input();
        together = false;
    });
}

void Type(const char* text) {
    for (const QChar character : QString::fromUtf8(text)) {
        const int code = character.toUpper().unicode();
        SendKey(QEvent::KeyPress, code, Qt::NoModifier, character);
        SendKey(QEvent::KeyRelease, code, Qt::NoModifier, character);
    }
}

void Compose(const char* text) {
    QInputMethodEvent event(QString::fromUtf8(text), {});
    QCoreApplication::sendEvent(QGuiApplication::focusObject(), &event);
    HandleMessages();
}

} // namespace TestInput
