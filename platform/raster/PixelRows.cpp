#include "platform/raster/PixelRows.h"

#include "platform/kernel/Processor.h"
#include "platform/raster/PixelLoops.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <libyuv/convert_argb.h>
#include <libyuv/convert_from_argb.h>
#include <vector>

void ConvertRow(BYTE* to, int toBytes, const BYTE* from, int fromBytes, int count) {
    if (toBytes == fromBytes) {
        std::memmove(to, from, static_cast<std::size_t>(count * toBytes));
    } else if (toBytes == 4) {
        libyuv::RGB24ToARGB(from, 0, to, 0, count, 1);
    } else {
        libyuv::ARGBToRGB24(from, 0, to, 0, count, 1);
    }
}

PIXEL_LOOP void MakeOpaque(DWORD* pixels, int count) {
#pragma omp simd
    for (int i = 0; i < count; ++i) {
        pixels[i] |= 0xFF000000;
    }
}

static PIXEL_LOOP void WeakenByAlpha(DWORD* pixels, int count) {
#pragma omp simd
    for (int i = 0; i < count; ++i) {
        const DWORD pixel = pixels[i], alpha = pixel >> 24;
        pixels[i] = Div255((pixel & 255) * alpha) | Div255((pixel >> 8 & 255) * alpha) << 8 |
                    Div255((pixel >> 16 & 255) * alpha) << 16 | 0xFF000000;
    }
}

void ShowBeforeBlack(DWORD* pixels, int count) {
    if (!PixelLoops::AreOpaque(pixels, count)) { // most are
        WeakenByAlpha(pixels, count);
    }
}

namespace {

// In loops over several pixels at once, so without a branch and with whole numbers that have a sign.
constexpr int Div255(int v) {
    return (v + (v >> 8) + 128) >> 8;
}
constexpr int GetColour(DWORD pixel, int shift) {
    return static_cast<int>(pixel >> shift & 255);
}
constexpr int GetAlpha(DWORD pixel) {
    return static_cast<int>(pixel >> 24);
}

// To the whole number below. Exact for what is no larger than a byte.
inline int Divide(int a, int b) {
    return static_cast<int>(std::min(static_cast<float>(a) / static_cast<float>(std::max(b, 1)), 255.0f));
}

inline DWORD GetColourOver(DWORD to, DWORD from, int shift, int alpha) {
    const int above = GetAlpha(from), rest = 255 - above;
    const int below = GetColour(to, shift) * rest, layer = GetColour(from, shift) * above;
    const int weighted = below * GetAlpha(to); // 255 * 255 times too large
    const int sum = ((weighted + (weighted >> 7) + 32768) >> 16) + Div255(layer);
    const int mixed = Divide(sum * 255 + alpha / 2, alpha);
    return static_cast<DWORD>(GetAlpha(to) == 255 ? Div255(below + layer) : mixed) << shift;
}

inline DWORD GetOver(DWORD to, DWORD from) {
    const int alpha = GetAlpha(to) + Div255((255 - GetAlpha(to)) * GetAlpha(from));
    const DWORD mixed = GetColourOver(to, from, 0, alpha) | GetColourOver(to, from, 8, alpha) |
                        GetColourOver(to, from, 16, alpha) | static_cast<DWORD>(alpha) << 24;
    const DWORD seen = GetAlpha(from) == 255 || GetAlpha(to) == 0 ? from : mixed;
    return GetAlpha(from) == 0 ? to : seen;
}

PIXEL_LOOP void OverAny(DWORD* to, const DWORD* from, int count) {
#pragma omp simd
    for (int i = 0; i < count; ++i) {
        to[i] = GetOver(to[i], from[i]);
    }
}

void CopyRow(DWORD* to, const DWORD* from, int count, int) {
    std::copy_n(from, count, to);
}

constexpr int Run = 128; // pixels that are looked at together: most are opaque

void NormalRow(DWORD* to, const DWORD* from, int count, int) {
    for (int i = 0; i < count; i += Run) {
        const int run = std::min(Run, count - i);
        if (PixelLoops::AreOpaque(to + i, run)) {
            PixelLoops::OverOpaque(to + i, from + i, run);
            continue;
        }
        if (PixelLoops::AreOpaque(from + i, run)) {
            std::copy_n(from + i, run, to + i);
            continue;
        }
        OverAny(to + i, from + i, run);
    }
}

struct Pixel {
    int c[3]; // blue, green, red
    int a;

