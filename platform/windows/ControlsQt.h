#pragma once

// Inside the layer, with Qt: what the standard controls do alike. A control is a widget of Qt: its messages are
// answered by changing that widget, and the widget's signals become messages to the parent.

#include "platform/windows/Controls.h"
#include "platform/windows/Picture.h"
#include "platform/windows/WindowTable.h"

#include <QPixmap>
#include <QString>

inline QString ToQt(const CString& text) {
    return QString::fromUtf16(text.GetString(), text.GetLength());
}
inline QString TextAt(LPARAM address) {
    return QString::fromUtf16(reinterpret_cast<const char16_t*>(address));
}
inline CString FromQt(const QString& text) {
    return CString(text.toStdU16String());
}
inline LRESULT PutText(const QString& text, LPARAM address) {
    *reinterpret_cast<CString*>(address) = FromQt(text);
    return text.size();
}

QPixmap ToPixmap(const PixelView& picture);

// Called by the widget's signals: tells the parent by WM_COMMAND. While Qt works of its own accord, as in an open list,
// the message is posted. Afterwards the window may be gone, but not the widget.
void TellParent(const QWidget* control, int code);
// By WM_HSCROLL or WM_VSCROLL.
void TellParentScroll(const QWidget* control, bool vertical, int code, int position);
// By WM_NOTIFY; answers what the parent did. The record begins with its NMHDR.
LRESULT TellParent(const QWidget* control, int code, NMHDR* record);

// The end of every control's answers: fonts, and keys that the program itself has sent.
LRESULT DefaultControlMessage(Window& control, UINT message, WPARAM wParam, LPARAM lParam);

// Asks the parent, which asks the control's own object first, to draw an item.
class QPainter;
void DrawOwnItem(const Window& control, QPainter& painter, const QRect& place, DRAWITEMSTRUCT item);
