#pragma once

// The texts, dialogs and controls of the editors for fills.

#include "platform/base/Types.h"

enum FillText : UINT {
    Text_StretchToProject = 533,
    Text_QuickShapeType = 534,
    Text_Linear = 536,
    Text_Ellipse = 537,
    Text_Conical = 538,
    Text_MoreColours = 539,
    Text_ObjectFill = 540,
    Text_Shade = 541,
    Text_Tint = 542,
    Text_Original = 543,
    Text_ObjectTransparency = 544,
    Text_NoFill = 546,
    Text_EditFill = 549,
    Text_EditTransparency = 550,
    Text_Points = 52600,
    Text_EditGradient = 52601,
    Text_NoSwatches = 52602,
    Text_NoStyles = 52603,
};

enum FillDialog : UINT {
    Dialog_Fill = 120,
    Dialog_SolidPage = 121,
    Dialog_GradientPage = 122,
    Dialog_GradientEdit = 988,
    Dialog_FlatPage = 992,
    Dialog_TransGradientPage = 993,
    Dialog_Transparency = 994,
    Dialog_LineStyle = 996,
};

namespace FillCtrl { // of the dialogs for fills and for transparencies, and of their pages
enum : UINT {
    Eyedropper = 142,
    TintLabel = 1002,
    Preview = 1003,
    Swatches = 1004,
    FillType = 1005,
    Edit = 1008,
    Tint = 1011,
    PercentLabel = 1033,
    ZoomIn = 1050,
    ZoomOut = 1051,
    Slider = 1050,
    PercentSpin = 1051,
    TransType = 1052,
    Solid = 1052,
    Gradient = 1053,
    Pages = 1054,
    AddToGallery = 1055,
    Percent = 1062,
};
}

namespace GradientCtrl {
enum : UINT {
    TintLabel = 1002,
    Tint = 1011,
    LocationLabel = 1030,
    Location = 1031,
    LocationSpin = 1032,
    TransLabel = 1033,
    ColourLabel = 1034,
    Trans = 1035,
    TransSpin = 1036,
    Bar = 1037,
    Preview = 1038,
    MoreColours = 1040,
    Properties = 1041,
    Colour = 1042,
    Swatches = 1043,
    Type = 1044,
    TransUnit = 1045,
};
}

namespace LineCtrl {
enum : UINT { BehindFill = 1037, Slider = 1038, Weight = 1039, Fill = 1040 };
}
