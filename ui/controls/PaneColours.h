#pragma once

// The look that panes, bars and galleries share.

#include "platform/windows/Wnd.h"

COLORREF GetPaneBackgroundColour();
COLORREF GetPaneLineColour();
COLORREF GetPaneHintColour(); // of what is less important, and yet to be read
// Controls on a pane get its background; those that have their own (lists, edits) none.
HBRUSH PaneCtlColor(CDC* dc, UINT type);
