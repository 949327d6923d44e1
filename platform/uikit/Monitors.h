#pragma once

// The monitors of the desktop, in its order.

#include "platform/base/Rect.h"
#include "platform/base/String.h"

#include <vector>

struct OUIMonitor {
    CString name;
    CRect rect; // on the common screen
    CRect work; // without the desktop's own bars
};

std::vector<OUIMonitor> OUIEnumDisplayMonitors();
// The monitor that has most of a rectangle, or else is nearest to it.
OUIMonitor OUIGetMonitor(const CRect& rect);
// The rectangle, moved so that it lies in its monitor's work area; its top left corner goes before the rest.
CRect OUIMoveIntoMonitor(const CRect& rect);
// Also cut to it, with room for the caption that a window has above it.
CRect OUIFitWindowIntoMonitor(const CRect& window);
CRect OUICentreToMonitor(const CRect& rect);
