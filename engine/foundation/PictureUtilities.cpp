#include "engine/foundation/PictureUtilities.h"

#include "engine/foundation/StandardRenders.h"
#include "engine/foundation/StreamInfo.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace OrvanAV {

void QuantizeToFrames(CTPos& position, double rate, QuantizeType type) {
    const std::int64_t frame = FrameAt(position, rate);
    const CTPos start = FrameStart(frame, rate), next = FrameStart(frame + 1, rate);
    const CTDur before = position - start, after = next - position;
    const auto centreOf = [rate](std::int64_t number) {
        const CTPos first = FrameStart(number, rate);
        return first + CTDur((FrameStart(number + 1, rate) - first).GetSamples() / 2);
    };
    switch (type) {
    case Quantize_CentreUp:
        position = centreOf(before <= after ? frame : frame + 1);
        break;
    case Quantize_CentreDown:
        position = centreOf(before >= after ? frame : frame - 1);
        break;
    case Quantize_Centre:
        position = centreOf(frame);
        break;
    case Quantize_Down:
        position = start;
        break;
    case Quantize_Up:
        position = before == 0 ? start : next;
        break;
    case Quantize_Nearest:
        position = before >= after ? next : start;
        break;
    case Quantize_NearestDown:
        position = before > after ? next : start;
        break;
    case Quantize_BeforeNearest:
        position = before >= after ? start : FrameStart(frame - 1, rate);
        break;
    }
}

double LookupPAR(double aspect) {
    for (const double standard : {PixelAspect::Ntsc, 1.0, PixelAspect::Pal, PixelAspect::NtscWide, 15.0 / 11,
                                  PixelAspect::PalWide, 59.0 / 36, 20.0 / 11, 59.0 / 27}) {
        if (std::fabs(aspect - standard) <= 0.001) {
            return standard;
        }
    }
    return aspect;
}

double GetStandardPixelAspectRatio(const CSize& frame) {
    constexpr struct {
        CSize size;
        double aspect;
    } Rows[] = {{{720, 576}, PixelAspect::Pal}, {{720, 480}, PixelAspect::Ntsc}, {{1440, 1080}, 4.0 / 3},
                {{352, 288}, PixelAspect::Pal}, {{352, 240}, PixelAspect::Ntsc}, {{480, 576}, 59.0 / 36},
                {{480, 480}, 15.0 / 11},        {{704, 576}, PixelAspect::Pal},  {{704, 480}, PixelAspect::Ntsc}};
    for (const auto& row : Rows) {
        if (row.size == frame) {
            return row.aspect;
        }
    }
    return 1;
}

double GetDVPixelAspectRatio(bool is625Lines, bool wide) {
    return is625Lines ? (wide ? PixelAspect::PalWide : PixelAspect::Pal)
                      : (wide ? PixelAspect::NtscWide : PixelAspect::Ntsc);
}

FrameAspectRatio GetFrameAspectRatio(double pixelAspect, const CSize& frame) {
    // The standard formats by name: their pixels make 4:3 and 16:9 only nearly.
    for (const auto standard : {VideoStandard_PAL, VideoStandard_NTSC}) {
        for (int medium = OutputMedia_VCD; medium <= OutputMedia_HD1080; ++medium) {
            if (CompareSizes(pixelAspect, frame, standard, static_cast<OrvanOutputMediaId>(medium))) {
                return medium < OutputMedia_HD720 && medium % 2 == 0 ? Aspect_4x3 : Aspect_16x9;
            }
        }
    }
    if (frame.cy == 0) {
        return Aspect_Other;
    }
    const double shape = frame.cx * pixelAspect / frame.cy;
    const auto is = [shape](double other) { return std::fabs(shape - other) <= 0.01; };
    return is(4.0 / 3) ? Aspect_4x3 : is(16.0 / 9) ? Aspect_16x9 : is(1) ? Aspect_Square : Aspect_Other;
}
FrameAspectRatio GetFrameAspectRatio(const CDIBFormat& format) {
    return GetFrameAspectRatio(format.GetPixelAspectRatio(), format.GetFrameSize());
}

bool IsAlmostUnitRatio(double ratio) {
    return std::fabs(ratio) >= 0.97 && std::fabs(ratio) < 1;
}

