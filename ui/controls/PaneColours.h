#pragma once

// The look that panes, bars and galleries share.

#include "platform/windows/Wnd.h"

COLORREF GetPaneBackgroundColour();
COLORREF GetPaneLineColour();
COLORREF GetPaneHintColour(); // of what is less important, and yet to be read
// The background of a control on a pane: the pane's. Null for lists and edits, which have their own.
HBRUSH PaneCtlColor(CDC* dc, UINT type);
