#pragma once

// Pages are laid out in whole units, small enough for every size in which they are seen. Templates count in pixels and
// points.

#include "platform/geometry/Transforms.h"

namespace MenuUnits {

inline constexpr int PerInch = 72'000;
inline constexpr int PerPixel = PerInch / 96;
inline constexpr int PerPoint = PerInch / 72;

inline const O2DLtScale FromPixels(PerPixel, PerPixel);
inline const O2DLtScale ToPixels(1.0 / PerPixel, 1.0 / PerPixel);

inline CSize GetSize(const CSize& pixels) {
    return {pixels.cx * PerPixel, pixels.cy * PerPixel};
}

} // namespace MenuUnits