// By width and by height.
static std::pair<double, double> GetScales(const CDIBFormat& from, const CDIBFormat& to) {
    if (from.GetFrameSize().cx == 0 || from.GetFrameSize().cy == 0) {
        return {1, 1};
    }
    return {to.GetSquareWidth() / from.GetSquareWidth(), static_cast<double>(to.GetHeight()) / from.GetHeight()};
}

double GetScaleForVideoFormat(const CDIBFormat& from, const CDIBFormat& to) {
    const auto [across, down] = GetScales(from, to);
    return std::fabs(across - 1) < std::fabs(down - 1) ? across : down;
}

double GetScaleForExport(const CDIBFormat& film, const CDIBFormat& exported) {
    const auto [across, down] = GetScales(film, exported);
    return std::min(across, down);
}

bool GetMovieRect(double aspect, const CRect& outer, CRect& picture) {
    picture = outer;
    if (std::fabs(aspect) <= 0.000001) {
        return false;
    }
    const double width = aspect * outer.Height();
    if (width <= outer.Width()) {
        const int whole = RoundToInt(width);
        picture.left = (outer.left + outer.right - whole) >> 1;
        picture.right = picture.left + whole;
    } else {
        const int whole = RoundToInt(outer.Width() / aspect);
        picture.top = (outer.top + outer.bottom - whole) >> 1;
        picture.bottom = picture.top + whole;
    }
    return true;
}
bool GetMovieRect(double aspect, const O2DDblRect& outer, O2DDblRect& picture) {
    picture = outer;
    if (std::fabs(aspect) <= 0.000001) {
        return false;
    }
    const double spareWidth = outer.Width() - aspect * outer.Height();
    if (spareWidth >= 0) {
        picture.Inflate(-spareWidth / 2, 0);
    } else {
        picture.Inflate(0, (outer.Width() / aspect - outer.Height()) / 2);
    }
    return true;
}
bool GetFrameMovieRect(double pixelAspect, const CSize& frame, const CRect& outer, CRect& picture) {
    return GetMovieRect(frame.cy == 0 ? 0 : frame.cx * pixelAspect / frame.cy, outer, picture);
}

CVideoStreamInfo MakeUpright(const CVideoStreamInfo& stream) {
    CVideoStreamInfo upright = stream;
    if (stream.GetRotation() % 2 != 0) {
        const CDIBFormat& lying = stream.GetDIBFormat();
        upright.GetDIBFormat().SetFrameSize({lying.GetHeight(), lying.GetWidth()});
        upright.GetDIBFormat().SetPixelAspectRatio(1 / lying.GetPixelAspectRatio());
    }
    upright.SetRotation(0);
    return upright;
}

void AdjustRectsForSizeMode(O2DDblRect& destination, O2DDblRect& source, SizeMode mode) {
    const double sx = destination.Width() / source.Width(), sy = destination.Height() / source.Height();
    if (!std::isfinite(sx) || !std::isfinite(sy)) {
        return;
    }
    const auto setWidth = [](O2DDblRect& rect, double width) { rect.Inflate((width - rect.Width()) / 2, 0); };
    const auto setHeight = [](O2DDblRect& rect, double height) { rect.Inflate(0, (height - rect.Height()) / 2); };
    // A rectangle may be turned round; it stays so.
    const double sxAsLargeAsSy = std::copysign(sy, sx), syAsLargeAsSx = std::copysign(sx, sy);
    if (mode == SizeMode_Auto) {
        mode = IsAlmostUnitRatio(sx / sy)   ? SizeMode_Fill
               : IsAlmostUnitRatio(sy / sx) ? SizeMode_Stretch // rather than thin bars at the sides
                                            : SizeMode_Fit;
    }
    if (mode == SizeMode_Fit && sx > sy) {
        setWidth(destination, sxAsLargeAsSy * source.Width());
    } else if (mode == SizeMode_Fit && sx < sy) {
        setHeight(destination, syAsLargeAsSx * source.Height());
    } else if (mode == SizeMode_Fill && sx > sy) {
        setHeight(source, destination.Height() / syAsLargeAsSx);
    } else if (mode == SizeMode_Fill && sx < sy) {
        setWidth(source, destination.Width() / sxAsLargeAsSy);
    } else if (mode == SizeMode_Centre) {
        setWidth(destination, source.Width());
        setHeight(destination, source.Height());
    }
}

} // namespace OrvanAV
