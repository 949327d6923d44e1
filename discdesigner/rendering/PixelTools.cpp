#include "discdesigner/rendering/PixelTools.h"

#include "engine/foundation/Rounding.h"
#include "platform/raster/PixelRows.h"

namespace {

constexpr DWORD Colours = 0xFFFFFF; // of a pixel

// The same bytes as a colour, or back.
constexpr DWORD SwapRedAndBlue(DWORD pixel) {
    return (pixel & 0xFF00FF00) | (pixel & 0xFF) << 16 | (pixel >> 16 & 0xFF);
}

std::optional<COLORREF> GetPixel(const Kernel::CBaseBitmap& bitmap, int bits, CPoint point) {
    const PixelView pixels = bitmap.GetPixels();
    if (bitmap.GetBitsPerPixel() != bits || !pixels.Bounds().PtInRect(point)) {
        return std::nullopt;
    }
    const BYTE* const pixel = pixels.At(point.x, point.y);
    return RGB(pixel[2], pixel[1], pixel[0]) | (bits == 32 ? DWORD{pixel[3]} << 24 : 0);
}

template<class Change>
DWORD ChangeBytes(DWORD pixel, Change change) {
    DWORD changed = 0;
    for (int shift = 0; shift < 32; shift += 8) {
        changed |= (static_cast<DWORD>(change(pixel >> shift & 0xFF)) & 0xFF) << shift;
    }
    return changed;
}

template<class Change>
bool ChangePixels(Kernel::CBaseBitmap& bitmap, const CRect* area, Change change) {
    if (bitmap.GetBitsPerPixel() != 32) {
        return false;
    }
    const PixelSurface all = bitmap.GetSurface(), pixels = area ? all.Part(*area) : all;
    for (int y = 0; y < pixels.height; ++y) {
        DWORD* const row = reinterpret_cast<DWORD*>(pixels.At(0, y));
        std::transform(row, row + pixels.width, row, change);
    }
    return true;
}

} // namespace

// --- Questions -------------------------------------------------------------------------------------------------------
std::optional<COLORREF> GetPixel24(const Kernel::CBaseBitmap& bitmap, CPoint point) {
    return GetPixel(bitmap, 24, point);
}

std::optional<COLORREF> GetPixel32(const Kernel::CBaseBitmap& bitmap, CPoint point) {
    return GetPixel(bitmap, 32, point);
}

COLORREF GetAverageColour(const Kernel::CBaseBitmap& bitmap, const CRect& area) {
    const PixelView pixels = bitmap.GetPixels().Part(area);
    const std::uint64_t count = std::uint64_t(pixels.width) * static_cast<unsigned>(pixels.height);
    std::uint64_t blue = 0, green = 0, red = 0;
    for (int y = 0; y < pixels.height; ++y) {
        for (int x = 0; x < pixels.width; ++x) {
            const BYTE* const pixel = pixels.At(x, y);
            blue += pixel[0];
            green += pixel[1];
            red += pixel[2];
        }
    }
    return count ? RGB(red / count, green / count, blue / count) : RGB(255, 255, 255);
}

bool GetHistogram(const Kernel::CBaseBitmap& bitmap, Histogram& counts) {
    const PixelView pixels = bitmap.GetPixels();
    if (pixels.bytesPerPixel < 3) {
        return false;
    }
    for (int y = 0; y < pixels.height; ++y) {
        for (int x = 0; x < pixels.width; ++x) {
            const BYTE* const pixel = pixels.At(x, y);
            ++counts.blue[pixel[0]];
            ++counts.green[pixel[1]];
            ++counts.red[pixel[2]];
        }
    }
    return true;
}

CRect GetNonTransparentBounds(const Kernel::CBaseBitmap& bitmap) {
    CRect bounds;
    const PixelView pixels = bitmap.GetPixels();
    for (int y = 0; pixels.bytesPerPixel == 4 && y < pixels.height; ++y) {
        int left = 0, right = pixels.width;
        while (left < right && pixels.At(left, y)[3] == 0) {
            ++left;
        }
        while (right > left && pixels.At(right - 1, y)[3] == 0) {
            --right;
        }
        if (left < right) {
            bounds |= CRect(left, y, right, y + 1);
        }
    }
    return bounds;
}

CRect GetNonTransparentColumns(const Kernel::CBaseBitmap& bitmap) {
    const CRect bounds = GetNonTransparentBounds(bitmap);
    return {bounds.left, 0, bounds.right, bitmap.Height()};
}

CRect GetNonTransparentRows(const Kernel::CBaseBitmap& bitmap) {
    const CRect bounds = GetNonTransparentBounds(bitmap);
    return {0, bounds.top, bitmap.Width(), bounds.bottom};
}

// --- One pixel -------------------------------------------------------------------------------------------------------
DWORD AddPixels(DWORD one, DWORD other) {
    constexpr DWORD Even = 0x00FF00FF; // every second byte, so that none is carried into the next
    return (((one & Even) + (other & Even)) & Even) | (((one & ~Even) + (other & ~Even)) & ~Even);
}

DWORD ScalePixel(DWORD pixel, float factor) {
    return ChangeBytes(pixel, [factor](DWORD byte) { return OrvanAV::RoundHalfUp(byte * factor); });
}

DWORD PremultiplyPixel(DWORD pixel) {
    const DWORD alpha = pixel >> 24;
    return (ChangeBytes(pixel, [alpha](DWORD byte) { return Div255(byte * alpha); }) & Colours) | alpha << 24;
}

DWORD UnpremultiplyPixel(DWORD pixel) {
    const DWORD alpha = pixel >> 24;
    if (alpha == 0) {
        return 0;
    }
    return (ChangeBytes(pixel, [alpha](DWORD byte) { return OrvanAV::RoundHalfUp(byte * 255.0 / alpha); }) & Colours) |
           alpha << 24;
}

// --- All pixels ------------------------------------------------------------------------------------------------------
bool PremultiplyRect32(Kernel::CBaseBitmap& bitmap, const CRect* area) {
    return ChangePixels(bitmap, area, PremultiplyPixel);
}

bool ReplaceColour32(Kernel::CBaseBitmap& bitmap, const CRect* area, COLORREF from, COLORREF to) {
    return ChangePixels(bitmap, area, [from = SwapRedAndBlue(from), to = SwapRedAndBlue(to)](DWORD pixel) {
        return ((pixel ^ from) & Colours) == 0 ? (pixel & ~Colours) | (to & Colours) : pixel;
    });
}

bool FillTransparentPixels32(Kernel::CBaseBitmap& bitmap, const CRect* area, DWORD pixel) {
    return ChangePixels(bitmap, area, [pixel](DWORD old) { return old >> 24 == 255 ? old : pixel | ~Colours; });
}

bool ReplaceAlphaValue32(Kernel::CBaseBitmap& bitmap, const CRect* area, BYTE alpha, DWORD pixel) {
    return ChangePixels(bitmap, area, [=](DWORD old) { return old >> 24 == alpha ? pixel : old; });
}
