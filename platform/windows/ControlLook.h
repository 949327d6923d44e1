#pragma once

// How Qt's controls are drawn: flat, with one blue for what is chosen and for the button that Enter presses.

class QIcon;
class QStyle;

QStyle* MakeControlLook(); // for QApplication, which deletes it

QIcon OwnIcon(const char* name); // a drawing of this folder
