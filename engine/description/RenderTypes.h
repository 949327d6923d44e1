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
enum LayerBlend : std::int32_t {
    LayerBlend_Replace = 0, // inside the renderer only: the layer takes the place of what lies below
    LayerBlend_Normal = 1,
    LayerBlend_CrossFade = 2, // what lies below goes as the layer comes, also where the layer is empty
    LayerBlend_Mask = 3,      // leaves only what the layer covers
    LayerBlend_Unmask = 4,
    LayerBlend_Multiply = 5,
    LayerBlend_Dodge = 6,
    LayerBlend_Burn = 7,
    LayerBlend_Screen = 8,
    LayerBlend_Lighten = 9,
    LayerBlend_Darken = 10,
    LayerBlend_Hue = 11,
    LayerBlend_Saturation = 12,
    LayerBlend_Difference = 13,
    LayerBlend_Exclusion = 14,
    LayerBlend_SoftLight = 15,
    LayerBlend_HardLight = 16,
    LayerBlend_Overlay = 17,
    LayerBlend_Colour = 18,
    LayerBlend_Luminance = 19,
    LayerBlend_LuminanceMask = 20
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
