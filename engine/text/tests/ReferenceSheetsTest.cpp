// Sheets of all shapes and of all ways to blend, which somebody has looked at.

#include "engine/text/GDIContext.h"
#include "engine/text/tests/Pictures.h"
#include "platform/geometry/QuickShape.h"
#include "platform/raster/Blend.h"

namespace OrvanAV {
namespace {

using namespace OrvanGDI;

constexpr int Cell = 40, Columns = 9;

CRect GetCell(int index) {
    return {CPoint(index % Columns * Cell, index / Columns * Cell), CSize(Cell, Cell)};
}

Kernel::CPtr<CBitmap> MakeSheet(int cells) {
    return MakeBitmap(Columns * Cell, GetCell(cells - 1).bottom);
}

TEST(ReferenceSheets, ShapesWithGradientsAndOutlines) {
    const CBrush brushes[] = {
        CBrush(MakeGradient<CFillLinear>(RGB(255, 220, 0), RGB(255, 0, 90))),
        CBrush(MakeGradient<CFillEllipse>(RGB(255, 255, 255), RGB(0, 90, 255))),
        CBrush(MakeGradient<CFillConical>(RGB(0, 255, 90), RGB(90, 0, 160))),
        CBrush(CFillSolid(RGB(255, 0, 0)), MakeGradient<CTransparencyLinear>(RGB(255, 255, 255), RGB(0, 0, 0)))};
    const CPen pen(1.5, RGB(0, 0, 0));
    const int count = O2DQuickShapesLibrary::Instance().GetNumQuickShapes();
    const Kernel::CPtr<CBitmap> sheet = MakeSheet(count);
    CGDIContext context;
    context.SetDevice(sheet);
    context.PushPen(&pen);
    for (int type = 0; type < count; ++type) {
        CRect place = GetCell(type);
        place.DeflateRect(3, 3);
        CBrush brush = brushes[type % std::ssize(brushes)];
        brush.Transform(place, CFill::GetDefaultControlRect());
        context.PushBrush(&brush);
        context.PolyCurve(O2DQuickShape(type).GetOutline(place));
        context.PopBrush();
    }
    ExpectReference(*sheet, "shapes", 10, 30);
}

// A disc whose colours change downwards, on a square whose colours change across.
TEST(ReferenceSheets, WaysToBlend) {
    using enum BlendMode::Type;
    constexpr BlendMode::Type Modes[] = {Normal, Multiply,   Dodge,      Burn,      Screen,    Lighten,      Darken,
                                         Hue,    Saturation, Difference, Exclusion, Softlight, Hardlight,    Overlay,
                                         Colour, Luminance,  Clear,      Mask,      Crossfade, LuminanceMask};
    const CRect all = GetCell(0);
    const O2DLtGeneral toCell = O2DLtGeneral::FromTo(CFill::GetDefaultControlRect(), all);
    CFillLinear colours = MakeGradient<CFillLinear>(RGB(250, 240, 60), RGB(70, 10, 60));
    colours.SetControls({{0, 0}, {0, Cell}});
    const CBrush brush(colours);
    const Kernel::CPtr<CBitmap> layer = MakeBitmap(Cell, Cell), picture = MakeBitmap(Cell, Cell);
    CGDIContext context;
    context.SetDevice(layer);
    context.PushBrush(&brush);
    context.PolyCurve(O2DQuickShape(1).GetOutline({3, 3, Cell - 3, Cell - 3}));

    const Kernel::CPtr<CBitmap> sheet = MakeSheet(std::size(Modes));
    for (int i = 0; i < std::ssize(Modes); ++i) {
        MakeGradient<CFillLinear>(RGB(10, 40, 120), RGB(240, 200, 180)).Draw(*picture, toCell);
        BlendLayer(*picture, *layer, 230, Modes[i]);
        sheet->BitBlt(GetCell(i).left, GetCell(i).top, Cell, Cell, *picture, 0, 0);
    }
    ExpectReference(*sheet, "blends", 10, 6);
}

} // namespace
} // namespace OrvanAV
