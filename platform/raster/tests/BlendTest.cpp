#include "platform/raster/Blend.h"
#include "platform/raster/MemoryBitmap.h"

#include <gtest/gtest.h>

#include <random>

namespace {

DWORD GetPixel(const Kernel::CBaseBitmap& bitmap, int x, int y) {
    DWORD pixel = 0xFF000000;
    std::memcpy(&pixel, bitmap.GetBits(CPoint(x, y)), static_cast<std::size_t>(bitmap.GetBytesPerPixel()));
    return pixel;
}

void ExpectNear(DWORD a, DWORD b, int tolerance) {
    for (int shift = 0; shift < 32; shift += 8) {
        EXPECT_NEAR(int(a >> shift & 0xFF), int(b >> shift & 0xFF), tolerance) << std::hex << a << " " << b;
    }
}

class NoiseBitmap : public CRasterMemoryBitmap {
public:
    NoiseBitmap(int width, int height, int bitsPerPixel, Kernel::BitmapOrigin::Type origin, unsigned seed) {
        Create(width, height, bitsPerPixel, 1, origin);
        std::mt19937 random(seed);
        for (int i = 0; i < GetBytesPerScanline() * height; ++i) {
            const unsigned value = random() % 320; // many that are 0 or 255
            GetBits()[i] = static_cast<BYTE>(value < 32 ? 0 : std::min(value - 32, 255u));
        }
    }
};

// Every way to blend treats whole pictures as it treats one pixel, whatever the pictures' depths and rows.
TEST(Blend, RowsAgreeWithSinglePixels) {
    using Kernel::BitmapOrigin;
    for (int mode = BlendMode::Normal; mode <= BlendMode::Max; ++mode) {
        for (const int toBits : {24, 32}) {
            for (const int fromBits : {24, 32}) {
                SCOPED_TRACE(std::to_string(mode) + " " + std::to_string(fromBits) + " on " + std::to_string(toBits));
                NoiseBitmap to(40, 30, toBits, BitmapOrigin::BottomUp, 1);
                const CRasterMemoryBitmap before(to);
                NoiseBitmap from(50, 35, fromBits, mode % 2 ? BitmapOrigin::TopDown : BitmapOrigin::BottomUp, 2);
                to.SetClipRect({5, 6, 30, 28});
                from.SetClipRect({9, 2, 40, 30});
                BlendLayer(to, from, 200, BlendMode::Type(mode));
                for (int y = 0; y < 30; ++y) {
                    for (int x = 0; x < 40; ++x) {
                        DWORD expected = GetPixel(before, x, y);
                        if (CRect(5, 6, 30, 28).PtInRect(CPoint(x, y))) {
                            expected = BlendColours(expected, GetPixel(from, x + 4, y - 4), 200, BlendMode::Type(mode));
                        }
                        if (toBits == 32) {
                            ASSERT_EQ(GetPixel(to, x, y), expected) << x << " " << y;
                        } else if (expected >> 24 == 255) {
                            ASSERT_EQ(GetPixel(to, x, y), expected) << x << " " << y;
                        }
                    }
                }
            }
        }
    }
}

TEST(Blend, MixesAsItsNamesSay) {
    const DWORD orange = 0xFF4080FF, half = 0x80FFFFFF;
    EXPECT_EQ(BlendColours(orange, 0x00123456, 255), orange);
    EXPECT_EQ(BlendColours(0x00123456, half, 255), half);
    ExpectNear(BlendColours(orange, half, 255), 0xFFA0C0FF, 1);
    EXPECT_EQ(BlendColours(orange, 0xFFFFFFFF, 255, BlendMode::Multiply), orange);
    EXPECT_EQ(BlendColours(orange, 0xFF000000, 255, BlendMode::Screen), orange);
    EXPECT_EQ(BlendColours(orange, 0xFFFFFFFF, 255, BlendMode::Difference), 0xFFBF7F00);
    EXPECT_EQ(BlendColours(orange, half, 255, BlendMode::Clear) >> 24, 127u);
    EXPECT_EQ(BlendColours(orange, half, 255, BlendMode::Mask) >> 24, 128u);
    ExpectNear(BlendColours(orange, 0xFF000000, 128, BlendMode::Crossfade), 0xFF20407F, 1);
    ExpectNear(BlendColours(orange, 0x00FFFFFF, 128, BlendMode::Crossfade), 0x7F4080FF, 1);
    ExpectNear(BlendColours(0x00FFFFFF, orange, 255, BlendMode::Crossfade), orange, 1); // over nothing
    ExpectNear(BlendColours(0xFF808080, 0xFF0000FF, 255, BlendMode::Luminance), 0xFF1C1C1C, 1);
}

TEST(Blend, WholeAreaChangesWhereTheLayerIsEmpty) {
    CRasterMemoryBitmap to(10, 10, 32), from(4, 4, 32);
    to.Clear(0xFF0000FF);
    from.Clear(0xFF00FF00);
    const CRect all(0, 0, 10, 10), clip(0, 0, 4, 4);
    EXPECT_EQ(Texture::Blend(to, from, all, {-3, -3}, clip, Texture::CrossFade, 1), PixelFormat::Bgra32);
    EXPECT_EQ(GetPixel(to, 4, 4), 0xFF00FF00);
    EXPECT_EQ(GetPixel(to, 2, 4) >> 24, 0u);
    EXPECT_EQ(GetPixel(to, 9, 9) >> 24, 0u);
    Texture::Blend(to, from, all, {0, 0}, CRect(), Texture::Copy, 1); // nothing of the source counts
    EXPECT_EQ(GetPixel(to, 4, 4), 0u);
}

TEST(Blend, ScaledPicturesKeepTheirBrightnessAndFadeAtTheirEdges) {
    CRasterMemoryBitmap from(64, 64, 24);
    from.Clear(0xFFFFFF);
    for (const double degrees : {0.0, 30.0}) {
        for (const double scale : {0.13, 0.5, 1.7}) {
            const O2DLtGeneral place = O2DLtTranslate(-32, -32) + O2DLtScale(scale, scale) +
                                       O2DLtRotate(RoundToInt(degrees * 100)) + O2DLtTranslate(75.3, 74.8);
            for (const int sampler : {0, 1}) {
                CRasterMemoryBitmap to(150, 150, 32);
                Texture::XfBlend(to, from, place.GetInverse(), {0, 0, 150, 150}, {0, 0, 64, 64}, nullptr,
                                 Texture::Normal, 1, true, sampler);
                double area = 0;
                for (int y = 0; y < 150; ++y) {
                    for (int x = 0; x < 150; ++x) {
                        const DWORD pixel = GetPixel(to, x, y);
                        area += (pixel >> 24) / 255.0;
                        ASSERT_TRUE(pixel >> 24 == 0 || (pixel & 0xFFFFFF) == 0xFFFFFF) << std::hex << pixel;
                    }
                }
                EXPECT_NEAR(area, 64 * 64 * scale * scale, 3) << degrees << " " << scale;
            }
        }
    }
}

TEST(Blend, ClipsByPolygons) {
    CRasterMemoryBitmap to(20, 20, 32), from(20, 20, 32);
    from.Clear(0xFF112233);
    const O2DPolyDblPolygon clip(O2DDblRect(5, 5, 10.5, 10));
    Texture::XfBlend(to, from, O2DLtPlanar(), {0, 0, 20, 20}, {0, 0, 20, 20}, &clip, Texture::Normal, 1, true, 1);
    EXPECT_EQ(GetPixel(to, 7, 7), 0xFF112233);
    EXPECT_EQ(GetPixel(to, 4, 7), 0u);
    EXPECT_NEAR(int(GetPixel(to, 10, 7) >> 24), 128, 1);
}

TEST(Blend, ShowsBeforeBlack) {
    CRasterMemoryBitmap to(4, 4, 24), from(4, 4, 32);
    from.Clear(0x80FF8000);
    Texture::BlendToBlack(to, from, {0, 0, 4, 4}, {0, 0});
    EXPECT_EQ(GetPixel(to, 1, 1), 0xFF804000);
}

} // namespace
