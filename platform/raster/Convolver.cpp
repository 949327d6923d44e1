#include "platform/raster/Convolver.h"

#include "platform/raster/MemoryBitmap.h"
#include "platform/raster/PixelLoops.h"
#include "platform/raster/Sampler.h"

int CConvolver::GetGaussianRadius(double strength) {
    return strength > 0 ? static_cast<int>(std::ceil(std::min(3 * strength, 1e6))) : 0;
}

bool CConvolver::SetGaussian(double strength) {
    m_strength = strength;
    return strength > 0.01;
}

namespace {

void Draw(const PictureSampler& sampler, const CRect& area, CRasterMemoryBitmap& result) {
    if (result.Create(area.Width(), area.Height(), 32)) {
        sampler.GetPixels(area, reinterpret_cast<DWORD*>(result.GetBits()));
    }
}

} // namespace

void BlurPicture(CRasterMemoryBitmap& result, const PixelView& picture, const CRect& rect, double strength,
                 bool emptyBeside, const O2DDblPoint& move) {
    constexpr double Enough = 4; // a stronger blur looks the same when made from a smaller picture
    const O2DLtTranslate back(-move.x, -move.y);
    if (strength <= 2 * Enough) {
        Draw({picture, back, rect, strength, emptyBeside}, rect, result);
        return;
    }
    const double shrink = strength / Enough;
    const CRect smallBounds(0, 0, std::max(RoundToInt(picture.width / shrink), 1),
                            std::max(RoundToInt(picture.height / shrink), 1));
    const O2DLtGeneral toSmall = O2DLtGeneral::FromTo(picture.Bounds(), smallBounds);
    CRasterMemoryBitmap small, blurred;
    Draw({picture, toSmall.GetInverse(), smallBounds, ResampleOption::Linear}, smallBounds, small);
    CRect part = (back + toSmall).ApplyToMaxRect(rect);
    part.InflateRect(2, 2);
    Draw({small.GetPixels(), O2DLtTranslate(), part, Enough, emptyBeside}, part, blurred);
    const O2DLtGeneral toBlurred = back + toSmall + O2DLtTranslate(-part.left, -part.top);
    Draw({blurred.GetPixels(), toBlurred, rect, ResampleOption::CubicTaylor}, rect, result);
}

bool CConvolver::Convolve(Kernel::CBaseBitmap& destination, const Kernel::CBaseBitmap& source, const CRect& sourceRect,
                          const CPoint& to) const {
    CRasterMemoryBitmap blurred;
    if (!sourceRect.IsRectEmpty() && source.GetBits()) {
        BlurPicture(blurred, source.GetPixels(), sourceRect, m_strength, m_edges == Transparent, {});
    }
    if (!blurred.GetBits()) {
        return false;
    }
    CPoint place = to;
    if (to == CPoint(-1, -1)) {
        place = &destination == &source ? sourceRect.TopLeft() : CPoint(0, 0);
        if (&destination != &source &&
            !destination.Create(sourceRect.Width(), sourceRect.Height(), source.GetBitsPerPixel())) {
            return false;
        }
    }
    destination.BitBlt(place.x, place.y, sourceRect.Width(), sourceRect.Height(), blurred, 0, 0);
    return true;
}

// --- Planes --------------------------------------------------------------------------------------------------------
namespace {

bool Extract(Kernel::CBaseBitmap* const* planes, int count, const Kernel::CBaseBitmap& source, const CRect& rect) {
    const CRect inside = rect & CRect(CPoint(), source.Size());
    for (int i = 0; i < count; ++i) {
        if (!planes[i]->Create(rect.Width(), rect.Height(), 8)) {
            return false;
        }
        for (int y = inside.top; y < inside.bottom; ++y) {
            const BYTE* from = source.GetBits(CPoint(inside.left, y)) + i;
            BYTE* const to = planes[i]->GetBits(CPoint(inside.left - rect.left, y - rect.top));
            for (int x = 0; x < inside.Width(); ++x, from += source.GetBytesPerPixel()) {
                to[x] = *from;
            }
        }
    }
    return true;
}

} // namespace

bool CConverter::Extract_RGB(Kernel::CBaseBitmap* const planes[3], const Kernel::CBaseBitmap& source,
                             const CRect& rect) {
    return Extract(planes, 3, source, rect);
}
bool CConverter::Extract_RGBA(Kernel::CBaseBitmap* const planes[4], const Kernel::CBaseBitmap& source,
                              const CRect& rect) {
    return Extract(planes, 4, source, rect);
}

void CConverter::Combine_RGBA(Kernel::CBaseBitmap& destination, const Kernel::CBaseBitmap* const planes[4],
                              const CRect& planeRect, const CPoint& to) {
    const CSize shift(to.x - planeRect.left, to.y - planeRect.top);
    const CRect inside = planeRect & CRect(CPoint(), planes[0]->Size()) &
                         (CRect(CPoint(), destination.Size()) - CPoint(shift.cx, shift.cy));
    for (int y = inside.top; y < inside.bottom; ++y) {
        for (int i = 0; i < 4; ++i) {
            const BYTE* const from = planes[i]->GetBits(CPoint(inside.left, y));
            BYTE* at = destination.GetBits(CPoint(inside.left, y) + shift) + i;
            for (int x = 0; x < inside.Width(); ++x, at += 4) {
                *at = from[x];
            }
        }
    }
}
