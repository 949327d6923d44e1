#pragma once

// The bitmap that the whole system hands around: pictures, frames, masks. The classes that derive from it decide where
// its pixels lie.

#include "platform/base/Rect.h"
#include "platform/kernel/RefCount.h"
#include "platform/windows/Pixels.h"

#include <atomic>

class CArchive;
class CDC;

// The numbers are stored in films. 2 to 7 have 32 bits; of these 3, 6 and 7 are drawn with their alpha.
enum class PixelFormat : std::int32_t {
    Grey8 = 0,
    Bgr24 = 1,
    Bgr32 = 2,
    Bgra32 = 3,
    Dv = 8, // a compressed frame
};

constexpr int BitsPerPixel(PixelFormat format) { // -1 where pixels have no width of their own
    const int number = static_cast<int>(format);
    return number == 0 ? 8 : number == 1 ? 24 : number >= 2 && number <= 7 ? 32 : -1;
}
constexpr bool IsDrawnWithAlpha(PixelFormat format) {
    const int number = static_cast<int>(format);
    return number == 3 || number == 6 || number == 7;
}

namespace Kernel {

struct BitmapOrigin {
    enum Type : std::int32_t { TopDown = 0, BottomUp = 1 };
};

class CBaseBitmap : public CRefCount {
public:
    virtual void Serialize(CArchive& archive);

    // 8, 24 or 32 bits a pixel; false for others, and when there is no memory. All pixels are 0.
    virtual bool Create(int width, int height, int bitsPerPixel, int colourOrder = 1,
                        BitmapOrigin::Type origin = BitmapOrigin::TopDown) = 0;
    virtual int Width() const = 0;
    virtual int Height() const = 0;
    virtual int GetBitsPerPixel() const = 0;
    virtual int GetScanlinePadding() const = 0;      // bytes after the last pixel of a row
    virtual int GetColourOrder() const { return 1; } // blue, green, red, alpha
    virtual BitmapOrigin::Type GetBitmapOrigin() const = 0;
    virtual int GetRowByteInc() const; // from a row to the one below it; negative when stored from the bottom up
    virtual const BYTE* GetBits(const CPoint& point) const; // counted from the top left, however rows are stored
    virtual BYTE* GetBits(const CPoint& point);
    virtual const BYTE* GetBits() const = 0; // the start of the memory; null without
    virtual BYTE* GetBits() = 0;
    virtual CRect GetClipRect() const = 0;
    virtual CRect SetClipRect(const CRect& clip) = 0; // answers the previous one
    virtual CBaseBitmap* Clone() const = 0;
    virtual PixelFormat GetPixelFormat() const = 0;
    virtual bool HasAlphaChannel() const { return GetPixelFormat() == PixelFormat::Bgra32; }

    CSize Size() const { return {Width(), Height()}; }
    int GetBytesPerPixel() const { return GetBitsPerPixel() / 8; }
    int GetBytesPerScanline() const { return Width() * GetBytesPerPixel() + GetScanlinePadding(); }
    PixelView GetPixels() const; // empty without memory
    PixelSurface GetSurface();   // the same, to draw on

    // Both keep inside the bitmaps.
    void Clear(DWORD colour) { Clear(colour, CRect(0, 0, Width(), Height())); }
    void Clear(DWORD colour, const CRect& area);
    // Copies, and converts where the pixels differ: what has no alpha becomes opaque, colours become greys.
    void BitBlt(int x, int y, int width, int height, const CBaseBitmap& source, int sourceX, int sourceY);

    // Stretched to the destination by repeating or leaving out pixels. Blending honours the bitmap's alpha.
    void PaintToDevice(CDC& dc, const CRect& destination, const CRect& source) const;
    void BlendToDevice(CDC& dc, const CRect& destination, const CRect& source, int opacity = 255) const;
    void BlendToDevice(CDC& dc, int left, int top, int width, int height, int sourceX = 0, int sourceY = 0,
                       int opacity = 255) const;

    // Tells this bitmap from every other that ever lived in this process, for keys of caches. Copies get their own.
    std::int32_t GetIdentity() const;

protected:
    CBaseBitmap() = default;
    CBaseBitmap(const CBaseBitmap& other) : CRefCount(other) {}
    CBaseBitmap& operator=(const CBaseBitmap&) { return *this; }

    // The pixel that Clear writes for a colour. Here the colour is a pixel already, blue in its low byte.
    virtual DWORD ToPixel(DWORD colour) const { return colour; }

private:
    std::ptrdiff_t OffsetOf(const CPoint& point) const;
    template<class Byte>
    Pixels<Byte> PixelsFrom(Byte* topLeft) const;

    mutable std::atomic<std::int32_t> m_identity = 0; // given when first asked for
};

} // namespace Kernel
