#include "engine/video/PixelKernels.h"
#include "engine/foundation/Bitmap.h"

#include <gtest/gtest.h>

#include <numeric>
#include <random>

using namespace OrvanAV;

namespace {

Kernel::CPtr<CBitmap> MakeBitmap(int width, int height, int bits, bool topDown = true) {
    const Kernel::CPtr<CBitmap> bitmap = new CBitmap;
    bitmap->Create(width, height, bits, 1, topDown ? Kernel::BitmapOrigin::TopDown : Kernel::BitmapOrigin::BottomUp);
    return bitmap;
}
// Each row holds its number, times a factor.
Kernel::CPtr<CBitmap> MakeNumbered(int height, int factor = 1, bool topDown = true) {
    const Kernel::CPtr<CBitmap> bitmap = MakeBitmap(5, height, 24, topDown);
    for (int y = 0; y < height; ++y) {
        std::fill_n(bitmap->GetBits(CPoint(0, y)), 15, static_cast<BYTE>(y * factor));
    }
    return bitmap;
}
std::vector<int> GetNumbers(const CBitmap& bitmap) { // -1 where a row has several
    std::vector<int> numbers;
    for (int y = 0; y < bitmap.Height(); ++y) {
        const BYTE* const row = bitmap.GetBits(CPoint(0, y));
        const bool same = std::all_of(row, row + bitmap.Width() * bitmap.GetBytesPerPixel(),
                                      [=](BYTE byte) { return byte == row[0]; });
        numbers.push_back(same ? row[0] : -1);
    }
    return numbers;
}
DWORD GetPixel(const CBitmap& bitmap, int x = 0, int y = 0) {
    DWORD pixel = 0;
    std::memcpy(&pixel, bitmap.GetBits(CPoint(x, y)), static_cast<std::size_t>(bitmap.GetBytesPerPixel()));
    return pixel;
}

TEST(PixelKernels, RowsFollowTheirFormulaAtEveryWidth) {
    std::mt19937 random(1);
    constexpr int Pitch = 100;
    BYTE rows[4 * Pitch];
    std::generate(std::begin(rows), std::end(rows), [&] { return static_cast<BYTE>(random() % 5 ? random() : 255); });
    const auto clamp = [](int value) { return std::clamp(value, 0, 255); };
    const struct {
        const char* name;
        void (*kernel)(BYTE*, const BYTE*, std::ptrdiff_t, int);
        std::function<int(int, int, int, int)> formula;
    } cases[] = {
        {"average", AverageRows, [](int, int b, int c, int) { return (b + c + 1) / 2; }},
        {"median", MedianRows,
         [](int a, int b, int c, int) {
             return a + b + c - std::min({a, b, c}) - std::max({a, b, c});
         }},
        {"cubic", InterpolateRowsCubic,
         [&](int a, int b, int c, int d) { return clamp((9 * (b + c) - a - d + 8) >> 4); }},
        {"sharp", InterpolateRowsSharpCubic,
         [&](int a, int b, int c, int d) { return clamp((5 * (b + c) - a - d + 4) >> 3); }},
    };
    for (const auto& [name, kernel, formula] : cases) {
        for (int count = 1; count < Pitch; ++count) {
            BYTE result[Pitch + 1] = {};
            kernel(result, rows + Pitch, Pitch, count);
            for (int i = 0; i < count; ++i) {
                ASSERT_EQ(result[i], formula(rows[i], rows[i + Pitch], rows[i + 2 * Pitch], rows[i + 3 * Pitch]))
                    << name << " at " << i << " of " << count;
            }
            ASSERT_EQ(result[count], 0) << name;
        }
    }
}

TEST(PixelKernels, FieldsAreTakenOutAndPutBack) {
    for (const bool topDown : {false, true}) {
        const auto picture = MakeNumbered(6, 1, topDown), odd = MakeBitmap(5, 3, 24, !topDown);
        CopyRows(*odd, 0, 0, 5, 1, 3, *picture, 0, 1, 2);
        EXPECT_EQ(GetNumbers(*odd), std::vector({1, 3, 5}));
        CopyRows(*picture, 0, 0, 5, 1, 3, *picture, 0, 0, 2); // within the bitmap
        EXPECT_EQ(GetNumbers(*picture), std::vector({0, 2, 4, 3, 4, 5}));
        CopyRows(*picture, 0, 1, 5, 2, 3, *odd, 0, 0, 1);
        EXPECT_EQ(GetNumbers(*picture), std::vector({0, 1, 4, 3, 4, 5}));
    }
}

TEST(PixelKernels, CopiesBetweenDepths) {
    const auto colours = MakeBitmap(3, 1, 24), opacities = MakeBitmap(3, 1, 32), greys = MakeBitmap(3, 1, 8);
    FillBitmapRect(*colours, 1, 0, 2, 1, 0x112233);
    EXPECT_EQ(GetPixel(*colours), 0u);
    CopyRows(*opacities, 0, 0, 3, 1, 1, *colours, 0, 0, 1);
    EXPECT_EQ(GetPixel(*opacities, 2), 0xFF112233);
    opacities->Clear(0x80445566);
    CopyRows(*colours, 1, 0, 1, 1, 1, *opacities, 0, 0, 1);
    EXPECT_EQ(GetPixel(*colours, 1), 0x445566u);
    CopyRows(*opacities, 0, 0, 3, 1, 1, *greys, 0, 0, 1);
    EXPECT_EQ(GetPixel(*opacities), 0x80445566);
}

TEST(PixelKernels, RowsBetweenRows) {
    const auto picture = MakeNumbered(8, 10);
    const struct {
        int type, first, end;
        std::vector<int> rows;
    } cases[] = {
        {RowInterpolation_Copy, -1, -1, {0, 10, 20, 30, 40, 50, 60, 70}},
        {RowInterpolation_Linear, -1, -1, {5, 15, 25, 35, 45, 55, 65, 70}},
        {RowInterpolation_Linear, 2, 6, {20, 20, 25, 35, 45, 50, 50, 50}},
        {RowInterpolation_Cubic, -1, -1, {5, 15, 25, 35, 45, 55, 65, 70}},
        {RowInterpolation_SharpCubic + 1, -1, -1, {0, 0, 0, 0, 0, 0, 0, 0}},
    };
    for (const auto& [type, first, end, rows] : cases) {
        const auto result = MakeBitmap(5, 8, 24);
        InterpolateFieldRows(*result, 0, 0, 5, 1, 8, *picture, 0, 0, 1, 1, type, first, end);
        EXPECT_EQ(GetNumbers(*result), rows) << type;
    }

    std::fill_n(picture->GetBits(CPoint(0, 4)), 15, BYTE{255}); // a comb
    const auto result = MakeBitmap(5, 8, 24);
    MedianFieldRows(*result, 0, 0, 5, 1, 8, *picture, 0, 0, 1, 1, -1, -1);
    EXPECT_EQ(GetNumbers(*result), std::vector({0, 10, 20, 30, 50, 60, 60, 70}));
}

TEST(PixelKernels, ShiftedPicturesLeaveNothingBehind) {
    const auto picture = MakeNumbered(4, 10), target = MakeBitmap(5, 6, 24);
    const CRect part(0, 1, 5, 3);
    target->Clear(0xFFFFFF);
    CopyBitmapOffset(*target, *picture, 0, 2, &part);
    EXPECT_EQ(GetNumbers(*target), std::vector({0, 0, 0, 10, 20, 0}));
    CopyBitmapOffset(*target, *picture, -4, -3);
    EXPECT_EQ(GetPixel(*target, 0), 0x1E1E1Eu);
    EXPECT_EQ(GetPixel(*target, 1), 0u);
    CopyBitmapOffset(*target, *picture, 9, 0);
    EXPECT_EQ(GetNumbers(*target), std::vector(6, 0));
}

TEST(PixelKernels, WeightedSums) {
    const struct {
        int toBits, fromBits;
        DWORD first, second;
        double weight; // of the second; the first has the rest
        DWORD sum, firstAlone;
    } cases[] = {
        {24, 24, 0x0A0A0A, 0xC8C8C8, 0.5, 0x696969, 0x0A0A0A},
        {24, 24, 0x101010, 0xC8C8C8, -0.5, 0, 0x101010},
        {32, 24, 0, 0x336699, 1, 0xFF336699, 0},
        {32, 32, 0x80345678, 0x00FFFFFF, 0.5, 0x40345678, 0x40345678}, // what is transparent has no colour
        {32, 32, 0xC0000000, 0x40FFFFFF, 0.5, 0x80404040, 0x60000000},
        {32, 32, 0x40000000, 0xFFFFFFFF, -1, 0, 0x80000000}, // less than nothing is left
    };
    for (const auto& [toBits, fromBits, first, second, weight, sum, firstAlone] : cases) {
        const auto to = MakeBitmap(9, 2, toBits), a = MakeBitmap(9, 2, fromBits), b = MakeBitmap(8, 1, fromBits);
        a->Clear(first);
        b->Clear(second);
        const WeightedPicture pictures[] = {{a->GetPixels(), {}, 1 - weight}, {b->GetPixels(), {1, 1}, weight}};
        SumPictures(to->GetSurface(), pictures);
        EXPECT_EQ(GetPixel(*to, 8, 1), sum) << std::hex << second;
        EXPECT_EQ(GetPixel(*to, 0, 1), firstAlone);
        EXPECT_EQ(GetPixel(*to, 8, 0), firstAlone);
    }
}

TEST(PixelKernels, AHundredFaintPicturesAddUpToOne) {
    const auto to = MakeBitmap(9, 2, 32), from = MakeBitmap(9, 2, 32);
    from->Clear(0xFF0314FE);
    SumPictures(to->GetSurface(), std::vector<WeightedPicture>(100, {from->GetPixels(), {}, 0.01}));
    EXPECT_EQ(GetPixel(*to, 8, 1), 0xFF0314FE);
}

TEST(PixelKernels, AlphaBeforeBlack) {
    const auto from = MakeBitmap(3, 3, 32);
    from->Clear(0x803264C8);
    for (const int bits : {24, 32}) {
        const auto to = MakeBitmap(3, 3, bits);
        BlendBitmapToBlack(*to, 1, 1, 2, 2, *from, 0, 0);
        EXPECT_EQ(GetPixel(*to, 2, 2), bits == 24 ? 0x193264u : 0xFF193264);
        EXPECT_EQ(GetPixel(*to, 0, 0), 0u);
    }
}

} // namespace
