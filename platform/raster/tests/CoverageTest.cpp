#include "platform/raster/Coverage.h"
#include "platform/geometry/QuickShape.h"
#include "platform/raster/MemoryBitmap.h"

#include <gtest/gtest.h>

namespace {

double GetSum(const Kernel::CBaseBitmap& mask) { // in pixels
    double sum = 0;
    for (int y = 0; y < mask.Height(); ++y) {
        for (int x = 0; x < mask.Width(); ++x) {
            sum += *mask.GetBits(CPoint(x, y)) / 255.0;
        }
    }
    return sum;
}

double GetArea(const O2DPolyDblPolygon& polygons) {
    double area = 0;
    const O2DDblPoint* points = polygons.GetPoints().data();
    for (const int count : polygons.GetPointCounts()) {
        for (int i = 0; i < count; ++i) {
            const O2DDblPoint &a = points[i], &b = points[(i + 1) % count];
            area += (a.x * b.y - b.x * a.y) / 2;
        }
        points += count;
    }
    return std::abs(area);
}

TEST(Coverage, AddsUpToTheAreaOfAnyShape) {
    for (int type = 0; type < O2DQuickShapesLibrary::Instance().GetNumQuickShapes(); ++type) {
        const O2DPolyDblPolygon polygons = O2DQuickShape(type).GetOutline({3.3, 4.1, 95.2, 77.7}).Flatten(0.1);
        CRasterMemoryBitmap mask(100, 80, 8);
        DrawCoverage(mask, polygons, true);
        EXPECT_NEAR(GetSum(mask), GetArea(polygons), 5) << type; // of about 5000
    }
}

TEST(Coverage, EndsAtTheBordersOfTheMask) {
    // A triangle that leaves the mask on three sides; a large mask shows what the small one must show.
    O2DPolyDblPolygon triangle;
    triangle.Append({{-130, 21}, {70, -40}, {55, 90}});
    CRasterMemoryBitmap small(50, 40, 8);
    DrawCoverage(small, triangle);
    CRasterMemoryBitmap large(400, 300, 8);
    triangle.Transform(O2DLtTranslate(200, 100));
    DrawCoverage(large, triangle);
    for (int y = 0; y < 40; ++y) {
        for (int x = 0; x < 50; ++x) {
            ASSERT_NEAR(*small.GetBits(CPoint(x, y)), *large.GetBits(CPoint(x + 200, y + 100)), 1) << x << " " << y;
        }
    }
}

TEST(Coverage, FillsOverlapsByEitherRule) {
    O2DPolyDblPolygon both(O2DDblRect(0, 0, 6, 10));
    both.Append(O2DPolyDblPolygon(O2DDblRect(4, 0, 10, 10)).GetPoints());
    CRasterMemoryBitmap mask(10, 10, 8);
    DrawCoverage(mask, both);
    EXPECT_EQ(*mask.GetBits(CPoint(5, 5)), 0);
    DrawCoverage(mask, both, true);
    EXPECT_EQ(*mask.GetBits(CPoint(5, 5)), 255);
}

} // namespace
