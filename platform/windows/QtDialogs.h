#pragma once

// Inside the layer, with Qt: runs a dialog that Qt brings along in our own message loop.

#include "platform/base/Types.h"

class QDialog;
class QSize;
class QWidget;

// Disables the owner meanwhile; null: none. Answers the dialog's result.
int RunDialog(QDialog& dialog, HWND owner);

QSize GetRoomOnScreen(const QWidget& window); // with the title bar that the desktop adds
