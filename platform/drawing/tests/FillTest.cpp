#include "platform/drawing/Fill.h"
#include "platform/base/Archive.h"
#include "platform/base/File.h"
#include "platform/drawing/LineStyle.h"
#include "platform/drawing/LtBitmap.h"

#include <gtest/gtest.h>

namespace OrvanGDI {
namespace {

template<class T>
std::unique_ptr<T> StoredAndRead(const T& object) {
    CSharedFile file;
    CArchive store(&file, CArchive::store);
    store.WriteObject(&object);
    store.Close();
    file.SeekToBegin();
    CArchive load(&file, CArchive::load);
    T* read = nullptr;
    load >> read;
    return std::unique_ptr<T>(read);
}

DWORD GetPixel(const Kernel::CBaseBitmap& bitmap, int x, int y) {
    DWORD pixel = 0;
    std::memcpy(&pixel, bitmap.GetBits(CPoint(x, y)), static_cast<std::size_t>(bitmap.GetBytesPerPixel()));
    return pixel;
}

template<class Gradient>
Gradient MakeGradient() {
    Gradient gradient;
    gradient.Add({CRGBColour(RGB(255, 0, 0), u"red"), 0});
    gradient.Add({CRGBColour(RGB(0, 0, 255)), 10000});
    gradient.SetRepeat(true);
    return gradient;
}

TEST(Fill, EveryClassIsClonedStoredAndReadAsItself) {
    const CFillSolid solid(CRGBColour(RGB(1, 2, 3), u"Name"));
    const CTransparencyFlat flat(77);
    const auto linear = MakeGradient<CFillLinear>();
    const auto ellipse = MakeGradient<CTransparencyEllipse>();
    const auto radial = MakeGradient<CFillRadial>();
    const auto conical = MakeGradient<CFillConical>();
    const CFillNone none;
    for (const CFill* fill :
         std::initializer_list<const CFill*>{&solid, &flat, &linear, &ellipse, &radial, &conical, &none}) {
        SCOPED_TRACE(fill->GetRuntimeClass()->m_lpszClassName);
        EXPECT_TRUE(*std::unique_ptr<CFill>(fill->Clone()) == *fill);
        const std::unique_ptr<CFill> read = StoredAndRead(*fill);
        ASSERT_TRUE(read);
        EXPECT_TRUE(*read == *fill);
        EXPECT_FALSE(*read == CFillSolid());
    }
    EXPECT_EQ(static_cast<CTransparencyFlat&>(*StoredAndRead<CFill>(flat)).GetLevel(), 77);
}

TEST(Fill, GradientsFollowTheirControls) {
    CLtBitmap bitmap(100, 100, 32), levels(100, 100, 8);
    const O2DLtGeneral place = O2DLtGeneral::FromTo(CFill::GetDefaultControlRect(), CRect(0, 0, 100, 100));
    auto linear = MakeGradient<CFillLinear>();
    linear.Draw(bitmap, place);
    EXPECT_NEAR(GetPixel(bitmap, 0, 50) >> 16 & 0xFF, 254, 1);
    EXPECT_NEAR(GetPixel(bitmap, 99, 50) & 0xFF, 254, 1);
    EXPECT_NEAR(GetPixel(bitmap, 50, 0) & 0xFF, 128, 1);

    linear.SetControls({{0, 0}, {0, 500}}); // downwards, twice
    linear.Draw(bitmap, place);
    EXPECT_EQ(GetPixel(bitmap, 0, 20), GetPixel(bitmap, 90, 70));

    MakeGradient<CFillEllipse>().Draw(bitmap, place);
    EXPECT_NEAR(GetPixel(bitmap, 50, 50) >> 16 & 0xFF, 253, 2);
    EXPECT_NEAR(GetPixel(bitmap, 75, 50) & 0xFF, 130, 2);

    MakeGradient<CFillConical>().Draw(bitmap, place);
    for (const auto& [x, y] : {std::pair{90, 60}, {60, 90}, {40, 90}, {10, 60}, {10, 30}, {70, 10}}) {
        const double halfTurns = std::abs(std::atan2(y - 49.5, x - 49.5)) / std::acos(-1.0);
        EXPECT_NEAR(GetPixel(bitmap, x, y) & 0xFF, 255 * halfTurns, 1) << x << ", " << y;
    }

    linear.SetControls({{0, 0}, {std::nan(""), 1e300}}); // from a damaged film
    linear.Draw(bitmap, place);

    CTransparencyLinear transparency;
    transparency.Add({CMonoColour(255), 0});
    transparency.Add({CMonoColour(0), 10000});
    transparency.Draw(levels, place);
    EXPECT_NEAR(GetPixel(levels, 25, 3), 190, 2);
}

TEST(Fill, PicturesFillTheirRectangleAndGoOnBesideIt) {
    const Kernel::CPtr<CLtBitmap> picture = new CLtBitmap(40, 40, 24);
    picture->Clear(RGB(255, 0, 0), {0, 0, 20, 40});
    CFillBitmap fill;
    fill.SetBitmapForFill(picture);
    fill.SetControlsForNonTiling({10, 0, 30, 20});
    CLtBitmap bitmap(60, 20, 32);
    fill.Draw(bitmap, O2DLtGeneral());
    EXPECT_EQ(GetPixel(bitmap, 15, 10), 0xFFFF0000);
    EXPECT_EQ(GetPixel(bitmap, 25, 10), 0xFF000000);
    EXPECT_EQ(GetPixel(bitmap, 35, 10), 0xFFFF0000);
    EXPECT_EQ(GetPixel(bitmap, 5, 10), 0xFF000000);
}

TEST(Fill, TweensLieBetween) {
    const CFillSolid black(RGB(0, 0, 0)), white(RGB(255, 255, 255));
    const std::unique_ptr<CFill> grey(black.MakeTween(white, OCInterpolater(0.2)));
    EXPECT_EQ(static_cast<CFillSolid&>(*grey).GetLastColour().GetRGB(), RGB(51, 51, 51));
    const std::unique_ptr<CFill> other(black.MakeTween(MakeGradient<CFillLinear>(), OCInterpolater(0.9)));
    EXPECT_TRUE(*other == black);
}

TEST(Colour, TintsAndSwapsItsBytes) {
    CRGBColour colour(RGB(200, 100, 0));
    EXPECT_EQ(colour.GetBGR(), 0xC86400u);
    colour.SetTint(-50);
    EXPECT_EQ(colour.GetRGB(), RGB(100, 50, 0));
    colour.SetTint(100);
    EXPECT_EQ(colour.GetRGB(), RGB(255, 255, 255));
}

TEST(LtBitmap, IsStoredWithItsPixels) {
    for (const int depth : {8, 24, 32}) {
        CLtBitmap bitmap(7, 5, depth);
        bitmap.Clear(0x80112233, {1, 1, 4, 3});
        CBitmap* read = nullptr;
        {
            CSharedFile file;
            CArchive store(&file, CArchive::store);
            store.WriteObject(&bitmap);
            store.Close();
            file.SeekToBegin();
            CArchive load(&file, CArchive::load);
            load >> read;
        }
        ASSERT_TRUE(read);
        EXPECT_EQ(read->GetBitsPerPixel(), depth);
        EXPECT_EQ(std::memcmp(read->GetBits(), bitmap.GetBits(), static_cast<std::size_t>(bitmap.GetDataSize())), 0);
        if (depth == 32) {
            EXPECT_EQ(GetPixel(*read, 1, 1), 0x80332211); // colours have red in the low byte
        }
        delete read;
    }
}

} // namespace
} // namespace OrvanGDI
