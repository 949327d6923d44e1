#include "discdesigner/rendering/BitmapTools.h"

#include "platform/raster/Blend.h"
#include "platform/raster/PixelRows.h"

CRect FitRectPreservingAspect(const CSize& size, const CRect& into, bool enlarge) {
    if (size.cx <= 0 || size.cy <= 0 || into.IsRectEmpty()) {
        return {};
    }
    double scale = std::min(static_cast<double>(into.Width()) / size.cx, static_cast<double>(into.Height()) / size.cy);
    scale = enlarge ? scale : std::min(scale, 1.0);
    const auto scaled = [scale](int length) { return static_cast<int>(std::floor(length * scale + 0.5)); };
    const CSize fitted(scaled(size.cx), scaled(size.cy));
    return {CPoint(into.left + (into.Width() - fitted.cx) / 2, into.top + (into.Height() - fitted.cy) / 2), fitted};
}

CRect CoverPreservingAspect(const CSize& size, const CRect& covered) {
    if (size.cx <= 0 || size.cy <= 0) {
        return covered;
    }
    const double shape = static_cast<double>(size.cx) / size.cy;
    CRect cover = covered;
    cover.InflateRect(std::max(static_cast<int>(covered.Height() * shape) - covered.Width(), 0) / 2,
                      std::max(static_cast<int>(covered.Width() / shape) - covered.Height(), 0) / 2);
    return cover;
}

Kernel::CPtr<OrvanGDI::CLtBitmap> PutInMiddle(const Kernel::CBaseBitmap& picture, const CSize& size) {
    const Kernel::CPtr<OrvanGDI::CLtBitmap> result = new OrvanGDI::CLtBitmap(size.cx, size.cy, 32);
    const CRect place = FitRectPreservingAspect(picture.Size(), CRect(CPoint(), size), false);
    const CRect all(CPoint(), picture.Size());
    if (!place.IsRectEmpty()) {
        BlendPicture(*result, place, picture, all, O2DLtGeneral::FromTo(place, all), ResampleOption::CubicTaylor);
    }
    return result;
}

void BlendColourRect(Kernel::CBaseBitmap& bitmap, const CRect& area, COLORREF colour, int opacity) {
    const PixelSurface pixels = bitmap.GetSurface().Part(area);
    const DWORD colours[] = {GetBValue(colour), GetGValue(colour), GetRValue(colour)};
    const auto weight = static_cast<DWORD>(opacity);
    for (int y = 0; y < pixels.height; ++y) {
        for (int x = 0; x < pixels.width; ++x) {
            BYTE* const pixel = pixels.At(x, y);
            for (int i = 0; i < 3; ++i) {
                pixel[i] = static_cast<BYTE>(Div255(pixel[i] * (255 - weight) + colours[i] * weight));
            }
        }
    }
}

void BlendFrame(Kernel::CBaseBitmap& bitmap, const CRect& outer, int width, const CRect& clip, COLORREF colour,
                int opacity) {
    CRect inner = outer;
    inner.DeflateRect(width, width);
    const CRect bands[] = {{outer.left, outer.top, outer.right, inner.top},
                           {outer.left, inner.top, inner.left, inner.bottom},
                           {inner.right, inner.top, outer.right, inner.bottom},
                           {outer.left, inner.bottom, outer.right, outer.bottom}};
    for (const CRect& band : bands) {
        BlendColourRect(bitmap, band & clip, colour, opacity);
    }
}

void DrawShadow(Kernel::CBaseBitmap& bitmap, const CRect& sheet, int width, const CRect& clip) {
    // Darkest beside the sheet, it fades with the distance from a sheet that begins further to the lower right.
    const auto draw = [&](const CRect& strip) {
        const CRect inside = strip & clip;
        for (int y = inside.top; y < inside.bottom; ++y) {
            for (int x = inside.left; x < inside.right; ++x) {
                const int across = std::max({0, sheet.left + width - 1 - x, x - sheet.right});
                const int down = std::max({0, sheet.top + width - 1 - y, y - sheet.bottom});
                const double opacity = 100 - 100 * std::hypot(across, down) / std::max(width - 1, 1);
                if (opacity > 0) {
                    BlendColourRect(bitmap, {x, y, x + 1, y + 1}, RGB(0, 0, 0), RoundToInt(opacity));
                }
            }
        }
    };
    draw({sheet.left, sheet.bottom, sheet.right + width, sheet.bottom + width});
    draw({sheet.right, sheet.top, sheet.right + width, sheet.bottom});
}
