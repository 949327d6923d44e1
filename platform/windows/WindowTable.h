#pragma once

// Inside the layer, with Qt: what stands behind a window handle. A window belongs to the thread that made it; only
// those of the user-interface thread have a widget, the others just answer messages.

#include "platform/windows/WindowPixels.h"
#include "platform/windows/Wnd.h"

#include <QMenuBar>
#include <QPointer>
#include <QRegion>
#include <QWidget>

#include <chrono>

class Window;
Window* NextWindowToPaint(); // that wants WM_PAINT; null: none

// What windows of one name have in common.
struct WindowClass {
    CString name;
    UINT style = 0; // CS_
    HCURSOR cursor = nullptr;
    HBRUSH background = nullptr;
    HICON icon = nullptr;

    // A standard control brings a widget of Qt, the object that stands for one nobody derived from, and the answers to
    // its own messages, which end with DefaultWindowMessage. WM_GETTEXT fills the CString that lParam points to.
    QWidget* (*makeWidget)(const CREATESTRUCTW& create) = nullptr;
    CWnd* (*makeObject)() = nullptr;
    LRESULT (*answer)(Window& window, UINT message, WPARAM wParam, LPARAM lParam) = nullptr;
};
void AddWindowClass(const WindowClass& windowClass);
const WindowClass* FindWindowClass(const CString& name); // upper and lower case are the same

// Posted to ourselves, since no handler may run while Qt delivers an event.
inline constexpr UINT WM_FITTODESKTOP = 0x03F0;  // the desktop moved or resized a top-level window
inline constexpr UINT WM_DISABLEDCLICK = 0x03F1; // the mouse was pressed in a top-level window that is disabled

// What every window does with a message that its object and its class leave.
LRESULT DefaultWindowMessage(Window& window, UINT message, WPARAM wParam, LPARAM lParam);

inline QRect ToQRect(const CRect& rect) {
    return {rect.left, rect.top, rect.Width(), rect.Height()};
}
inline CRect FromQRect(const QRect& rect) {
    return {{rect.x(), rect.y()}, CSize(rect.width(), rect.height())};
}

class Window final : public WindowProcedure {
public:
    // Null when WM_CREATE refuses.
    static HWND Create(const CREATESTRUCTW& create, CWnd* object);
    static Window* Find(HWND handle);             // null: gone
    static Window* Of(const QWidget* widget);     // null: not one of ours
    static Window* Around(const QWidget* widget); // of the widget, or the next above it in the same top-level window

    LRESULT WindowMessage(HWND, UINT message, WPARAM wParam, LPARAM lParam) override;
    LRESULT Answer(UINT message, WPARAM wParam, LPARAM lParam); // without the object
    void Destroy();

    CWnd* Object(); // a plain one when nobody attached theirs
    CWnd* AttachedObject() const { return m_object; }
    void Attach(CWnd* object) { m_object = object; }

    bool IsChild() const { return style & WS_CHILD; }
    bool IsControl() const { return windowClass.makeWidget; }
    bool IsVisible() const;                   // with all its parents
    bool IsEnabled() const;                   // the same
    bool IsInside(const Window* other) const; // that window itself, or a child at any depth
    Window* TopLevel();
    std::vector<HWND> GetFamily() const; // the top-level windows that belong together, each after its owner

    CRect ScreenRect() const;
    CPoint ClientOrigin() const; // on the screen
    CRect ClientRect() const { return {CPoint(), client.Size()}; }

    void Show(int command); // SW_
    void Enable(bool on);
    bool ChangeStyle(DWORD& which, DWORD remove, DWORD add, UINT setPosFlags);
    void ShowIcon(HICON icon);
    void Place(const CRect& newRect, UINT flags = 0);
    void PlaceInOrder(HWND insertAfter);
    void SetParent(Window* newParent);
    void FitToWidget(); // after the desktop moved or resized it
    void FitToScreen(); // which may have finer pixels than the last one

    void Invalidate(const QRegion& part, bool eraseToo); // in client coordinates
    void InvalidateAll();                                // with frames and children
    void InvalidateFrame();
    void PaintNow(); // what lies inside it too
    // When Qt wants a control painted whose object does that; false: Qt paints it.
    bool PaintControl(QPaintEvent* event);
    void PaintByQt(); // meanwhile: the control's own look, into its object's pixels

    HWND handle = nullptr;
    const WindowClass& windowClass;
    QPointer<QWidget> widget;
    Window* parent = nullptr;      // of a top-level window: its owner
    std::vector<Window*> children; // the topmost first
    std::vector<Window*> owned;    // top-level windows that close with this one
    DWORD style;
    DWORD extendedStyle;
    int id = 0; // of a child
    CString text;
    HFONT font = nullptr;
    CRect rect;                           // from the parent's client area, or on the screen
    CRect client;                         // from the window's own top left corner
    std::shared_ptr<WindowPixels> pixels; // what a control shows is Qt's, unless its object paints it

    QRegion update; // what WM_PAINT has to paint, in client coordinates
    bool erase = false;
    bool paintFrame = false;
    std::chrono::steady_clock::time_point paintAgain; // nobody began painting when asked: not before this moment
    bool wantsMouseLeave = false;
    bool takesFocus = false; // of a control: when it is clicked
    CMenu* menu = nullptr;   // of a top-level window
    QPointer<QMenuBar> menuBar;
    HWND lastFocus = nullptr; // of a top-level window: who had the keyboard when it was last active

private:
    Window(const WindowClass& itsClass, const CREATESTRUCTW& create, CWnd* object);
    void MakeWidget(const CREATESTRUCTW& create);
    void MoveWidget();
    void CalculateFrame(const CSize& before); // by WM_NCCALCSIZE; what is new gets repainted
    bool HasFixedSize() const;
    void LimitSize(); // by WM_GETMINMAXINFO
    void SendSize();
    UINT SizeState() const;
    LRESULT Call(UINT message, WPARAM wParam, LPARAM lParam);
    LRESULT PaintByMessage();
    void NeedsPaint();
    void NeedsNoPaint();
    friend Window* NextWindowToPaint();
    void SendDestroy();
    void FinishDestroying();

    CWnd* m_object = nullptr;
    std::unique_ptr<CWnd> m_plainObject;
    bool m_destroying = false;
    bool m_waitsForPaint = false;
    QPaintEvent* m_paintEvent = nullptr; // while a control is painted
    UINT m_sizeState = 0;                // as last told by WM_SIZE
};

// Calls the object's WindowProc, and keeps the message for CWnd::Default.
LRESULT CallObject(CWnd& object, UINT message, WPARAM wParam, LPARAM lParam);

bool AnyWindowToPaint(); // perhaps only in a moment

// Windows die in steps: their handle at once, their widget when no code of Qt is running that may still use it, this
// record when no handler is running.
void DeleteDeadWindows();