    Pixel(DWORD v) : c{GetColour(v, 0), GetColour(v, 8), GetColour(v, 16)}, a(GetAlpha(v)) {}
    operator DWORD() const { return DWORD(c[0]) | DWORD(c[1]) << 8 | DWORD(c[2]) << 16 | DWORD(a) << 24; }
};

DWORD GetMixed(Pixel to, const Pixel& from, int opacity) {
    const int below = to.a * (255 - opacity), above = from.a * opacity, sum = below + above;
    if (sum == 255 * 255) { // as PixelLoops::Mix
        for (int i = 0; i < 3; ++i) {
            to.c[i] = Div255(to.c[i] * (255 - opacity) + from.c[i] * opacity);
        }
        to.a = 255; // what was below may have been empty
        return to;
    }
    for (int i = 0; i < 3; ++i) {
        to.c[i] = sum ? (to.c[i] * below + from.c[i] * above + sum / 2) / sum : 0;
    }
    to.a = Div255(sum);
    return to;
}

void CrossFadeRow(DWORD* to, const DWORD* from, int count, int opacity) {
    for (int i = 0; i < count; i += Run) {
        const int run = std::min(Run, count - i);
        if (PixelLoops::AreOpaque(to + i, run) && PixelLoops::AreOpaque(from + i, run)) {
            PixelLoops::Mix(to + i, from + i, run, opacity);
            continue;
        }
        for (int j = i; j < i + run; ++j) {
            to[j] = GetMixed(to[j], from[j], opacity);
        }
    }
}

void FadeTo(DWORD& pixel, int alpha) {
    pixel = (pixel & 0x00FFFFFF) | static_cast<DWORD>(Div255(static_cast<int>(pixel >> 24) * alpha)) << 24;
}

void MaskRow(DWORD* to, const DWORD* from, int count, int opacity) {
    for (int i = 0; i < count; ++i) {
        FadeTo(to[i], 255 - opacity + Div255(opacity * static_cast<int>(from[i] >> 24)));
    }
}

void LuminanceMaskRow(DWORD* to, const DWORD* from, int count, int opacity) {
    for (int i = 0; i < count; ++i) {
        const Pixel layer(from[i]);
        const int light = (29 * layer.c[0] + 150 * layer.c[1] + 77 * layer.c[2]) >> 8;
        FadeTo(to[i], 255 - opacity + Div255(opacity * Div255(light * layer.a)));
    }
}

void UnmaskRow(DWORD* to, const DWORD* from, int count, int) {
    for (int i = 0; i < count; ++i) {
        FadeTo(to[i], 255 - static_cast<int>(from[i] >> 24));
    }
}

// --- Ways that mix colours: the formula applies as far as there is something below ----------------------------------
// `Mix` answers what shows of the layer.
template<void Mix(DWORD* mixed, const DWORD* below, const DWORD* layer, int count)>
void FormulaRow(DWORD* to, const DWORD* from, int count, int) {
    DWORD mixed[Run];
    for (int i = 0; i < count; i += Run) {
        const int run = std::min(Run, count - i);
        Mix(mixed, to + i, from + i, run);
        NormalRow(to + i, mixed, run, 0);
    }
}

inline DWORD GetShown(int layer, int mixed, int alphaBelow, int shift) {
    return static_cast<DWORD>(Div255(layer * (255 - alphaBelow) + mixed * alphaBelow)) << shift;
}

template<int Formula(int below, int layer)>
inline DWORD GetShown(DWORD below, DWORD layer, int shift) {
    const int a = GetColour(below, shift), b = GetColour(layer, shift);
    return GetShown(b, Formula(a, b), GetAlpha(below), shift);
}

template<int Formula(int below, int layer)> // for each colour alone
PIXEL_LOOP void EachColour(DWORD* mixed, const DWORD* below, const DWORD* layer, int count) {
#pragma omp simd
    for (int i = 0; i < count; ++i) {
        mixed[i] = GetShown<Formula>(below[i], layer[i], 0) | GetShown<Formula>(below[i], layer[i], 8) |
                   GetShown<Formula>(below[i], layer[i], 16) | (layer[i] & 0xFF000000);
    }
}

inline int Multiply(int a, int b) {
    return Div255(a * b);
}
inline int Screen(int a, int b) {
    return 255 - Div255((255 - a) * (255 - b));
}
inline int Dodge(int a, int b) {
    return Divide(a * 255, 255 - b);
}
inline int Burn(int a, int b) {
    return 255 - Divide((255 - a) * 255, b);
}
inline int Lighten(int a, int b) {
    return std::max(a, b);
}
inline int Darken(int a, int b) {
    return std::min(a, b);
}
inline int Difference(int a, int b) {
    return std::abs(a - b);
}
inline int Exclusion(int a, int b) {
    return a + b - 2 * Div255(a * b);
}
inline int Hardlight(int a, int b) {
    return b < 128 ? Div255(2 * a * b) : 255 - Div255(2 * (255 - a) * (255 - b));
}
inline int Overlay(int a, int b) {
    return Hardlight(b, a);
}

int Softlight(int a, int b) {
    const double below = a / 255.0, layer = b / 255.0;
    const double curve = below <= 0.25 ? ((16 * below - 12) * below + 4) * below : std::sqrt(below);
    const double mixed =
        layer <= 0.5 ? below - (1 - 2 * layer) * below * (1 - below) : below + (2 * layer - 1) * (curve - below);
    return static_cast<int>(mixed * 255 + 0.5);
}

void MixSoftlight(DWORD* mixed, const DWORD* below, const DWORD* layer, int count) {
    static const std::vector<BYTE> all = [] { // pairs of colours
        std::vector<BYTE> results;
        for (int pair = 0; pair < 256 * 256; ++pair) {
            results.push_back(static_cast<BYTE>(Softlight(pair >> 8, pair & 255)));
        }
        return results;
    }();
    for (int i = 0; i < count; ++i) {
        mixed[i] = layer[i] & 0xFF000000;
        for (const int shift : {0, 8, 16}) {
            const int a = GetColour(below[i], shift), b = GetColour(layer[i], shift);
            mixed[i] |= GetShown(b, all[static_cast<std::size_t>(a << 8 | b)], GetAlpha(below[i]), shift);
        }
    }
}

struct Rgb {
    int blue, green, red;
};

template<Rgb Formula(Rgb below, Rgb layer)>
inline DWORD GetShown(DWORD below, DWORD layer) {
    const Rgb a{GetColour(below, 0), GetColour(below, 8), GetColour(below, 16)};
    const Rgb b{GetColour(layer, 0), GetColour(layer, 8), GetColour(layer, 16)};
    const Rgb mixed = Formula(a, b);
    return GetShown(b.blue, std::clamp(mixed.blue, 0, 255), GetAlpha(below), 0) |
           GetShown(b.green, std::clamp(mixed.green, 0, 255), GetAlpha(below), 8) |
           GetShown(b.red, std::clamp(mixed.red, 0, 255), GetAlpha(below), 16) | (layer & 0xFF000000);
}

template<Rgb Formula(Rgb below, Rgb layer)> // for all of them together
[[gnu::flatten]] PIXEL_LOOP void AllColours(DWORD* mixed, const DWORD* below, const DWORD* layer, int count) {
#pragma omp simd
    for (int i = 0; i < count; ++i) {
        mixed[i] = GetShown<Formula>(below[i], layer[i]);
    }
}

// Hue, saturation and brightness as the eye weighs them.
inline int GetLight(Rgb c) {
    return (11 * c.blue + 59 * c.green + 30 * c.red + 50) / 100;
}
inline int GetLeast(Rgb c) {
    return std::min(std::min(c.blue, c.green), c.red);
}
inline int GetMost(Rgb c) {
    return std::max(std::max(c.blue, c.green), c.red);
}

inline Rgb WithLight(Rgb c, int light) {
    const int change = light - GetLight(c);
    c = {c.blue + change, c.green + change, c.red + change};
    // Colours that do not exist lose saturation, not light.
    const int least = GetLeast(c), most = GetMost(c);
    const auto shrink = [light](int value, int room, int needed) {
        return light + static_cast<int>(static_cast<float>((value - light) * room) / static_cast<float>(needed));
    };
    const auto fit = [=](int value) {
        value = least < 0 ? shrink(value, light, light - least) : value;
        return most > 255 ? shrink(value, 255 - light, most - light) : value;
    };
    return {fit(c.blue), fit(c.green), fit(c.red)};
}

inline Rgb WithSaturationOf(Rgb c, Rgb other) {
    const int least = GetLeast(c), range = GetMost(c) - least, saturation = GetMost(other) - GetLeast(other);
    return {Divide((c.blue - least) * saturation, range), Divide((c.green - least) * saturation, range),
            Divide((c.red - least) * saturation, range)};
}

inline Rgb Hue(Rgb below, Rgb layer) {
    return WithLight(WithSaturationOf(layer, below), GetLight(below));
}
inline Rgb Saturation(Rgb below, Rgb layer) {
    return WithLight(WithSaturationOf(below, layer), GetLight(below));
}
inline Rgb Colour(Rgb below, Rgb layer) {
    return WithLight(layer, GetLight(below));
}
inline Rgb Luminance(Rgb below, Rgb layer) {
    return WithLight(below, GetLight(layer));
}

} // namespace

