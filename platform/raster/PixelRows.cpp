#include "platform/raster/PixelRows.h"

#include "platform/kernel/Processor.h"
#include "platform/raster/PixelLoops.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <libyuv/convert_argb.h>
#include <libyuv/convert_from_argb.h>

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

PIXEL_LOOP void ShowBeforeBlack(DWORD* pixels, int count) {
#pragma omp simd
    for (int i = 0; i < count; ++i) {
        const DWORD pixel = pixels[i], alpha = pixel >> 24;
        pixels[i] = Div255((pixel & 255) * alpha) | Div255((pixel >> 8 & 255) * alpha) << 8 |
                    Div255((pixel >> 16 & 255) * alpha) << 16 | 0xFF000000;
    }
}

namespace {

struct Pixel {
    int c[3]; // blue, green, red
    int a;

    Pixel(DWORD v) : c{int(v & 0xFF), int(v >> 8 & 0xFF), int(v >> 16 & 0xFF)}, a(int(v >> 24)) {}
    operator DWORD() const { return DWORD(c[0]) | DWORD(c[1]) << 8 | DWORD(c[2]) << 16 | DWORD(a) << 24; }
};

int Div255(int v) {
    return static_cast<int>(::Div255(static_cast<DWORD>(v)));
}

DWORD GetOver(Pixel to, const Pixel& from) {
    if (from.a == 0) {
        return to;
    }
    if (from.a == 255 || to.a == 0) {
        return from;
    }
    const int rest = 255 - from.a;
    if (to.a == 255) {
        for (int i = 0; i < 3; ++i) {
            to.c[i] = Div255(to.c[i] * rest + from.c[i] * from.a);
        }
        return to;
    }
    const int alpha = to.a + Div255((255 - to.a) * from.a);
    for (int i = 0; i < 3; ++i) {
        const int below = to.c[i] * to.a * rest; // 255 * 255 times too large
        const int sum = ((below + (below >> 7) + 32768) >> 16) + Div255(from.c[i] * from.a);
        to.c[i] = std::min((sum * 255 + alpha / 2) / alpha, 255);
    }
    to.a = alpha;
    return to;
}

// Most of a title is empty, and so is most of what it is drawn on. False when the two must be mixed.
bool CoverIfEmpty(DWORD& to, DWORD from) {
    if (from >> 24 && !(to >> 24)) {
        to = from;
        return true;
    }
    return !(from >> 24);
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
        for (int j = i; j < i + run; ++j) {
            if (!CoverIfEmpty(to[j], from[j])) {
                to[j] = GetOver(to[j], from[j]);
            }
        }
    }
}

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

// --- Ways that mix colours: the formula applies where both have something to show -----------------------------------
template<auto Formula>
void FormulaRow(DWORD* to, const DWORD* from, int count, int) {
    for (int i = 0; i < count; ++i) {
        if (CoverIfEmpty(to[i], from[i])) {
            continue;
        }
        Pixel layer(from[i]), mixed = layer;
        const Pixel below(to[i]);
        Formula(below.c, layer.c, mixed.c);
        for (int j = 0; j < 3; ++j) {
            layer.c[j] = Div255(layer.c[j] * (255 - below.a) + std::clamp(mixed.c[j], 0, 255) * below.a);
        }
        to[i] = GetOver(below, layer);
    }
}

template<auto Channel> // a formula for each colour alone
void EachColour(const int* below, const int* layer, int* result) {
    for (int i = 0; i < 3; ++i) {
        result[i] = Channel(below[i], layer[i]);
    }
}

