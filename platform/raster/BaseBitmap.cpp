#include "platform/raster/BaseBitmap.h"

#include "platform/raster/PixelRows.h"
#include "platform/windows/DC.h"

namespace Kernel {

void CBaseBitmap::Serialize(CArchive& archive) {
    CRefCount::Serialize(archive);
}

int CBaseBitmap::GetRowByteInc() const {
    return GetBitmapOrigin() == BitmapOrigin::BottomUp ? -GetBytesPerScanline() : GetBytesPerScanline();
}

// Reading must not use the functions for writing: these copy the pixels if another bitmap shares them.
const BYTE* CBaseBitmap::GetBits(const CPoint& point) const {
    const BYTE* const bits = GetBits();
    return bits ? bits + OffsetOf(point) : nullptr;
}
BYTE* CBaseBitmap::GetBits(const CPoint& point) {
    BYTE* const bits = GetBits();
    return bits ? bits + OffsetOf(point) : nullptr;
}
std::ptrdiff_t CBaseBitmap::OffsetOf(const CPoint& point) const {
    const int row = GetBitmapOrigin() == BitmapOrigin::BottomUp ? Height() - 1 - point.y : point.y;
    return std::ptrdiff_t{row} * GetBytesPerScanline() + point.x * GetBytesPerPixel();
}

template<class Byte>
Pixels<Byte> CBaseBitmap::PixelsFrom(Byte* topLeft) const {
    if (!topLeft || GetBytesPerPixel() < 1) {
        return {};
    }
    return {topLeft, Width(), Height(), GetRowByteInc(), GetBytesPerPixel(), IsDrawnWithAlpha(GetPixelFormat())};
}
PixelView CBaseBitmap::GetPixels() const {
    return PixelsFrom(Height() > 0 ? GetBits(CPoint(0, 0)) : nullptr);
}
PixelSurface CBaseBitmap::GetSurface() {
    return PixelsFrom(Height() > 0 ? GetBits(CPoint(0, 0)) : nullptr);
}

void CBaseBitmap::Clear(DWORD colour, const CRect& area) {
    const CRect inside = area & CRect(0, 0, Width(), Height());
    const DWORD pixel = ToPixel(colour);
    const int bytes = GetBytesPerPixel();
    if (inside.IsRectEmpty() || !GetBits()) {
        return;
    }
    BYTE* const first = GetBits(CPoint(inside.left, inside.top));
    const auto pixelBytes = static_cast<std::size_t>(bytes);
    for (int x = 0; x < inside.Width(); ++x) {
        std::memcpy(first + x * bytes, &pixel, pixelBytes); // the low bytes
    }
    for (int y = inside.top + 1; y < inside.bottom; ++y) {
        std::memcpy(GetBits(CPoint(inside.left, y)), first, pixelBytes * static_cast<std::size_t>(inside.Width()));
    }
}

namespace {

void CopyRow(BYTE* to, int toBytes, const BYTE* from, const PixelView& source, int count) {
    if (toBytes >= 3 && source.bytesPerPixel >= 3) {
        ConvertRow(to, toBytes, from, source.bytesPerPixel, count);
        if (toBytes == 4 && !source.hasAlpha) {
            MakeOpaque(reinterpret_cast<DWORD*>(to), count);
        }
        return;
    }
    for (int i = 0; i < count; ++i, to += toBytes, from += source.bytesPerPixel) {
        if (toBytes == 1) {
            to[0] = static_cast<BYTE>((29 * from[0] + 150 * from[1] + 77 * from[2]) >> 8);
            continue;
        }
        std::fill_n(to, 3, from[0]);
        if (toBytes == 4) {
            to[3] = 255;
        }
    }
}

} // namespace

void CBaseBitmap::BitBlt(int x, int y, int width, int height, const CBaseBitmap& source, int sourceX, int sourceY) {
    const CSize shift(x - sourceX, y - sourceY);
    const PixelView from = source.GetPixels();
    CRect area = CRect(CPoint(x, y), CSize(width, height)) & CRect(0, 0, Width(), Height());
    area &= from.Bounds() + CPoint(shift.cx, shift.cy);
    if (area.IsRectEmpty() || !GetBits()) {
        return;
    }
    const int bytes = GetBytesPerPixel();
    const bool within = &source == this; // rows that are still to be read must not be written
    const bool same = within || (bytes == 1 && from.bytesPerPixel == 1);
    for (int i = 0; i < area.Height(); ++i) {
        const int row = within && shift.cy > 0 ? area.bottom - 1 - i : area.top + i;
        BYTE* const to = GetBits(CPoint(area.left, row));
        const BYTE* const pixels = from.At(area.left - shift.cx, row - shift.cy);
        if (same) {
            std::memmove(to, pixels, static_cast<std::size_t>(area.Width() * bytes));
        } else {
            CopyRow(to, bytes, pixels, from, area.Width());
        }
    }
}

namespace {

// Where the source ends, so does what is drawn.
void Draw(CDC& dc, const CRect& destination, const PixelView& pixels, const CRect& source, int opacity) {
    const CRect inside = source & pixels.Bounds();
    dc.DrawPixels(pixels.Part(inside), MapPart(inside, source, destination), opacity);
}

} // namespace

void CBaseBitmap::PaintToDevice(CDC& dc, const CRect& destination, const CRect& source) const {
    PixelView pixels = GetPixels();
    pixels.hasAlpha = false;
    Draw(dc, destination, pixels, source, 255);
}

void CBaseBitmap::BlendToDevice(CDC& dc, const CRect& destination, const CRect& source, int opacity) const {
    Draw(dc, destination, GetPixels(), source, opacity);
}

void CBaseBitmap::BlendToDevice(CDC& dc, int left, int top, int width, int height, int sourceX, int sourceY,
                                int opacity) const {
    const CSize size(width, height);
    BlendToDevice(dc, {CPoint(left, top), size}, {CPoint(sourceX, sourceY), size}, opacity);
}

std::int32_t CBaseBitmap::GetIdentity() const {
    static std::atomic<std::int32_t> last = 0;
    std::int32_t identity = m_identity;
    if (identity == 0) {
        const std::int32_t mine = ++last;
        if (m_identity.compare_exchange_strong(identity, mine)) {
            return mine;
        }
    }
    return identity; // another thread was first
}

} // namespace Kernel
