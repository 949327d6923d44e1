#include "ui/fills/FillResources.h"

#include "platform/windows/Dialog.h"

namespace {

constexpr Resources::Text Texts[] = {
    {Text_StretchToProject, u"Stretch to project size"},
    {Text_QuickShapeType, u"QuickShape type"},
    {Text_Linear, u"Linear"},
    {Text_Ellipse, u"Ellipse"},
    {Text_Conical, u"Conical"},
    {Text_MoreColours, u"More colours..."},
    {Text_ObjectFill, u"Object fill"},
    {Text_Shade, u"%d%%"},
    {Text_Tint, u"+%d%%"},
    {Text_Original, u"Original"},
    {Text_ObjectTransparency, u"Object transparency"},
    {Text_NoFill, u"None"},
    {Text_EditFill, u"Edit Fill..."},
    {Text_EditTransparency, u"Edit Transparency..."},
    {Text_Points, u"%g pt"},
    {Text_EditGradient, u"Edit..."},
    {Text_NoSwatches, u"Click \"Add to Gallery\" to keep a gradient here"},
    {Text_NoStyles, u"Right-click to keep the current style"},
};
const Resources::Add addTexts(Texts);

using Control = Resources::DialogControl;
constexpr DWORD Tab = WS_VISIBLE | WS_TABSTOP;
constexpr UINT NoId = 0xFFFF;

constexpr Control Label(UINT id, const char16_t* text, int x, int y, int width) { // beside a field at y
    return {u"STATIC", id, text, WS_VISIBLE | SS_CENTERIMAGE, x, y, width, 13};
}
constexpr Control Place(UINT id, int x, int y, int width, int height) { // for a control of our own
    return {u"STATIC", id, u"", 0, x, y, width, height};
}
constexpr Control Group(UINT id, const char16_t* text, int x, int y, int width, int height) {
    return {u"BUTTON", id, text, WS_VISIBLE | BS_GROUPBOX, x, y, width, height};
}
constexpr Control Button(UINT id, const char16_t* text, int x, int y, int width = 50) {
    return {u"BUTTON", id, text, Tab | WS_GROUP | (id == IDOK ? BS_DEFPUSHBUTTON : BS_PUSHBUTTON), x, y, width, 14};
}
constexpr Control List(UINT id, DWORD kind, int x, int y, int width) {
    return {u"COMBOBOX", id, u"", Tab | kind, x, y, width, 100};
}
constexpr Control Number(UINT id, int x, int y) {
    return {u"EDIT", id, u"", Tab | WS_BORDER | ES_NUMBER, x, y, 36, 13};
}
constexpr Control Arrows(UINT id) { // of the number before them
    return {u"msctls_updown32",
            id,
            u"",
            WS_VISIBLE | UDS_AUTOBUDDY | UDS_ALIGNRIGHT | UDS_SETBUDDYINT | UDS_ARROWKEYS,
            0,
            0,
            0,
            0};
}
constexpr Control Slider(UINT id, int x, int y, int width) {
    return {u"msctls_trackbar32", id, u"", Tab, x, y, width, 13};
}

// --- Fills and transparencies ---
constexpr int PageWidth = 316, PageHeight = 140;
constexpr int Side = 208, SideWidth = PageWidth - Side, SwatchesWidth = Side - 7; // the preview is at the side

constexpr auto Frame(const char16_t* label, int labelWidth) {
    using namespace FillCtrl;
    const int right = 7 + PageWidth, bottom = PageHeight + 35;
    return std::array{
        Label(NoId, label, 7, 6, labelWidth),
        Control{u"BUTTON", Solid, u"Solid", Tab | WS_GROUP | BS_AUTORADIOBUTTON, 9 + labelWidth, 6, 36, 13},
        Control{u"BUTTON", Gradient, u"Gradient", WS_VISIBLE | BS_AUTORADIOBUTTON, 49 + labelWidth, 6, 50, 13},
        Control{u"STATIC", Pages, u"", WS_GROUP, 7, 25, PageWidth + 2, PageHeight + 2},
        Button(Edit, u"&Edit...", 7, bottom),
        Button(AddToGallery, u"Add to Gallery", 61, bottom, 64),
        Button(IDOK, u"OK", right - 158, bottom),
        Button(IDCANCEL, u"Cancel", right - 104, bottom),
        Button(IDHELP, u"&Help", right - 50, bottom),
    };
}
constexpr auto Fill = Frame(u"Fill Type:", 36);
constexpr auto Transparency = Frame(u"Transparency Type:", 72);

constexpr Control SolidPage[] = {
    Place(FillCtrl::Swatches, 0, 0, SwatchesWidth, PageHeight),
    Place(FillCtrl::Preview, Side, 0, SideWidth, PageHeight - 33),
    Label(FillCtrl::TintLabel, u"&Shade (-) Tint (+)", Side, PageHeight - 28, SideWidth),
    List(FillCtrl::Tint, CBS_DROPDOWN, Side, PageHeight - 14, SideWidth - 22),
    Place(FillCtrl::Eyedropper, PageWidth - 18, PageHeight - 14, 18, 14),
};

constexpr Control FlatPage[] = {
    Place(FillCtrl::Preview, 0, 0, PageWidth, PageHeight - 20),
    Slider(FillCtrl::Slider, 0, PageHeight - 13, PageWidth - 54),
    Number(FillCtrl::Percent, PageWidth - 48, PageHeight - 13),
    Arrows(FillCtrl::PercentSpin),
    Label(FillCtrl::PercentLabel, u"%", PageWidth - 9, PageHeight - 13, 9),
};

constexpr int GradientSide = 180, GradientSideWidth = PageWidth - GradientSide, ZoomWidth = GradientSideWidth / 2 - 5;
constexpr Control GradientSwatches = Place(FillCtrl::Swatches, 0, 19, GradientSide - 5, PageHeight - 19);
constexpr Control GradientPreview = Place(FillCtrl::Preview, GradientSide, 0, GradientSideWidth, PageHeight - 16);
constexpr Control ZoomIn = Button(FillCtrl::ZoomIn, u"Zoom In", GradientSide + 3, PageHeight - 14, ZoomWidth);
constexpr Control ZoomOut =
    Button(FillCtrl::ZoomOut, u"Zoom Out", PageWidth - 3 - ZoomWidth, PageHeight - 14, ZoomWidth);

constexpr Control GradientPage[] = {
    Label(NoId, u"&Fill:", 0, 2, 16),
    List(FillCtrl::FillType, CBS_DROPDOWNLIST, 16, 2, 54),
    {u"STATIC", FillCtrl::TintLabel, u"Shade(-)\nTint(+)", WS_VISIBLE | SS_RIGHT, 76, 0, 41, 18},
    List(FillCtrl::Tint, CBS_DROPDOWN, 121, 2, 54),
    GradientSwatches,
    GradientPreview,
    ZoomIn,
    ZoomOut,
};

constexpr Control TransGradientPage[] = {
    Label(NoId, u"T&ype:", 0, 2, 22),
    List(FillCtrl::TransType, CBS_DROPDOWNLIST, 24, 2, 54),
    GradientSwatches,
    GradientPreview,
    ZoomIn,
    ZoomOut,
};

// --- One gradient ---
constexpr Control GradientEdit[] = {
    Place(GradientCtrl::Bar, 7, 7, 316, 32),
    Place(GradientCtrl::Swatches, 7, 45, 190, 108),
    Label(NoId, u"&Type:", 204, 45, 24),
    List(GradientCtrl::Type, CBS_DROPDOWNLIST, 230, 45, 93),
    Place(GradientCtrl::Preview, 204, 63, 119, 90),
    Group(GradientCtrl::Properties, u"Properties ", 7, 158, 316, 33),
    Label(GradientCtrl::LocationLabel, u"&Location:", 13, 172, 34),
    Number(GradientCtrl::Location, 48, 172),
    Arrows(GradientCtrl::LocationSpin),
    Label(NoId, u"%", 87, 172, 9),
    Label(GradientCtrl::TransLabel, u"T&ransparency:", 110, 172, 54),
    Number(GradientCtrl::Trans, 165, 172),
    Arrows(GradientCtrl::TransSpin),
    Label(GradientCtrl::TransUnit, u"%", 204, 172, 9),
    Label(GradientCtrl::ColourLabel, u"Current colour:", 110, 172, 56),
    Place(GradientCtrl::Colour, 167, 172, 36, 13),
    Label(GradientCtrl::TintLabel, u"&Shade/Tint:", 218, 172, 44),
    List(GradientCtrl::Tint, CBS_DROPDOWN, 263, 172, 54),
    Button(GradientCtrl::MoreColours, u"&More Colours...", 7, 198, 68),
    Button(IDOK, u"OK", 165, 198),
    Button(IDCANCEL, u"Cancel", 219, 198),
    Button(IDHELP, u"&Help", 273, 198),
};

// --- Lines ---
constexpr Control LineStyle[] = {
    Group(NoId, u"Line weight", 7, 4, 175, 34),
    Slider(LineCtrl::Slider, 14, 18, 106),
    List(LineCtrl::Weight, CBS_DROPDOWN, 126, 18, 50),
    Group(NoId, u"Line fill", 7, 41, 42, 38),
    Place(LineCtrl::Fill, 17, 54, 25, 22),
    {u"BUTTON", LineCtrl::BehindFill, u"&Behind fill", Tab | BS_AUTOCHECKBOX, 62, 58, 60, 12},
    Button(IDOK, u"OK", 24, 85),
    Button(IDCANCEL, u"Cancel", 78, 85),
    Button(IDHELP, u"&Help", 132, 85),
};

constexpr DWORD Modal = WS_POPUP | WS_CAPTION | WS_SYSMENU;
constexpr Resources::Dialog Dialogs[] = {
    {Dialog_Fill, u"Fill", Modal, PageWidth + 14, PageHeight + 56, Fill},
    {Dialog_Transparency, u"Transparency", Modal, PageWidth + 14, PageHeight + 56, Transparency},
    {Dialog_SolidPage, u"", WS_CHILD, PageWidth, PageHeight, SolidPage},
    {Dialog_GradientPage, u"", WS_CHILD, PageWidth, PageHeight, GradientPage},
    {Dialog_FlatPage, u"", WS_CHILD, PageWidth, PageHeight, FlatPage},
    {Dialog_TransGradientPage, u"", WS_CHILD, PageWidth, PageHeight, TransGradientPage},
    {Dialog_GradientEdit, u"Object Fill", Modal, 330, 219, GradientEdit},
    {Dialog_LineStyle, u"Line Style", Modal, 189, 105, LineStyle},
};
const Resources::Add addDialogs(Dialogs);

} // namespace
