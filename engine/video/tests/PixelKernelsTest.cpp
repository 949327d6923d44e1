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
    constexpr int pitch = 100;
    BYTE rows[4 * pitch];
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
        for (int count = 1; count < pitch; ++count) {
            BYTE result[pitch + 1] = {};
            kernel(result, rows + pitch, pitch, count);
            for (int i = 0; i < count; ++i) {
                ASSERT_EQ(result[i], formula(rows[i], rows[i + pitch], rows[i + 2 * pitch], rows[i + 3 * pitch]))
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
        DWORD below, above;
        double weight;
        DWORD sum;
    } cases[] = {
        {24, 24, 0x0A0A0A, 0xC8C8C8, 0.5, 0x6E6E6E},
        {24, 24, 0, 0xFF8001, 1, 0xFF8001},
        {24, 24, 0x101010, 0xC8C8C8, -0.5, 0},
        {32, 32, 0, 0xFF336699, 1, 0xFF336699},
        {32, 32, 0x12345678, 0x00FFFFFF, 0.5, 0x12345678},
        {32, 32, 0x80000000, 0x80FFFFFF, 1, 0xFF808080}, // both count the same
        {32, 24, 0, 0x336699, 1, 0xFF336699},
        {32, 32, 0x40FF0000, 0xFFFFFFFF, -1, 0x40FF0000}, // less than nothing is left
    };
    for (const auto& [toBits, fromBits, below, above, weight, sum] : cases) {
        const auto to = MakeBitmap(9, 2, toBits), from = MakeBitmap(9, 2, fromBits);
        to->Clear(below);
        from->Clear(above);
        AccumulateBitmapWeighted(*to, 1, 1, 8, 1, *from, weight, 0, 0);
        EXPECT_EQ(GetPixel(*to, 8, 1), sum) << std::hex << above;
        EXPECT_EQ(GetPixel(*to, 0, 1), below);
        EXPECT_EQ(GetPixel(*to, 8, 0), below);
    }
}

TEST(PixelKernels, WeightedSumsWithAlphaFollowTheirFormula) {
    std::mt19937 random(2);
    constexpr int width = 4'000;
    const auto to = MakeBitmap(width, 1, 32), from = MakeBitmap(width, 1, 32);
    for (const double weight : {0.25, 0.5, 0.998, -0.5, 1.5}) {
        for (int x = 0; x < width; ++x) {
            for (const auto& bitmap : {to, from}) {
                const auto pixel = static_cast<DWORD>(random());
                std::memcpy(bitmap->GetBits(CPoint(x, 0)), &pixel, 4);
            }
        }
        const Kernel::CPtr<CBitmap> before = to->Clone();
        AccumulateAlphaWeighted(*to, 0, 0, width, 1, *from, weight, 0, 0);
        const int w = static_cast<int>(std::floor(weight * 256 + 0.5));
        for (int x = 0; x < width; ++x) {
            const BYTE *p = before->GetBits(CPoint(x, 0)), *q = from->GetBits(CPoint(x, 0));
            const BYTE* const result = to->GetBits(CPoint(x, 0));
            const int sum = q[3] * w + p[3] * 256;
            for (int i = 0; i < 3; ++i) {
                const int colour = std::clamp(q[i] * q[3] * w + p[i] * p[3] * 256, 0, 255 * 255 * 256);
                const int t = (colour + 128) >> 8;
                const int expected = sum <= 0 ? p[i] : sum < 65152 ? colour / sum : (t + (t >> 8) + 128) >> 8;
                ASSERT_EQ(result[i], std::min(expected, 255)) << weight << " at " << x;
            }
            ASSERT_EQ(result[3], sum <= 0 ? p[3] : std::min((sum + 128) >> 8, 255));
        }
    }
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
