#pragma once

// The small arrow of whatever opens: sections, folders, buttons with more behind them.

#include "platform/base/Rect.h"

class CDC;

enum class ArrowTo { Top, Bottom, Left, Right };

void DrawArrow(CDC& dc, CPoint middle, ArrowTo direction, bool enabled = true);
