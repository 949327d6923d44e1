#pragma once

// What becomes of a crop rectangle when a part of it is moved. It goes from 0 to 1 over the picture, never leaves it,
// and is mirrored when one edge has been taken past the other.

#include "platform/geometry/DblRect.h"

enum CropPart : unsigned { Crop_Left = 1, Crop_Right = 2, Crop_Top = 4, Crop_Bottom = 8, Crop_Whole = 15 };

struct CropDrag {
    O2DDblRect start;
    unsigned part = 0;     // two edges are a corner, which keeps the shape
    double snapShape = 0;  // an edge jumps to where the rectangle has this width over height
    O2DDblPoint snapReach; // from this far

    O2DDblRect MoveBy(const O2DDblPoint& movement, bool aboutCentre) const;
};

// With one edge at a place that was typed. To keep the shape, the edge next to it follows: left with top, right with
// bottom.
O2DDblRect PlaceCropEdge(const O2DDblRect& rect, CropPart edge, double place, bool keepShape);
