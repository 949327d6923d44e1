#include "platform/windows/ControlsQt.h"

#include "platform/windows/DC.h"
#include "platform/windows/Look.h"
#include "platform/windows/QtFont.h"
#include "platform/windows/QtPump.h"
#include "platform/windows/WindowSurface.h"

#include <QAbstractScrollArea>
#include <QImage>
#include <QKeyEvent>
#include <QPainter>
#include <QScrollBar>

#include <map>

namespace {

void SendOrPost(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    const SignalHandler handler;
    if (SignalHandler::IsInsideEvents()) {
        PostMessage(window, message, wParam, lParam);
    } else {
        SendMessage(window, message, wParam, lParam);
    }
}

// A list that is told "down" by the program moves as if the key had been pressed.
bool PressKey(QWidget& widget, WPARAM key) {
    static const std::map<WPARAM, int> keys = {
        {VK_UP, Qt::Key_Up},        {VK_DOWN, Qt::Key_Down},     {VK_LEFT, Qt::Key_Left},
        {VK_RIGHT, Qt::Key_Right},  {VK_HOME, Qt::Key_Home},     {VK_END, Qt::Key_End},
        {VK_PRIOR, Qt::Key_PageUp}, {VK_NEXT, Qt::Key_PageDown}, {VK_SPACE, Qt::Key_Space},
    };
    const auto found = keys.find(key);
    if (found == keys.end()) {
        return false;
    }
    QKeyEvent press(QEvent::KeyPress, found->second, Qt::NoModifier);
    return static_cast<QObject&>(widget).event(&press); // past the filter that makes messages of keys
}

// What lies under the pointer scrolls, whoever has the focus: the program passes the wheel on.
bool Scroll(QWidget& widget, int delta) {
    constexpr int StepsPerNotch = 3;
    const auto* const area = qobject_cast<QAbstractScrollArea*>(&widget);
    QScrollBar* const bar = area ? area->verticalScrollBar() : nullptr;
    if (!bar || bar->minimum() == bar->maximum()) {
        return false;
    }
    bar->setValue(bar->value() - delta * StepsPerNotch * bar->singleStep() / WHEEL_DELTA);
    return true;
}

} // namespace

QPixmap ToPixmap(const PixelView& picture) {
    const PixelView pixels = picture.doubled ? picture.Doubled() : picture;
    const QImage image(pixels.bits, pixels.width, pixels.height, pixels.stride, QImage::Format_ARGB32);
    QPixmap pixmap = QPixmap::fromImage(image.copy()); // else it may go on using these pixels
    pixmap.setDevicePixelRatio(picture.doubled ? 2 : 1);
    return pixmap;
}

void TellParent(const QWidget* widget, int code) {
    const Window* const control = Window::Of(widget);
    if (control && control->parent) {
        SendOrPost(control->parent->handle, WM_COMMAND, MakeLong(control->id, code),
                   reinterpret_cast<LPARAM>(control->handle));
    }
}

void TellParentScroll(const QWidget* widget, bool vertical, int code, int position) {
    const Window* const control = Window::Of(widget);
    if (control && control->parent) {
        SendOrPost(control->parent->handle, vertical ? WM_VSCROLL : WM_HSCROLL,
                   static_cast<WPARAM>(code) | WPARAM{static_cast<UINT>(position)} << 16,
                   reinterpret_cast<LPARAM>(control->handle));
    }
}

LRESULT TellParent(const QWidget* widget, int code, NMHDR* record) {
    const Window* const control = Window::Of(widget);
    if (!control || !control->parent) {
        return 0;
    }
    const SignalHandler handler;
    *record = {control->handle, static_cast<UINT_PTR>(control->id), code};
    return SendMessage(control->parent->handle, WM_NOTIFY, record->idFrom, reinterpret_cast<LPARAM>(record));
}

LRESULT DefaultControlMessage(Window& control, UINT message, WPARAM wParam, LPARAM lParam) {
    if (message == WM_SETFONT && wParam) {
        control.widget->setFont(ToQFont(CFont::FromHandle(reinterpret_cast<HFONT>(wParam))->GetLogFont()));
    }
    if (message == WM_KEYDOWN && !CurrentInput() && PressKey(*control.widget, wParam)) {
        return 0;
    }
    if (message == WM_MOUSEWHEEL && !CurrentInput() && Scroll(*control.widget, static_cast<SHORT>(HIWORD(wParam)))) {
        return TRUE;
    }
    return DefaultWindowMessage(control, message, wParam, lParam);
}

void DrawOwnItem(const Window& control, QPainter& painter, const QRect& place, DRAWITEMSTRUCT item) {
    if (!control.parent || place.isEmpty()) {
        return;
    }
    const bool marked = item.itemState & ODS_SELECTED && item.CtlType == ODT_COMBOBOX;
    const int background = item.CtlType != ODT_COMBOBOX ? COLOR_BTNFACE : marked ? COLOR_HIGHLIGHT : COLOR_WINDOW;
    CClientDC screen(CWnd::FromHandle(control.parent->handle));
    CBitmap bitmap;
    bitmap.CreateCompatibleBitmap(&screen, place.width(), place.height());
    CDC dc;
    dc.CreateCompatibleDC(&screen);
    dc.SelectObject(&bitmap);
    dc.SetTextColor(GetSysColor(marked ? COLOR_HIGHLIGHTTEXT : COLOR_WINDOWTEXT));
    dc.SetBkColor(GetSysColor(background));
    if (control.font) {
        dc.SelectObject(CFont::FromHandle(control.font));
    }
    const CRect all({}, bitmap.GetSize());
    dc.FillRect(&all, GetSysColorBrush(background));
    item.CtlID = static_cast<UINT>(control.id);
    item.hwndItem = control.handle;
    item.hDC = dc.GetSafeHdc();
    item.rcItem = all;
    SendMessage(control.parent->handle, WM_DRAWITEM, item.CtlID, reinterpret_cast<LPARAM>(&item));

    const PixelSurface& pixels = bitmap.GetPixels();
    painter.save();
    CountPixelsFrom(place.topLeft(), painter);
    painter.drawImage(0, 0, QImage(pixels.bits, pixels.width, pixels.height, pixels.stride, QImage::Format_RGB32));
    painter.restore();
}
