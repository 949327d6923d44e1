#pragma once

// The words of the rows that place, size, turn and crop a picture or a title.

#include "platform/base/Types.h"

namespace PictureText {

enum : UINT {
    Scrolling = 4,
    ClipToRegion = 228,
    Crop = 264,
    LeftEdge = 272,
    TopEdge = 273,
    None = 280,
    Up = 281,
    Down = 282,
    XPosition = 325,
    YPosition = 326,
    Reset = 334,
    Rotation = 335,
    XScale = 336,
    YScale = 337,
    XCentre = 338,
    YCentre = 339,
    Transform = 348,
    Left = 444,
    Right = 446,
    RightEdge = 520,
    BottomEdge = 524,
    CropStatus = 526,
    Manual = 621,
    CropPrompt = 653,
    ForwardTips = 792,
    BackTips = 793,
    MoveForward = 794,
    MoveBack = 795,
    Stretch = 836,
    MatchAspect = 847,
    Start = 848,
    End = 849,
    EaseIn = 850,
    EaseOut = 851,
    PanAndZoom = 929,
    Close = 931,
    ResetCrop = 932,
    Preview = 942,
};

} // namespace PictureText
