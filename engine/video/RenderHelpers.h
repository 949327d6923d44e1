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
constexpr Field OtherField(Field field) {
    return field == UpperField ? LowerField : field == LowerField ? UpperField : WholeFrame;
}
constexpr InterlaceType OnlyField(Field field) {
    return field == UpperField ? Interlace_TopOnly : field == LowerField ? Interlace_BottomOnly : Interlace_None;
}
constexpr Field GetSingleField(InterlaceType type) {
    return type == Interlace_TopOnly ? UpperField : type == Interlace_BottomOnly ? LowerField : WholeFrame;
}
constexpr Field GetFirstField(InterlaceType type) {
    return type == Interlace_TopFirst ? UpperField : type == Interlace_BottomFirst ? LowerField : WholeFrame;
}
constexpr Field GetSecondField(InterlaceType type) {
    return OtherField(GetFirstField(type));
}

// Where the lines of a field lie in the frame.
O2DLtGeneral GetFieldPlacement(Field field);

// "rest + shift" gives the transform back, where the shift moves by whole lines and the rest by less than one. False,
// and nothing changed, for one that does more than scale and move.
bool SplitPlanarVertical(const O2DLtPlanar& transform, O2DLtPlanar& rest, O2DLtPlanar& shift);

} // namespace OrvanAV
