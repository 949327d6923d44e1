#include "engine/foundation/FillPixels.h"

#include "engine/foundation/Rounding.h"
#include "platform/raster/PixelRows.h"

namespace OrvanAV {

using Kernel::CBaseBitmap;

CFillPixels::CFillPixels(const OrvanGDI::CFill* fill, const CSize& size, const O2DLtGeneral& transform,
                         CBitmapAllocator* allocator) {
    const bool isAlpha = fill->IsTransparency();
    const auto* const gradient = dynamic_cast<const OrvanGDI::CFillGradient*>(fill);
    if (fill->IsNone() || (gradient && gradient->GetColourIntPairs().empty())) {
        m_value = 255; // no transparency is full opacity
        m_none = !isAlpha;
    } else if (fill->IsSolid() && isAlpha) {
        m_value = static_cast<const OrvanGDI::CTransparencyFlat*>(fill)->GetLevel();
        m_none = m_value == 0;
    } else if (fill->IsSolid()) {
        m_value = static_cast<const OrvanGDI::CFillSolid*>(fill)->GetLastColour().GetBGR();
    } else if (const PixelFormat format = isAlpha ? PixelFormat::Grey8 : PixelFormat::Bgra32;
               allocator->CreateBitmap(m_bitmap, size.cx, size.cy, format, false, true)) {
        fill->Draw(*m_bitmap, transform);
        m_pixels = std::as_const(*m_bitmap).GetBits();
        m_step = m_bitmap->GetBytesPerPixel();
        m_rowStep = m_bitmap->GetRowByteInc();
    } else {
        m_none = true;
    }
}

namespace {

struct Pixel { // as it lies in memory
    BYTE blue, green, red, alpha;
};

Pixel& At(const PixelSurface& bitmap, int x, int y) {
    return *reinterpret_cast<Pixel*>(bitmap.At(x, y));
}
const Pixel& At(const PixelView& bitmap, int x, int y) {
    return *reinterpret_cast<const Pixel*>(bitmap.At(x, y));
}

// Gives each colour and opacity to a function, with its place.
template<class Function>
void ForPixels(const CSize& size, const CFillPixels& colour, const CFillPixels& alpha, Function&& function) {
    if (colour.IsNone() || alpha.IsNone()) {
        return;
    }
#pragma omp parallel for if (std::int64_t{size.cx} * size.cy > 250000)
    for (int y = 0; y < size.cy; ++y) {
        const BYTE *c = colour.GetRow(y), *a = alpha.GetRow(y);
        for (int x = 0; x < size.cx; ++x, c += colour.GetStep(), a += alpha.GetStep()) {
            function(x, y, Pixel{c[0], c[1], c[2], *a});
        }
    }
}

// The formula for layers that both let something through.
Pixel BlendTranslucent(const Pixel& below, const Pixel& above, bool keepAlpha) {
    const double part = above.alpha / 255.0, old = below.alpha / 255.0;
    const double alpha = keepAlpha ? old : old + part * (1 - old);
    const auto mix = [&](BYTE under, BYTE over) {
        const double sum = (keepAlpha ? under : under * old) * (1 - part) + over * part;
        return static_cast<BYTE>(RoundNearest(keepAlpha ? sum : sum / alpha));
    };
    return {mix(below.blue, above.blue), mix(below.green, above.green), mix(below.red, above.red),
            static_cast<BYTE>(RoundNearest(alpha * 255))};
}

Pixel BlendNormal(const Pixel& below, const Pixel& above, bool keepAlpha) {
    if (above.alpha == 255 || below.alpha == 0) {
        return {above.blue, above.green, above.red, keepAlpha ? below.alpha : above.alpha};
    }
    if (below.alpha < 255) {
        return BlendTranslucent(below, above, keepAlpha);
    }
    const auto mix = [&](BYTE under, BYTE over) {
        return static_cast<BYTE>(Div255(static_cast<DWORD>(over * above.alpha + under * (255 - above.alpha))));
    };
    return {mix(below.blue, above.blue), mix(below.green, above.green), mix(below.red, above.red), 255};
}

Pixel PixelOf(COLORREF colour) {
    return {GetBValue(colour), GetGValue(colour), GetRValue(colour), 255};
}

} // namespace

void ComposeColourAndAlpha(CBaseBitmap& to, const CFillPixels& colour, const CFillPixels& alpha) {
    const PixelSurface target = to.GetSurface();
    ForPixels(to.Size(), colour, alpha, [&](int x, int y, const Pixel& pixel) { At(target, x, y) = pixel; });
}

void FillMaskedColour(CBaseBitmap& to, const CBaseBitmap& mask, const CRect& toRect, const CRect& maskRect,
                      const CFillPixels& colour, const CFillPixels& alpha) {
    const PixelSurface target = to.GetSurface().Part(toRect);
    const PixelView cover = mask.GetPixels().Part(maskRect);
    ForPixels(maskRect.Size(), colour, alpha, [&](int x, int y, Pixel pixel) {
        pixel.alpha = static_cast<BYTE>(Div255(static_cast<DWORD>(pixel.alpha * *cover.At(x, y))));
        At(target, x, y) = pixel;
    });
}

void BlendNormalMasked(CBaseBitmap& to, const CBaseBitmap& background, const CBaseBitmap& mask, const CRect& toRect,
                       const CRect& backgroundRect, const CRect& maskRect, const CFillPixels& colour,
                       const CFillPixels& alpha, BYTE opacity, bool keepAlpha) {
    const PixelSurface target = to.GetSurface().Part(toRect);
    const PixelView below = background.GetPixels().Part(backgroundRect);
    const PixelView cover = mask.GetPixels().Part(maskRect);
    ForPixels(maskRect.Size(), colour, alpha, [&](int x, int y, Pixel pixel) {
        if (*cover.At(x, y) == 0) {
            return; // most of a line of letters
        }
        const int product = *cover.At(x, y) * pixel.alpha * opacity;
        pixel.alpha = static_cast<BYTE>(((product >> 7) + product + 32768) >> 16); // by 255 * 255
        if (pixel.alpha > 0) {
            At(target, x, y) = BlendNormal(At(below, x, y), pixel, keepAlpha);
        }
    });
}

void FillChequerboard(CBaseBitmap& bitmap, COLORREF first, COLORREF second, int cellMask) {
    const PixelSurface target = bitmap.GetSurface();
    for (int y = 0; y < target.height; ++y) {
        for (int x = 0; x < target.width; ++x) {
            At(target, x, y) = PixelOf((x ^ y) & cellMask ? second : first);
        }
    }
}

} // namespace OrvanAV
