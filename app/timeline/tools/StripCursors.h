#pragma once

// What the pointer and the status bar promise over a strip, where no handler has anything to say.

#include "platform/base/Rect.h"
#include "platform/base/String.h"

namespace TimelineUI {

class Strip;

HCURSOR GetStripCursorAndHint(Strip& strip, CPoint point, CString& hint); // null, and the hint stays: nothing

} // namespace TimelineUI
