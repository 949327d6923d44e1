#pragma once

// What a film's description and the commands that make its pictures both speak of. The numbers are stored.

#include <cstdint>

namespace OrvanAV {

enum CmdResult : std::int32_t {
    CmdFailed = 0,
    CmdNotReady = 1, // some data is still on its way; ask again later
    CmdDone = 2
};

// How a layer comes over what lies below it.
enum BlendMode : std::int32_t {
    BlendMode_Replace = 0, // inside the renderer only: the layer takes the place of what lies below
    BlendMode_Normal = 1,
    BlendMode_CrossFade = 2, // what lies below goes as the layer comes, also where the layer is empty
    BlendMode_Mask = 3,      // leaves only what the layer covers
    BlendMode_Unmask = 4,
    BlendMode_Multiply = 5,
    BlendMode_Dodge = 6,
    BlendMode_Burn = 7,
    BlendMode_Screen = 8,
    BlendMode_Lighten = 9,
    BlendMode_Darken = 10,
    BlendMode_Hue = 11,
    BlendMode_Saturation = 12,
    BlendMode_Difference = 13,
    BlendMode_Exclusion = 14,
    BlendMode_SoftLight = 15,
    BlendMode_HardLight = 16,
    BlendMode_Overlay = 17,
    BlendMode_Colour = 18,
    BlendMode_Luminance = 19,
    BlendMode_LuminanceMask = 20
};

enum DeInterlaceMethod : std::int32_t { // the higher, the better and slower
    DeInterlace_None = -1,
    DeInterlace_BlendNormal = 0,
    DeInterlace_FieldInterpolate = 1,
    DeInterlace_FieldMedian = 2
};

// Where a composite source, a title mostly, moves while it shows.
enum ScrollDirection : std::int32_t {
    Scroll_None = 0,
    Scroll_Up = 1,
    Scroll_Down = 2,
    Scroll_Left = 3,
    Scroll_Right = 4
};

} // namespace OrvanAV
