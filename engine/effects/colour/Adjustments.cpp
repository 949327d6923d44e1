#include "engine/effects/colour/Adjustments.h"

#include "engine/effects/RowOps.h"

namespace OrvanAV::Effects {

namespace {

ENTER_EFFECT(CChannelMixerParams)
ENTER_EFFECT(CGreyscaleParams)
ENTER_EFFECT(CHSLParams)

// --- Channel mixer ---------------------------------------------------------------------------------------------------
using Factors = std::array<std::array<int, 4>, 3>; // in 256ths

PIXEL_LOOP void MixChannels(DWORD* pixels, int count, const Factors factors) {
#pragma omp simd
    for (int i = 0; i < count; ++i) {
        const DWORD pixel = pixels[i];
        const auto mix = [pixel](const std::array<int, 4>& of) {
            return Limit((Blue(pixel) * of[0] + Green(pixel) * of[1] + Red(pixel) * of[2] + 255 * of[3]) >> 8, 0, 255);
        };
        pixels[i] = MakePixel(mix(factors[0]), mix(factors[1]), mix(factors[2]), Alpha(pixel));
    }
}

class CChannelMixerOp : public CRowOp {
public:
    explicit CChannelMixerOp(const CChannelMixerParams& params) { Set(params); }
    void Set(const CChannelMixerParams& params) {
        for (int output = 0; output < 3; ++output) {
            for (int input = 0; input < 4; ++input) {
                m_factors[output][input] = params.GetPercentage(output, input) * 256 / 100;
            }
        }
    }

private:
    void MapRow(DWORD* pixels, int count) const override { MixChannels(pixels, count, m_factors); }

    Factors m_factors;
};

// --- Greyscale -------------------------------------------------------------------------------------------------------
int GetWeight(const CGreyscaleParams& params) {
    return static_cast<int>(RoundHalfUp(params.GetBlend() * 256));
}

PIXEL_LOOP void BlendToGrey(DWORD* pixels, int count, int weight) {
#pragma omp simd
    for (int i = 0; i < count; ++i) {
        const DWORD pixel = pixels[i];
        const int grey = Luminance(pixel) * weight + 128;
        const auto blend = [=](int channel) { return (grey + channel * (256 - weight)) >> 8; };
        pixels[i] = MakePixel(blend(Blue(pixel)), blend(Green(pixel)), blend(Red(pixel)), Alpha(pixel));
    }
}

class CGreyscaleOp : public CRowOp {
public:
    void Set(const CGreyscaleParams& params) { m_weight = GetWeight(params); }

private:
    void MapRow(DWORD* pixels, int count) const override { BlendToGrey(pixels, count, m_weight); }

    int m_weight = 0; // in 256ths
};

// --- Hue, saturation, lightness --------------------------------------------------------------------------------------
struct Shift {
    Shift() = default;
    explicit Shift(const CHSLParams& params)
        : hue((RoundHalfUp(params.GetHue() * 180) % 360 + 360) % 360 / 60.f),
          saturation(RoundHalfUp(params.GetSaturation() * 255) / 255.f),
          lightness(RoundHalfUp(params.GetLightness() * 255)) {}
    bool operator==(const Shift&) const = default;

    float hue = 0;        // in sixths of a turn, never backwards
    float saturation = 0; // of 1
    float lightness = 0;  // of 255
};

// Red, for a hue in sixths of a turn. It lies at most `reach` from the lightness.
inline int GetChannel(float hue, float lightness, float reach) {
    const float sextant = hue - 6 * int(hue * (1 / 6.f));
    return int(lightness + 0.5f + reach * Limit(2 * std::abs(sextant - 3) - 3, -1.f, 1.f));
}

// The model of Kernel::RGBToHSL and HSLToRGB, without a branch. Nothing is rounded between the two, which would put
// steps into skies.
PIXEL_LOOP void ShiftColours(DWORD* pixels, int count, const Shift shift) {
#pragma omp simd
    for (int i = 0; i < count; ++i) {
        const DWORD pixel = pixels[i];
        const int blue = Blue(pixel), green = Green(pixel), red = Red(pixel);
        const int most = Larger(red, Larger(green, blue)), least = Smaller(red, Smaller(green, blue));
        const int span = most - least, sum = most + least;
        const int way = most == red     ? green - blue + 6 * span
                        : most == green ? blue - red + 2 * span
                                        : red - green + 4 * span;

        const float hue = float(way) / Larger(span, 1) + shift.hue;
        const float saturation = Limit(float(span) / Larger(255 - std::abs(sum - 255), 1) + shift.saturation, 0.f, 1.f);
        const float lightness = Limit(sum / 2.f + shift.lightness, 0.f, 255.f);
        const float reach = saturation * Smaller(lightness, 255 - lightness);
        pixels[i] = MakePixel(GetChannel(hue + 2, lightness, reach), GetChannel(hue + 4, lightness, reach),
                              GetChannel(hue, lightness, reach), Alpha(pixel));
    }
}

class CHSLOp : public CRowOp {
public:
    void Set(const CHSLParams& params) { m_shift = Shift(params); }

private:
    void MapRow(DWORD* pixels, int count) const override { ShiftColours(pixels, count, m_shift); }

    Shift m_shift;
};

} // namespace

CChannelMixerParams::CChannelMixerParams() {
    for (const Channel channel : {Blue, Green, Red}) {
        SetPercentage(channel, channel, 100);
    }
}
CParamsTarget* CChannelMixerParams::CreateTarget() const {
    return new CChannelMixerOp(*this);
}
bool CChannelMixerParams::SetIntoTarget(CParamsTarget* target) const {
    return SetInto<CChannelMixerOp>(target, *this);
}

CParamsTarget* CGreyscaleParams::CreateTarget() const {
    return new CGreyscaleOp;
}
bool CGreyscaleParams::SetIntoTarget(CParamsTarget* target) const {
    return SetInto<CGreyscaleOp>(target, *this);
}
bool CGreyscaleParams::IsIdentity() const {
    return GetWeight(*this) == 0;
}
CEffectParams* CGreyscaleParams::Mix(double weight) const {
    return static_cast<CEffectParams*>(CGreyscaleParams().TweenParams(weight, this));
}

CParamsTarget* CHSLParams::CreateTarget() const {
    return new CHSLOp;
}
bool CHSLParams::SetIntoTarget(CParamsTarget* target) const {
    return SetInto<CHSLOp>(target, *this);
}
bool CHSLParams::IsIdentity() const {
    return Shift(*this) == Shift();
}
CEffectParams* CHSLParams::Mix(double weight) const {
    return static_cast<CEffectParams*>(CHSLParams().TweenParams(weight, this));
}

} // namespace OrvanAV::Effects
