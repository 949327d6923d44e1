#pragma once

// Outlines of what is dragged over several windows, or beyond them. No device context reaches over other windows, so
// these lie in a window of their own, which is only where they are. User-interface thread only.

#include "platform/base/Rect.h"

// On the screen. Drawn twice, a frame is gone.
void InvertScreenFrame(const CRect& rect, int thickness);
