#pragma once

#include "platform/geometry/QuickShape.h"

#include <span>

// One of the ready-made shapes. Its place in the list is the number that films keep, and so are the values of its
// handles: add new kinds and handles at the end.
struct QuickShapeKind {
    const char16_t* name;
    std::vector<O2DQuickShapeParam> parameters; // at most four, each on an edge of its own
    // Draws it into the rectangle from (0, 0) to (width, height).
    O2DPolyCurve (*outline)(std::span<const O2DQuickShapeParam> handles, double width, double height);
};

const std::vector<QuickShapeKind>& GetQuickShapeKinds();
