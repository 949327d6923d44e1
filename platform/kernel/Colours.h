#pragma once

// Colours by hue in degrees, saturation and lightness.

#include "platform/base/Types.h"

namespace Kernel {

// Saturation and lightness from 0 to 1.
void RGBToHSL(COLORREF colour, double& hue, double& saturation, double& lightness);
COLORREF HSLToRGB(double hue, double saturation, double lightness);

// Saturation and lightness from 0 to 255.
void RGBToHSL(COLORREF colour, int& hue, int& saturation, int& lightness);
COLORREF HSLToRGB(int hue, int saturation, int lightness);

// Each of the four bytes on its way from one colour (0) to the other (1).
DWORD TweenColour(double progress, DWORD from, DWORD to);

} // namespace Kernel