BlendWay GetBlendWay(BlendMode::Type mode) {
    switch (mode) {
    case BlendMode::Multiply:
        return {FormulaRow<EachColour<Multiply>>, true};
    case BlendMode::Dodge:
        return {FormulaRow<EachColour<Dodge>>, true};
    case BlendMode::Burn:
        return {FormulaRow<EachColour<Burn>>, true};
    case BlendMode::Screen:
        return {FormulaRow<EachColour<Screen>>, true};
    case BlendMode::Lighten:
        return {FormulaRow<EachColour<Lighten>>, true};
    case BlendMode::Darken:
        return {FormulaRow<EachColour<Darken>>, true};
    case BlendMode::Hue:
        return {FormulaRow<AllColours<Hue>>, true};
    case BlendMode::Saturation:
        return {FormulaRow<AllColours<Saturation>>, true};
    case BlendMode::Difference:
        return {FormulaRow<EachColour<Difference>>, true};
    case BlendMode::Exclusion:
        return {FormulaRow<EachColour<Exclusion>>, true};
    case BlendMode::Softlight:
        return {FormulaRow<MixSoftlight>, true};
    case BlendMode::Hardlight:
        return {FormulaRow<EachColour<Hardlight>>, true};
    case BlendMode::Overlay:
        return {FormulaRow<EachColour<Overlay>>, true};
    case BlendMode::Colour:
        return {FormulaRow<AllColours<Colour>>, true};
    case BlendMode::Luminance:
        return {FormulaRow<AllColours<Luminance>>, true};
    case BlendMode::Clear:
        return {UnmaskRow, true};
    case BlendMode::Mask:
        return {MaskRow, false};
    case BlendMode::LuminanceMask:
        return {LuminanceMaskRow, false};
    case BlendMode::Crossfade:
        return {CrossFadeRow, false};
    case BlendMode::Copy:
        return {CopyRow, false, true};
    default:
        return {NormalRow, true};
    }
}