int Multiply(int a, int b) {
    return Div255(a * b);
}
int Screen(int a, int b) {
    return 255 - Div255((255 - a) * (255 - b));
}
int Dodge(int a, int b) {
    return a == 0 ? 0 : b == 255 ? 255 : std::min(a * 255 / (255 - b), 255);
}
int Burn(int a, int b) {
    return a == 255 ? 255 : b == 0 ? 0 : 255 - std::min((255 - a) * 255 / b, 255);
}
int Lighten(int a, int b) {
    return std::max(a, b);
}
int Darken(int a, int b) {
    return std::min(a, b);
}
int Difference(int a, int b) {
    return std::abs(a - b);
}
int Exclusion(int a, int b) {
    return a + b - 2 * Div255(a * b);
}
int Hardlight(int a, int b) {
    return b < 128 ? Div255(2 * a * b) : 255 - Div255(2 * (255 - a) * (255 - b));
}
int Overlay(int a, int b) {
    return Hardlight(b, a);
}
int Softlight(int a, int b) {
    const double below = a / 255.0, layer = b / 255.0;
    const double curve = below <= 0.25 ? ((16 * below - 12) * below + 4) * below : std::sqrt(below);
    const double mixed =
        layer <= 0.5 ? below - (1 - 2 * layer) * below * (1 - below) : below + (2 * layer - 1) * (curve - below);
    return static_cast<int>(mixed * 255 + 0.5);
}

// Hue, saturation and brightness as the eye weighs them.
int GetLight(const int* c) {
    return (11 * c[0] + 59 * c[1] + 30 * c[2] + 50) / 100;
}
int GetSaturation(const int* c) {
    return std::max({c[0], c[1], c[2]}) - std::min({c[0], c[1], c[2]});
}

void SetLight(int* c, int light) {
    const int change = light - GetLight(c);
    for (int i = 0; i < 3; ++i) {
        c[i] += change;
    }
    const int least = std::min({c[0], c[1], c[2]}), most = std::max({c[0], c[1], c[2]});
    for (int i = 0; i < 3; ++i) { // colours that do not exist lose saturation, not light
        if (least < 0) {
            c[i] = light + (c[i] - light) * light / (light - least);
        }
        if (most > 255) {
            c[i] = light + (c[i] - light) * (255 - light) / (most - light);
        }
    }
}

void SetSaturation(int* c, int saturation) {
    const int least = std::min({c[0], c[1], c[2]}), range = GetSaturation(c);
    for (int i = 0; i < 3; ++i) {
        c[i] = range ? (c[i] - least) * saturation / range : 0;
    }
}

void Hue(const int* below, const int* layer, int* result) {
    std::copy_n(layer, 3, result);
    SetSaturation(result, GetSaturation(below));
    SetLight(result, GetLight(below));
}
void Saturation(const int* below, const int* layer, int* result) {
    std::copy_n(below, 3, result);
    SetSaturation(result, GetSaturation(layer));
    SetLight(result, GetLight(below));
}
void Colour(const int* below, const int* layer, int* result) {
    std::copy_n(layer, 3, result);
    SetLight(result, GetLight(below));
}
void Luminance(const int* below, const int* layer, int* result) {
    std::copy_n(below, 3, result);
    SetLight(result, GetLight(layer));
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
        return {FormulaRow<Hue>, true};
    case BlendMode::Saturation:
        return {FormulaRow<Saturation>, true};
    case BlendMode::Difference:
        return {FormulaRow<EachColour<Difference>>, true};
    case BlendMode::Exclusion:
        return {FormulaRow<EachColour<Exclusion>>, true};
    case BlendMode::Softlight:
        return {FormulaRow<EachColour<Softlight>>, true};
    case BlendMode::Hardlight:
        return {FormulaRow<EachColour<Hardlight>>, true};
    case BlendMode::Overlay:
        return {FormulaRow<EachColour<Overlay>>, true};
    case BlendMode::Colour:
        return {FormulaRow<Colour>, true};
    case BlendMode::Luminance:
        return {FormulaRow<Luminance>, true};
    case BlendMode::Clear:
        return {UnmaskRow, true};
    case BlendMode::Mask:
        return {MaskRow, false};
    case BlendMode::LuminanceMask:
        return {LuminanceMaskRow, false};
    case BlendMode::Crossfade:
        return {CrossFadeRow, false};
    case BlendMode::Copy:
        return {CopyRow, false};
    default:
        return {NormalRow, true};
    }
}
