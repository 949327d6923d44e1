#pragma once

// Effects that tint have a hue, a saturation and a luminance offset. Their dialogs show what middle grey becomes.

#include "platform/kernel/Colours.h"

template<class Params>
COLORREF GetTintColour(const Params& params) {
    return Kernel::HSLToRGB(params.GetHue(), params.GetSaturation(), params.GetLuminanceOffset() + 0.5);
}

template<class Params>
void SetTintColour(Params& params, COLORREF colour) {
    double hue = 0, saturation = 0, lightness = 0;
    Kernel::RGBToHSL(colour, hue, saturation, lightness);
    params.SetHue(hue);
    params.SetSaturation(saturation);
    params.SetLuminanceOffset(lightness - 0.5);
}
