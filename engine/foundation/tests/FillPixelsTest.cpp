#include "engine/foundation/FillPixels.h"

#include <gtest/gtest.h>

using namespace OrvanAV;

namespace {

const CSize Size(4, 4);
const CRect All(CPoint(), Size);

struct FillPixelsTest : testing::Test {
    FillPixelsTest() {
        picture.Create(Size.cx, Size.cy, 32);
        mask.Create(Size.cx, Size.cy, 8);
    }
    DWORD GetPixel(int x, int y) const { return *reinterpret_cast<const DWORD*>(picture.GetBits(CPoint(x, y))); }

    CBitmapAllocator allocator;
    CBitmap picture, mask;
    const OrvanGDI::CFillSolid orange{RGB(255, 128, 0)};
    const CFillPixels colour{&orange, Size, {}, &allocator};
};

TEST_F(FillPixelsTest, PlainAndGradedFills) {
    const OrvanGDI::CTransparencyNone opaque;
    const OrvanGDI::CTransparencyFlat half(128), empty(0);
    const OrvanGDI::CFillNone none;
    EXPECT_EQ(CFillPixels(&opaque, Size, {}, &allocator).GetRow(3)[0], 255);
    EXPECT_EQ(CFillPixels(&half, Size, {}, &allocator).GetRow(3)[0], 128);
    EXPECT_TRUE(CFillPixels(&empty, Size, {}, &allocator).IsNone());
    EXPECT_TRUE(CFillPixels(&none, Size, {}, &allocator).IsNone());

    OrvanGDI::CTransparencyLinear graded;
    graded.Add({OrvanGDI::CMonoColour(0), 0});
    graded.Add({OrvanGDI::CMonoColour(255), 10000});
    const CFillPixels alpha(&graded, Size, O2DLtScale(0.004, 0.004), &allocator);
    ComposeColourAndAlpha(picture, colour, alpha);
    EXPECT_EQ(GetPixel(3, 3) & 0xFFFFFF, 0xFF8000u);
    EXPECT_LT(GetPixel(0, 2) >> 24, 60u);
    EXPECT_GT(GetPixel(3, 2) >> 24, 195u);
}

TEST_F(FillPixelsTest, ThroughAMask) {
    const OrvanGDI::CTransparencyNone opaque;
    const CFillPixels alpha(&opaque, Size, {}, &allocator);
    *mask.GetBits(CPoint(1, 1)) = 255;
    *mask.GetBits(CPoint(2, 1)) = 128;
    FillMaskedColour(picture, mask, All, All, colour, alpha);
    EXPECT_EQ(GetPixel(0, 0), 0x00FF8000u);
    EXPECT_EQ(GetPixel(2, 1), 0x80FF8000u);

    const struct {
        DWORD below;
        bool keepAlpha;
        DWORD untouched, covered, half;
    } cases[] = {
        {0xFF0000FF, false, 0xFF0000FF, 0xFFFF8000, 0xFF80407F},
        {0x00123456, false, 0x00123456, 0xFFFF8000, 0x80FF8000},
        {0x800000FF, false, 0x800000FF, 0xFFFF8000, 0xC0AA5555},
        {0x800000FF, true, 0x800000FF, 0x80FF8000, 0x8080407F},
    };
    for (const auto& [below, keepAlpha, untouched, covered, half] : cases) {
        picture.Clear(below);
        BlendNormalMasked(picture, picture, mask, All, All, All, colour, alpha, 255, keepAlpha);
        EXPECT_EQ(GetPixel(0, 0), untouched);
        EXPECT_EQ(GetPixel(1, 1), covered) << std::hex << below;
        EXPECT_EQ(GetPixel(2, 1), half) << std::hex << below;
    }
}

TEST_F(FillPixelsTest, SquaresBehindWhatIsTransparent) {
    FillChequerboard(picture, RGB(1, 2, 3), RGB(4, 5, 6), 2);
    EXPECT_EQ(GetPixel(0, 0), 0xFF010203);
    EXPECT_EQ(GetPixel(2, 1), 0xFF040506);
    EXPECT_EQ(GetPixel(3, 2), 0xFF010203);
}

} // namespace
