#pragma once

// The help: a window of its own, which can be read beside the film and beside any open dialog.

#include "platform/base/String.h"

// The path of a page, and a named place in it. The window opens when it is first needed.
void ShowHelpWindow(const CString& page, const CString& anchor = {});
void CloseHelpWindow(); // with the main window, or the program would never end
