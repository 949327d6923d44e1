#include "platform/raster/BaseBitmap.h"

#include "platform/windows/DC.h"

#include <gtest/gtest.h>

#include <vector>

namespace {

class TestBitmap : public Kernel::CBaseBitmap {
public:
    TestBitmap(int width, int height, int bits, Kernel::BitmapOrigin::Type origin) {
        Create(width, height, bits, 1, origin);
    }
    bool Create(int width, int height, int bits, int, Kernel::BitmapOrigin::Type origin) override {
        m_size = {width, height};
        m_bits = bits;
        m_origin = origin;
        m_memory.assign(static_cast<std::size_t>(GetBytesPerScanline() * height), 0);
        return true;
    }
    int Width() const override { return m_size.cx; }
    int Height() const override { return m_size.cy; }
    int GetBitsPerPixel() const override { return m_bits; }
    int GetScanlinePadding() const override { return -Width() * m_bits / 8 & 3; }
    Kernel::BitmapOrigin::Type GetBitmapOrigin() const override { return m_origin; }
    using CBaseBitmap::GetBits;
    const BYTE* GetBits() const override { return m_memory.data(); }
    BYTE* GetBits() override { return m_memory.data(); }
    CRect GetClipRect() const override { return {0, 0, Width(), Height()}; }
    CRect SetClipRect(const CRect&) override { return GetClipRect(); }
    TestBitmap* Clone() const override { return new TestBitmap(*this); }
    PixelFormat GetPixelFormat() const override {
        return m_bits == 8 ? PixelFormat::Grey8 : m_bits == 24 ? PixelFormat::Bgr24 : PixelFormat::Bgra32;
    }

    DWORD At(int x, int y) const {
        DWORD pixel = 0;
        std::memcpy(&pixel, GetBits(CPoint(x, y)), static_cast<std::size_t>(GetBytesPerPixel()));
        return pixel;
    }

private:
    CSize m_size;
    int m_bits = 0;
    Kernel::BitmapOrigin::Type m_origin = Kernel::BitmapOrigin::TopDown;
    std::vector<BYTE> m_memory;
};

constexpr auto TopDown = Kernel::BitmapOrigin::TopDown;
constexpr auto BottomUp = Kernel::BitmapOrigin::BottomUp;

TEST(BaseBitmap, PointsCountFromTheTopHoweverRowsAreStored) {
    TestBitmap down(3, 2, 24, TopDown);
    TestBitmap up(3, 2, 24, BottomUp);
    EXPECT_EQ(down.GetRowByteInc(), 12);
    EXPECT_EQ(up.GetRowByteInc(), -12);
    EXPECT_EQ(up.GetBits(CPoint(1, 0)), up.GetBits() + 15);
    up.Clear(0x112233, CRect(2, 1, 9, 9));
    EXPECT_EQ(up.At(2, 1), 0x112233u);
    EXPECT_EQ(up.At(1, 1), 0u);
    EXPECT_EQ(up.At(2, 0), 0u);
}

TEST(BaseBitmap, CopiesBetweenPixelsOfAnyWidth) {
    const struct {
        int from, to;
        DWORD pixel, expected;
    } cases[] = {
        {24, 32, 0x112233, 0xFF112233}, {32, 24, 0x80112233, 0x112233}, {32, 32, 0x80112233, 0x80112233},
        {8, 32, 0x77, 0xFF777777},      {24, 8, 0xFFFFFF, 0xFF},
    };
    for (const auto& [from, to, pixel, expected] : cases) {
        TestBitmap source(4, 4, from, BottomUp);
        TestBitmap target(4, 4, to, TopDown);
        source.Clear(pixel, CRect(1, 2, 2, 3));
        target.BitBlt(2, 1, 9, 9, source, 0, 1); // reaches beyond both
        EXPECT_EQ(target.At(3, 2), expected) << from << " to " << to;
        EXPECT_EQ(target.At(1, 2), 0u);
    }
}

TEST(BaseBitmap, BlendsOntoADeviceContext) {
    TestBitmap source(2, 1, 32, TopDown);
    source.Clear(0x800000FF, CRect(0, 0, 1, 1));
    CBitmap bitmap;
    bitmap.CreateCompatibleBitmap(nullptr, 4, 1);
    CDC dc;
    dc.SelectObject(&bitmap);
    source.BlendToDevice(dc, 1, 0, 9, 9);
    EXPECT_EQ(dc.GetPixel(0, 0), 0u);
    EXPECT_EQ(dc.GetPixel(1, 0), RGB(0, 0, 128));
    EXPECT_EQ(dc.GetPixel(2, 0), 0u);
}

TEST(BaseBitmap, NoIdentityIsGivenTwice) {
    auto first = std::make_unique<TestBitmap>(1, 1, 8, TopDown);
    const std::int32_t identity = first->GetIdentity();
    EXPECT_EQ(first->GetIdentity(), identity);
    const std::unique_ptr<TestBitmap> copy(first->Clone());
    EXPECT_NE(copy->GetIdentity(), identity);
    first = std::make_unique<TestBitmap>(1, 1, 8, TopDown);
    EXPECT_NE(first->GetIdentity(), identity);
}

} // namespace
