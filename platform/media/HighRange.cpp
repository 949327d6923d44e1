#include "platform/media/HighRange.h"

#include "platform/kernel/Processor.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cmath>
#include <cstdint>
#include <vector>

extern "C" {
#include <libavutil/frame.h>
#include <libavutil/pixdesc.h>
}

namespace {

constexpr int Levels = 1024;                // of a colour in ten bits
constexpr double White = 203, Peak = 1'000; // candela per square metre: paper, and the brightest point

// The curve "PQ": from light in parts of 10,000 to the signal, and back.
constexpr double M1 = 0.1593017578125, M2 = 78.84375, C1 = 0.8359375, C2 = 18.8515625, C3 = 18.6875;
double ToPq(double light) {
    const double power = std::pow(light, M1);
    return std::pow((C1 + C2 * power) / (1 + C3 * power), M2);
}
double FromPq(double signal) {
    const double power = std::pow(signal, 1 / M2);
    return std::pow(std::max(power - C1, 0.0) / (C2 - C3 * power), 1 / M1);
}

// The curve "HLG", which is that of the camera.
double FromHlg(double signal) {
    return signal <= 0.5 ? signal * signal / 3 : (std::exp((signal - 0.55991073) / 0.17883277) + 0.28466892) / 12;
}

// What a screen with the usual peak shows of a light: the same up to a knee, then ever less (BT.2390).
double Press(double light) {
    const double top = ToPq(Peak / 10'000), most = ToPq(White / 10'000) / top, knee = 1.5 * most - 0.5;
    const double signal = std::min(ToPq(light / 10'000) / top, 1.0);
    if (signal < knee) {
        return light;
    }
    const double t = (signal - knee) / (1 - knee), t2 = t * t, t3 = t2 * t;
    const double pressed = (2 * t3 - 3 * t2 + 1) * knee + (t3 - 2 * t2 + t) * (1 - knee) + (3 * t2 - 2 * t3) * most;
    return FromPq(pressed * top) * 10'000;
}

struct Curve {
    std::array<float, Levels> light; // of a colour; 1 is that of paper
    std::array<float, Levels> gain;  // by the brightest of the three colours, so that none changes its hue

    explicit Curve(bool isHlg) {
        for (std::size_t i = 0; i < Levels; ++i) {
            const double signal = static_cast<double>(i) / (Levels - 1);
            const double own = isHlg ? FromHlg(signal) * Peak : FromPq(signal) * 10'000;
            const double shown = isHlg ? own * std::pow(own / Peak, 0.2) : own; // screens add contrast to "HLG"
            light[i] = static_cast<float>(own / White);
            gain[i] = static_cast<float>(own > 0 ? Press(shown) / own : 0);
        }
    }
};

// The curve of a usual screen, by the highest bits of a light from 1/4096 to 1: as fine in the dark as in the bright.
constexpr float Darkest = 1.0F / 4096;
constexpr int BitsLeftOut = 15;
int GetStep(float light) {
    return (std::bit_cast<int>(light) - std::bit_cast<int>(Darkest)) >> BitsLeftOut;
}
const std::vector<std::int32_t>& GetScreenCurve() {
    static const auto curve = [] {
        std::vector<std::int32_t> made(static_cast<std::size_t>(GetStep(1)) + 1);
        for (std::size_t i = 0; i < made.size(); ++i) {
            const int bits = (static_cast<int>(i) << BitsLeftOut) + std::bit_cast<int>(Darkest);
            made[i] = static_cast<std::int32_t>(std::lround(255 * std::pow(std::bit_cast<float>(bits), 1 / 2.4)));
        }
        made.front() = 0;
        return made;
    }();
    return curve;
}

struct Range { // of the signal's numbers, in ten bits
    float black, luma, colour;
};

// One value of colour for two pixels.
PIXEL_LOOP void DoubleRow(const std::uint16_t* half, int pairs, std::uint16_t* full) {
#pragma omp simd
    for (int x = 0; x < pairs; ++x) {
        full[2 * x] = full[2 * x + 1] = half[x];
    }
}

PIXEL_LOOP void MakeRow(const std::uint16_t* luma, const std::uint16_t* u, const std::uint16_t* v, int width,
                        const Range& range, const float* light, const float* gain, const std::int32_t* screen,
                        std::int32_t* out) {
    const auto [black, ofLuma, ofColour] = range;
    const auto level = [](float value) {
        const int whole = static_cast<int>(value + 0.5F);
        return whole < 0 ? 0 : whole > Levels - 1 ? Levels - 1 : whole;
    };
    const auto shown = [screen](float value) {
        const float low = value > Darkest ? value : Darkest;
        return screen[GetStep(low < 1 ? low : 1)];
    };
#pragma omp simd
    for (int x = 0; x < width; ++x) {
        const float y = (static_cast<float>(luma[x]) - black) * ofLuma;
        const float blueness = static_cast<float>(u[x] - 512) * ofColour;
        const float redness = static_cast<float>(v[x] - 512) * ofColour;
        const int r = level(y + 1.4746F * redness);
        const int g = level(y - 0.16455F * blueness - 0.57135F * redness);
        const int b = level(y + 1.8814F * blueness);
        const int most = r > g ? r : g;
        const float by = gain[most > b ? most : b];
        const float red = light[r] * by, green = light[g] * by, blue = light[b] * by;
        // The colours of a usual screen lie closer together.
        const int shownRed = shown(1.6605F * red - 0.5876F * green - 0.0728F * blue);
        const int shownGreen = shown(-0.1246F * red + 1.1329F * green - 0.0083F * blue);
        const int shownBlue = shown(-0.0182F * red - 0.1006F * green + 1.1187F * blue);
        out[x] = -(1 << 24) | shownRed << 16 | shownGreen << 8 | shownBlue;
    }
}

} // namespace

bool HasHighRange(const AVFrame& frame) {
    return frame.color_trc == AVCOL_TRC_SMPTE2084 || frame.color_trc == AVCOL_TRC_ARIB_STD_B67;
}

bool ConvertHighRange(const AVFrame& frame, unsigned char* out, int rowBytes, int height) {
    constexpr int Kinds[] = {AV_PIX_FMT_YUV420P10, AV_PIX_FMT_YUV422P10, AV_PIX_FMT_YUV444P10};
    if (std::ranges::count(Kinds, frame.format) == 0) {
        return false;
    }
    static const Curve pq(false), hlg(true);
    const Curve& curve = frame.color_trc == AVCOL_TRC_ARIB_STD_B67 ? hlg : pq;
    constexpr float Top = Levels - 1;
    const Range range = frame.color_range == AVCOL_RANGE_JPEG ? Range{0, 1, 1} : Range{64, Top / 876, Top / 896};
    const AVPixFmtDescriptor& kind = *av_pix_fmt_desc_get(static_cast<AVPixelFormat>(frame.format));
    const int rows = std::abs(height), pairs = (frame.width + 1) / 2;
    std::array<std::vector<std::uint16_t>, 3> doubled;
    const auto getRow = [&](std::size_t plane, int y) {
        const auto* const row =
            reinterpret_cast<const std::uint16_t*>(frame.data[plane] + std::ptrdiff_t{frame.linesize[plane]} * y);
        if (plane == 0 || kind.log2_chroma_w == 0) {
            return row;
        }
        doubled[plane].resize(2 * static_cast<std::size_t>(pairs));
        DoubleRow(row, pairs, doubled[plane].data());
        return static_cast<const std::uint16_t*>(doubled[plane].data());
    };
    for (int y = 0; y < rows; ++y) {
        const int colourRow = y >> kind.log2_chroma_h;
        MakeRow(getRow(0, y), getRow(1, colourRow), getRow(2, colourRow), frame.width, range, curve.light.data(),
                curve.gain.data(), GetScreenCurve().data(),
                reinterpret_cast<std::int32_t*>(out + std::ptrdiff_t{rowBytes} * (height < 0 ? rows - 1 - y : y)));
    }
    return true;
}
