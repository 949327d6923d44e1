#pragma once

#include "platform/geometry/Polygon.h"
#include "platform/raster/BaseBitmap.h"

// Writes into a mask with 8 bits a pixel how much of each pixel lies inside the polygons, 0 to 255. Inside is what an
// odd number of edges surrounds, or, by winding, everything that the edges go round in one way more often than in the
// other.
void DrawCoverage(Kernel::CBaseBitmap& mask, const O2DPolyDblPolygon& polygons, bool winding = false);
