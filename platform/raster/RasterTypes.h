#pragma once

// Numbers that films and menu templates keep: how pictures are scaled, mixed and decorated.

#include <cstdint>

struct ResampleOption {
    enum Type : std::int32_t { Nearest = 0, Linear = 1, CubicTaylor = 2, CubicSinc = 3 };
};

struct BlendMode {
    enum Type : std::int32_t {
        Normal = 0,
        Multiply = 1,
        Dodge = 2,
        Burn = 3,
        Screen = 4,
        Lighten = 5,
        Darken = 6,
        Hue = 7,
        Saturation = 8,
        Difference = 9,
        Exclusion = 10,
        Softlight = 11,
        Hardlight = 12,
        Dissolve = 13,
        Overlay = 14,
        Colour = 15,
        Luminance = 16,
        Behind = 17,
        Clear = 18, // takes away where the layer is
        DodgeShadows = 19,
        DodgeMidtones = 20,
        DodgeHighlights = 21,
        BurnShadows = 22,
        BurnMidtones = 23,
        BurnHighlights = 24,
        Add = 25,
        Subtract = 26,
        Divide = 27,
        And = 28,
        Or = 29,
        Xor = 30,
        Clone = 31,
        RedEye = 32,
        Mask = 33, // leaves what lies under the layer
        Copy = 34,
        Crossfade = 35,
        LuminanceMask = 36, // leaves what lies under the layer, the more the brighter it is there
        Max = 37
    };
};

struct Effect {
    enum Type : std::int32_t {
        None = -1,
        OuterShadow = 0,
        InnerShadow = 1,
        OuterGlow = 2,
        InnerGlow = 3,
        BevelEmboss = 4,
        PhongBevel = 5,
        ColourFill = 6,
        Blur = 7,
        Source = 8, // changes the layer itself before all others
        Reflection = 9,
        Count = 11
    };
};

struct Bevel {
    enum Type : std::int32_t { Outer = 0, Inner = 1, Emboss = 2, Pillow = 3 };
};
