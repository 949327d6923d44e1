#pragma once

// How the two numbers of a window's message become the parameters of its handler. The types of the parameters decide,
// so a handler is entered with ON_MESSAGE(WM_SIZE, OnSize) whatever it takes:
//
//   (UINT type, int width, int height)          WM_SIZE
//   (int x, int y)                              WM_MOVE
//   (UINT keys, CPoint point)                   mouse buttons and moves; WM_NC...: the hit code instead of the keys
//   (UINT keys, SHORT delta, CPoint point)      WM_MOUSEWHEEL
//   (CPoint point)                              WM_NCHITTEST
//   (UINT key, UINT repeated, UINT flags)       keys and characters
//   (UINT_PTR id)                               WM_TIMER
//   (CWnd* other)                               WM_SETFOCUS, WM_KILLFOCUS, WM_CAPTURECHANGED
//   (CWnd* window, CPoint point)                WM_CONTEXTMENU
//   (CWnd* window, UINT hit, UINT message)      WM_SETCURSOR, WM_MOUSEACTIVATE
//   (UINT state, CWnd* other, bool minimized)   WM_ACTIVATE
//   (bool on)                                   WM_ENABLE, WM_ENDSESSION
//   (bool on, UINT detail)                      WM_SHOWWINDOW, WM_ACTIVATEAPP
//   (UINT code, UINT position, CScrollBar* bar) WM_HSCROLL, WM_VSCROLL
//   (CDC* dc)                                   WM_ERASEBKGND
//   (CDC* dc, CWnd* control, UINT kind)         WM_CTLCOLOR...
//   (CMenu* menu, UINT index, bool system)      WM_INITMENUPOPUP
//   (UINT command, LPARAM)                      WM_SYSCOMMAND
//   (UINT event, DWORD_PTR record)              WM_DEVICECHANGE
//   (Record*)                                   WM_CREATE, WM_GETMINMAXINFO ...
//   (UINT or bool, Record*)                     WM_SIZING, WM_NCCALCSIZE, WM_DRAWITEM ...

#include "platform/base/Rect.h"
#include "platform/base/WindowMessages.h"

#include <type_traits>

// For ON_MESSAGE: all of WM_CTLCOLORMSGBOX to WM_CTLCOLORSTATIC that have no entry of their own.
inline constexpr UINT WM_CTLCOLOR = 0x0019;

class CDC;
class CMenu;
class CScrollBar;
class CWnd;

// The object of a handle that came as a number.
CWnd* WindowOf(UINT_PTR handle);
CScrollBar* ScrollBarOf(UINT_PTR handle); // null for a window's own bar
CDC* DeviceContextOf(UINT_PTR handle);
CMenu* MenuOf(UINT_PTR handle);

