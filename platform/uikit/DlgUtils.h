#pragma once

#include "platform/base/Types.h"

class CWnd;

// For controls that no template can name: one that was just made takes the rectangle, and the turn among the tab stops,
// of a label in the same dialog. The label is destroyed; the two may have the same id.
void PutInPlaceOf(CWnd& control, UINT labelId);
