#pragma once

// Inside the layer, with Qt: runs a dialog that Qt brings along in our own message loop.

#include "platform/base/Types.h"

class QDialog;
class QSize;
class QWidget;

int RunDialog(QDialog& dialog, HWND owner); // answers the dialog's result; see WaitingWindows.h

QSize GetRoomOnScreen(const QWidget& window); // with the title bar that the desktop adds
