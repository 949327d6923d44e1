// Where the picture of a file stands in the frame, and what is cut off it. Rectangles are in square pixels.

#include "engine/foundation/PictureUtilities.h"
#include "engine/foundation/Rounding.h"
#include "engine/video/VideoRenderContext.h"

#include <numbers>

namespace OrvanAV {
namespace {

constexpr double Tolerance = 1e-6;

O2DDblRect Scaled(const O2DDblRect& fractions, double width, double height) {
    return {fractions.left * width, fractions.top * height, fractions.right * width, fractions.bottom * height};
}

O2DDblRect Between(const O2DDblRect& a, const O2DDblRect& b, double part) {
    const auto mix = [part](double from, double to) { return from + part * (to - from); };
    return {mix(a.left, b.left), mix(a.top, b.top), mix(a.right, b.right), mix(a.bottom, b.bottom)};
}

bool Spans(const O2DDblRect& rect, const CSize& frame) {
    return (RoundHalfUp(rect.left) == 0 && RoundHalfUp(rect.right) == frame.cx) ||
           (RoundHalfUp(rect.top) == 0 && RoundHalfUp(rect.bottom) == frame.cy);
}

double Aspect(const O2DDblRect& rect) {
    return rect.Width() / rect.Height();
}

// Cuts the source so that a picture between two crops is stretched no more than these are.
void KeepStretch(O2DDblRect& source, const O2DDblRect& destination, double stretch) {
    const double wanted = Aspect(destination) / stretch;
    if (Aspect(source) > wanted) {
        const double excess = (source.Width() - wanted * source.Height()) / 2;
        source.left += excess;
        source.right -= excess;
    } else {
        const double excess = (source.Height() - source.Width() / wanted) / 2;
        source.top += excess;
        source.bottom -= excess;
    }
}

} // namespace

bool CVideoRenderTree::GetSourceRects(const CSize& size, double pixelAspect, O2DDblRect& source,
                                      O2DDblRect& destination) const {
    const CDIBFormat& frame = m_context.GetFormat().GetDIBFormat();
    const double width = frame.GetSquareWidth(), height = frame.GetHeight();
    const double sourceWidth = size.cx * pixelAspect, sourceHeight = size.cy;
    if (m_sizeModes.back() != SizeMode_Crop) {
        destination = {0, 0, width, height};
        source = {0, 0, sourceWidth, sourceHeight};
        AdjustRectsForSizeMode(destination, source, m_sizeModes.back());
    } else {
        const CropState& crop = m_crops.back();
        if (crop.part < 0 || crop.part > 1) {
            return false;
        }
        const auto rects = [&](const CCropParams& params, O2DDblRect& from, O2DDblRect& to) {
            from = Scaled(params.GetSrcRect(sourceWidth / sourceHeight, width / height), sourceWidth, sourceHeight);
            to = Scaled(params.GetDstRect(sourceWidth / sourceHeight, width / height), width, height);
        };
        const bool isBetween = crop.part > Tolerance && crop.part < 1 - Tolerance && crop.from && crop.to;
        if (!isBetween) {
            const CCropParams* const only = (crop.part > 0.5 || !crop.from) && crop.to ? crop.to : crop.from;
            if (!only) {
                return false;
            }
            rects(*only, source, destination);
        } else {
            O2DDblRect sourceA, destinationA, sourceB, destinationB;
            rects(*crop.from, sourceA, destinationA);
            rects(*crop.to, sourceB, destinationB);
            source = Between(sourceA, sourceB, crop.part);
            destination = Between(destinationA, destinationB, crop.part);
            const CSize square = frame.GetSquarePixelSize();
            if (Spans(destinationA, square) && Spans(destinationB, square)) {
                GetMovieRect(Aspect(destination), O2DDblRect(0, 0, square.cx, square.cy), destination);
            }
            const double stretchA = Aspect(destinationA) / Aspect(sourceA);
            const double stretchB = Aspect(destinationB) / Aspect(sourceB);
            const double stretch = stretchA + crop.part * (stretchB - stretchA);
            if (std::isfinite(stretch) && std::fabs(stretch) > Tolerance) {
                KeepStretch(source, destination, stretch);
            }
        }
    }
    source.left /= pixelAspect;
    source.right /= pixelAspect;
    return std::fabs(source.Width()) >= Tolerance && std::fabs(source.Height()) >= Tolerance;
}

bool CVideoRenderTree::GetSourcePlacement(const CVideoStreamInfo& info, Placement& placement, O2DDblRect& crop) const {
    const CSize size = info.GetDIBFormat().GetFrameSize();
    const int turns = (info.GetRotation() + 4) % 4;
    const CSize upright = turns % 2 ? CSize(size.cy, size.cx) : size;
    const double pixelAspect = info.GetDIBFormat().GetPixelAspectRatio();
    O2DDblRect source, destination;
    if (size.cx <= 0 || size.cy <= 0 ||
        !GetSourceRects(upright, turns % 2 ? 1 / pixelAspect : pixelAspect, source, destination)) {
        return false;
    }
    const O2DLtScale scale(destination.Width() / source.Width(), destination.Height() / source.Height());
    const O2DLtTranslate shift(destination.left - scale.GetRx() * source.left,
                               destination.top - scale.GetRy() * source.top);
    placement.transform = O2DLtTranslate(-size.cx / 2.0, -size.cy / 2.0) +
                          O2DLtRotate(turns * std::numbers::pi / 2, OCAngle::Radians) +
                          O2DLtTranslate(upright.cx / 2.0, upright.cy / 2.0) + scale + shift;
    placement.quality = GetQuality();

    const double left = source.left / upright.cx, right = source.right / upright.cx;
    const double top = source.top / upright.cy, bottom = source.bottom / upright.cy;
    switch (turns) {
    case 1:
        crop = {1 - bottom, left, 1 - top, right};
        break;
    case 2:
        crop = {1 - right, 1 - bottom, 1 - left, 1 - top};
        break;
    case 3:
        crop = {top, 1 - right, bottom, 1 - left};
        break;
    default:
        crop = {left, top, right, bottom};
    }
    return true;
}

} // namespace OrvanAV
