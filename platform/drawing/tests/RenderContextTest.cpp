#include "platform/drawing/RenderContext.h"
#include "platform/drawing/FilterManager.h"
#include "platform/drawing/Stroker.h"
#include "platform/raster/Coverage.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <numbers>

namespace OrvanGDI {
namespace {

DWORD GetPixel(const Kernel::CBaseBitmap& bitmap, int x, int y) {
    DWORD pixel = 0;
    std::memcpy(&pixel, bitmap.GetBits(CPoint(x, y)), 4);
    return pixel;
}

double GetCoverage(const O2DPolyDblPolygon& polygons) {
    CRasterMemoryBitmap mask(200, 200, 8);
    DrawCoverage(mask, polygons, true);
    double sum = 0;
    for (int i = 0; i < 200 * 200; ++i) {
        sum += mask.GetBits()[i] / 255.0;
    }
    return sum;
}

TEST(Stroker, CoversWhatALineOfItsWidthCovers) {
    O2DPolyCurve circle, line, square;
    circle.AppendEllipse({50, 50, 150, 150});
    EXPECT_NEAR(GetCoverage(GetStroke(circle, 10, 0.1)), std::numbers::pi * (55 * 55 - 45 * 45), 10);
    line.MoveTo({20, 30});
    line.LineTo({120, 30});
    EXPECT_NEAR(GetCoverage(GetStroke(line, 6, 0.1)), 600, 1);
    square.AppendPolygon({{50, 50}, {150, 50}, {150, 150}, {50, 150}});
    const double corners = std::numbers::pi * 25; // round ones, together a circle
    EXPECT_NEAR(GetCoverage(GetStroke(square, 10, 0.1)), 4 * 100 * 5 + corners + 4 * 90 * 5 + 4 * 25, 10);
    EXPECT_TRUE(GetStroke(line, 0, 0.1).IsEmpty());
}

TEST(RenderContext, FillsAndFollowsShapes) {
    CAlphaBitmapRC context;
    ASSERT_TRUE(context.Create({100, 100}));
    context.PushWorldTransform(O2DLtScale(0.01, 0.01));
    context.PushBrush(CGDIBrush(CFillSolid(RGB(255, 0, 0)), CTransparencyFlat(128)));
    context.PushPen(CGDIPen(CFillSolid(RGB(0, 255, 0)), CTransparencyNone(), CLineStyleSolid(400)));
    context.Polygon({{2000, 2000}, {8000, 2000}, {8000, 8000}, {2000, 8000}});
    EXPECT_EQ(GetPixel(*context.GetBitmap(), 50, 50), 0x80FF0000);
    EXPECT_EQ(GetPixel(*context.GetBitmap(), 50, 20), 0xFF00FF00);
    EXPECT_EQ(GetPixel(*context.GetBitmap(), 50, 17), 0u);
    context.PopPen();
    context.PopBrush();
    context.Rectangle({0, 0, 10000, 10000}); // without a brush: nothing
    EXPECT_EQ(GetPixel(*context.GetBitmap(), 5, 5), 0u);
}

TEST(FilterManager, WritesWhatItReads) {
    CLtBitmap picture(31, 17, 32);
    picture.Clear(0x40112233, {3, 3, 20, 10});
    const FilterManager& filters = *FilterManager::GetInstance();
    for (const char16_t* name : {u"picture.png", u"picture.bmp", u"picture.jpg"}) {
        ASSERT_TRUE(filters.Save(picture, name, std::u16string_view(name).ends_with(u"png") ? 32 : 24));
        const Kernel::CPtr<CLtBitmap> read = filters.Load(name);
        ASSERT_TRUE(read);
        EXPECT_EQ(read->Size(), CSize(31, 17));
        EXPECT_NEAR(read->GetBits(CPoint(10, 6))[0], 0x11, 8);
        EXPECT_EQ(filters.Load(name, 32)->GetBitsPerPixel(), 32);
    }
    EXPECT_EQ(GetPixel(*filters.Load(u"picture.png"), 10, 6), 0x40332211);
    EXPECT_FALSE(filters.Load(u"missing.png"));
    EXPECT_FALSE(filters.LoadMemory("no picture", 10));
    EXPECT_FALSE(filters.Save(CLtBitmap(), u"empty.png"));
    EXPECT_FALSE(filters.Save(picture, u"no folder/picture.png"));
}

} // namespace
} // namespace OrvanGDI