template<class Class, class Result>
Result CallHandler(std::type_identity_t<Class>& self, Result (Class::*handler)(UINT, int, int), UINT, WPARAM wParam,
                   LPARAM lParam) {
    return (self.*handler)(UINT(wParam), LOWORD(lParam), HIWORD(lParam));
}
template<class Class, class Result>
Result CallHandler(std::type_identity_t<Class>& self, Result (Class::*handler)(int, int), UINT, WPARAM, LPARAM lParam) {
    return (self.*handler)(GET_X_LPARAM(lParam), GET_Y_LPARAM(lParam));
}
template<class Class, class Result>
Result CallHandler(std::type_identity_t<Class>& self, Result (Class::*handler)(UINT, CPoint), UINT, WPARAM wParam,
                   LPARAM lParam) {
    return (self.*handler)(UINT(wParam), CPoint(lParam));
}
template<class Class, class Result>
Result CallHandler(std::type_identity_t<Class>& self, Result (Class::*handler)(UINT, SHORT, CPoint), UINT,
                   WPARAM wParam, LPARAM lParam) {
    return (self.*handler)(LOWORD(wParam), SHORT(HIWORD(wParam)), CPoint(lParam));
}
template<class Class, class Result>
Result CallHandler(std::type_identity_t<Class>& self, Result (Class::*handler)(CPoint), UINT, WPARAM, LPARAM lParam) {
    return (self.*handler)(CPoint(lParam));
}
template<class Class, class Result>
Result CallHandler(std::type_identity_t<Class>& self, Result (Class::*handler)(UINT, UINT, UINT), UINT, WPARAM wParam,
                   LPARAM lParam) {
    return (self.*handler)(UINT(wParam), LOWORD(lParam), HIWORD(lParam));
}
template<class Class, class Result>
Result CallHandler(std::type_identity_t<Class>& self, Result (Class::*handler)(UINT_PTR), UINT, WPARAM wParam, LPARAM) {
    return (self.*handler)(wParam);
}
template<class Class, class Result>
Result CallHandler(std::type_identity_t<Class>& self, Result (Class::*handler)(CWnd*), UINT number, WPARAM wParam,
                   LPARAM lParam) {
    return (self.*handler)(WindowOf(number == WM_CAPTURECHANGED ? UINT_PTR(lParam) : wParam));
}
template<class Class, class Result>
Result CallHandler(std::type_identity_t<Class>& self, Result (Class::*handler)(CWnd*, CPoint), UINT, WPARAM wParam,
                   LPARAM lParam) {
    return (self.*handler)(WindowOf(wParam), CPoint(lParam));
}
template<class Class, class Result>
Result CallHandler(std::type_identity_t<Class>& self, Result (Class::*handler)(CWnd*, UINT, UINT), UINT, WPARAM wParam,
                   LPARAM lParam) {
    return (self.*handler)(WindowOf(wParam), UINT(GET_X_LPARAM(lParam)), HIWORD(lParam));
}
template<class Class, class Result>
Result CallHandler(std::type_identity_t<Class>& self, Result (Class::*handler)(UINT, CWnd*, bool), UINT, WPARAM wParam,
                   LPARAM lParam) {
    return (self.*handler)(LOWORD(wParam), WindowOf(lParam), HIWORD(wParam) != 0);
}
template<class Class, class Result>
Result CallHandler(std::type_identity_t<Class>& self, Result (Class::*handler)(bool), UINT, WPARAM wParam, LPARAM) {
    return (self.*handler)(wParam != 0);
}
template<class Class, class Result>
Result CallHandler(std::type_identity_t<Class>& self, Result (Class::*handler)(bool, UINT), UINT, WPARAM wParam,
                   LPARAM lParam) {
    return (self.*handler)(wParam != 0, UINT(lParam));
}
template<class Class, class Result>
Result CallHandler(std::type_identity_t<Class>& self, Result (Class::*handler)(UINT, UINT, CScrollBar*), UINT,
                   WPARAM wParam, LPARAM lParam) {
    return (self.*handler)(LOWORD(wParam), UINT(wParam >> 16), ScrollBarOf(lParam));
}
template<class Class, class Result>
Result CallHandler(std::type_identity_t<Class>& self, Result (Class::*handler)(CDC*), UINT, WPARAM wParam, LPARAM) {
    return (self.*handler)(DeviceContextOf(wParam));
}
template<class Class, class Result>
Result CallHandler(std::type_identity_t<Class>& self, Result (Class::*handler)(CDC*, CWnd*, UINT), UINT number,
                   WPARAM wParam, LPARAM lParam) {
    return (self.*handler)(DeviceContextOf(wParam), WindowOf(lParam), number - WM_CTLCOLORMSGBOX);
}
template<class Class, class Result>
Result CallHandler(std::type_identity_t<Class>& self, Result (Class::*handler)(CMenu*, UINT, bool), UINT, WPARAM wParam,
                   LPARAM lParam) {
    return (self.*handler)(MenuOf(wParam), LOWORD(lParam), HIWORD(lParam) != 0);
}
template<class Class, class Result>
Result CallHandler(std::type_identity_t<Class>& self, Result (Class::*handler)(UINT, LPARAM), UINT, WPARAM wParam,
                   LPARAM lParam) {
    return (self.*handler)(UINT(wParam), lParam);
}
template<class Class, class Result>
Result CallHandler(std::type_identity_t<Class>& self, Result (Class::*handler)(UINT, DWORD_PTR), UINT, WPARAM wParam,
                   LPARAM lParam) {
    return (self.*handler)(UINT(wParam), DWORD_PTR(lParam));
}
template<class Class, class Result, class Record>
Result CallHandler(std::type_identity_t<Class>& self, Result (Class::*handler)(Record*), UINT, WPARAM, LPARAM lParam) {
    return (self.*handler)(reinterpret_cast<Record*>(lParam));
}
template<class Class, class Result, class Number, class Record>
Result CallHandler(std::type_identity_t<Class>& self, Result (Class::*handler)(Number, Record*), UINT, WPARAM wParam,
                   LPARAM lParam) {
    return (self.*handler)(static_cast<Number>(wParam), reinterpret_cast<Record*>(lParam));
}
