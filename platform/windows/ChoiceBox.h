#pragma once

// A message box with buttons of one's own. User-interface thread only; MessageBox.h has the usual ones.

#include "platform/base/String.h"

#include <functional>
#include <vector>

struct ChoiceBox {
    CString caption; // empty: the program's name
    CString text;
    bool links = false; // <a href="...">words</a> in the text can be clicked; all else stands there as it is
    UINT icon = 0;      // MB_ICON
    std::vector<CString> buttons;
    int defaultButton = 0;
    int escapeButton = -1; // also what closing the window answers; -1: a button must be pressed
    CString checkBox;      // empty: none
    bool checked = false;
    bool help = false;            // a button that posts WM_HELP to the owner, and leaves the box open
    std::function<bool()> isOver; // asked all the time; true: there is nothing to choose any more

    int Show(); // the index of the button; -1 when the box or the program ended meanwhile
};

// All boxes that wait for an answer, also those of MessageBox.h.
void BringMessagesToFront();
