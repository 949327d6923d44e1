#pragma once

#include "platform/geometry/PolyCurve.h"

// The area that a line of this width covers along an outline, with round corners and straight ends. Fill it by winding.
O2DPolyDblPolygon GetStroke(const O2DPolyCurve& outline, double width, double tolerance);
