#pragma once

// Small rules that nodes and commands share.

#include "engine/foundation/StreamInfo.h"
#include "platform/geometry/Transforms.h"

namespace OrvanAV {

// An opacity of 0 to 1 as 0 to 255.
BYTE AlphaOf(double opacity);

// The product of two opacities of 0 to 255. Stored pictures depend on its rounding.
constexpr BYTE Div255(int product) {
    return static_cast<BYTE>((product + (product >> 8) + 128) >> 8);
}

// --- Fields --------------------------------------------------------------------------------------------------------
// A field is 0 (the upper lines) or 1. Which fields a picture has, and how, is told by the same numbers: 0 and 1 say
// which one of two comes first in time, and single fields have numbers of their own.
constexpr int WholeFrame = 2;
constexpr int OnlyField(int field) {
    return field == WholeFrame ? WholeFrame : field + 3;
}
constexpr int GetSingleField(int fields) {
    return fields > WholeFrame ? fields - 3 : WholeFrame;
}
constexpr int OtherField(int field) {
    return field == WholeFrame ? WholeFrame : 1 - field;
}
constexpr int GetFirstField(InterlaceType type) {
    return type == Interlace_TopFirst ? 0 : type == Interlace_BottomFirst ? 1 : WholeFrame;
}
constexpr int GetSecondField(InterlaceType type) {
    return OtherField(GetFirstField(type));
}

// Where the lines of a field lie in the frame.
O2DLtGeneral GetFieldPlacement(int field);

// "rest + shift" gives the transform back, where the shift moves by whole lines and the rest by less than one. False,
// and nothing changed, for one that does more than scale and move.
bool SplitPlanarVertical(const O2DLtPlanar& transform, O2DLtPlanar& rest, O2DLtPlanar& shift);

} // namespace OrvanAV
