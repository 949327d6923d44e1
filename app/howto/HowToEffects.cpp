#include "app/howto/HowToEffects.h"

#include "app/document/Effects.h"
#include "app/panes/EffectNames.h"
#include "engine/effects/colour/Adjustments.h"
#include "engine/effects/colour/ColourTable.h"
#include "engine/effects/colour/LumTable.h"
#include "engine/effects/filters/FilterParams.h"
#include "engine/effects/filters/OldFilm.h"
#include "platform/base/Resources.h"
#include "ui/program/Program.h"

#include <algorithm>

using namespace OrvanAV::Effects;

namespace {

template<class Params>
struct Look {
    const char16_t* name;
    void (*set)(Params&);
};

// The first look is that of an unknown name. It has none itself where a page must always choose one.
template<class Params>
using Looks = std::initializer_list<Look<Params>>;

const Looks<CGreyscaleParams> greyscale = {
    {nullptr, [](auto&) {}},
    {u"100", [](auto& p) { p.SetBlend(1); }},
    {u"75", [](auto& p) { p.SetBlend(0.75); }},
    {u"50", [](auto& p) { p.SetBlend(0.5); }},
};

const Looks<CThresholdParams> threshold = {
    {nullptr, [](auto&) {}},
    {u"35", [](auto& p) { p.SetThreshold(0.35F); }},
    {u"45", [](auto& p) { p.SetThreshold(0.45F); }},
    {u"55", [](auto& p) { p.SetThreshold(0.55F); }},
};

void Wear(COldFilmParams& params, double noise, double splotches, double scratches) {
    params.SetNoise(noise);
    params.SetSplotches(splotches);
    params.SetScratches(scratches);
    params.SetColourize(1);
    params.SetHue(42);
    params.SetSaturation(0.41);
    params.SetLuminanceOffset(0.33 - 0.5);
}
const Looks<COldFilmParams> oldFilm = {
    {nullptr, [](auto& p) { Wear(p, 0, 0, 0); }},
    {u"Sepia", [](auto& p) { Wear(p, 0, 0, 0); }},
    {u"Noise", [](auto& p) { Wear(p, 0.4, 0, 0); }},
    {u"Scratched", [](auto& p) { Wear(p, 0.4, 0.1, 0.3); }},
};

// As people type it in the effect's dialog.
void Glow(CDiffuseGlowParams& params, double blur, double intensity, double opacity, double threshold,
          COLORREF colour = RGB(255, 255, 255)) {
    params.SetBlur(blur);
    params.SetIntensity(intensity / 5);
    params.SetOpacity(opacity / 100);
    params.SetThreshold(static_cast<BYTE>(threshold / 100 * 255 + 0.5));
    params.SetColour(colour);
}
const Looks<CDiffuseGlowParams> diffuseGlow = {
    {u"", [](auto& p) { Glow(p, 10, 10, 100, 33.3); }},
    {u"Rosy", [](auto& p) { Glow(p, 8, 8, 75, 7.5, RGB(251, 208, 208)); }},
    {u"Snowy", [](auto& p) { Glow(p, 2.5, 60, 87, 50); }},
    {u"Misty", [](auto& p) { Glow(p, 60, 12, 90, 30); }},
};

void Tint(CColourizeParams& params, double hue, double saturation, double luminance) {
    params.SetHue(hue);
    params.SetSaturation(saturation);
    params.SetLuminanceOffset(luminance - 0.5);
}
const Looks<CColourizeParams> colourize = {
    {u"", [](auto& p) { Tint(p, 0, 0, 0); }},
    {u"Victorian", [](auto& p) { Tint(p, 66, 0.35, 0.45); }},
    {u"Blue", [](auto& p) { Tint(p, 207, 0.08, 0.43); }},
    {u"Red", [](auto& p) { Tint(p, 0, 0.08, 0.43); }},
    {u"Sepia", [](auto& p) { Tint(p, 42, 0.43, 0.4); }},
    {u"Rose", [](auto& p) { Tint(p, 0, 0.35, 0.49); }},
};

void Light(CBrightnessContrastParams& params, double brightness, double contrast) {
    params.SetBrightness(brightness);
    params.SetContrast(contrast);
}
const Looks<CBrightnessContrastParams> brightnessContrast = {
    {u"", [](auto&) {}},
    {u"Boost", [](auto& p) { Light(p, 0, 0.4); }},
    {u"Brighten", [](auto& p) { Light(p, 0.2, 0); }},
    {u"Darken", [](auto& p) { Light(p, -0.2, 0); }},
    {u"BrightenBoost", [](auto& p) { Light(p, 0.1, 0.4); }},
};

const Looks<CLevelsParams> gammas = {
    {nullptr, [](auto&) {}},
    {u"Darken", [](auto& p) { p.SetGamma(0.5, CLevelsParams::All); }},
    {u"Lighten", [](auto& p) { p.SetGamma(2, CLevelsParams::All); }},
};

void Adjust(CHSLParams& params, double hue, double saturation, double lightness) {
    params.SetHue(hue);
    params.SetSaturation(saturation);
    params.SetLightness(lightness);
}
const Looks<CHSLParams> hsl = {
    {nullptr, [](auto&) {}},
    {u"More Hue", [](auto& p) { Adjust(p, 0.333, 0, 0); }},
    {u"Less Hue", [](auto& p) { Adjust(p, -0.333, 0, 0); }},
    {u"Lightness", [](auto& p) { Adjust(p, 0, 0, 0.15); }},
    {u"Vibrant", [](auto& p) { Adjust(p, 0, 0.35, -0.01); }},
};

void Sharpen(CUnsharpMaskParams& params, double blur, double amount, double threshold) {
    params.SetBlur(blur);
    params.SetAmount(amount);
    params.SetThreshold(threshold);
}
const Looks<CUnsharpMaskParams> unsharpMask = {
    {u"", [](auto& p) { Sharpen(p, 2.5, 1.5, 0); }},
    {u"Edges", [](auto& p) { Sharpen(p, 5, 1.1, 0); }},
    {u"Smooth", [](auto& p) { Sharpen(p, 50, 0.7, 0.3); }},
    {u"More", [](auto& p) { Sharpen(p, 4, 2.78, 0); }},
};

template<class Params, const Looks<Params>& looks>
Kernel::CPtr<OrvanAV::CParams> MakeParams(const CString& look, bool& hasLook) {
    const auto found = std::ranges::find_if(looks, [&](const auto& one) { return one.name && look == one.name; });
    hasLook = found != looks.end();
    const Kernel::CPtr<Params> params = new Params;
    (hasLook ? found : looks.begin())->set(*params);
    return params;
}

const struct {
    const char16_t* name;
    const char16_t* kind;
    UINT label;
    Kernel::CPtr<OrvanAV::CParams> (*make)(const CString& look, bool& hasLook);
} effects[] = {
    {u"Greyscale", u"GreyscaleEffect", IDS_GREYSCALE, MakeParams<CGreyscaleParams, greyscale>},
    {u"Threshold", u"ThresholdEffect", IDS_THRESHOLD, MakeParams<CThresholdParams, threshold>},
    {u"OldFilm", u"OldFilmEffect", IDS_OLD_FILM, MakeParams<COldFilmParams, oldFilm>},
    {u"DiffuseGlow", u"DiffuseGlowEffect", IDS_DIFFUSE_GLOW, MakeParams<CDiffuseGlowParams, diffuseGlow>},
    {u"Colourize", u"ColourizeEffect", IDS_COLOURIZE, MakeParams<CColourizeParams, colourize>},
    {u"BrightnessContrast", u"BrightnessContrastEffect", IDS_BRIGHTNESS_CONTRAST,
     MakeParams<CBrightnessContrastParams, brightnessContrast>},
    {u"Gamma", u"GammaEffect", IDS_GAMMA, MakeParams<CLevelsParams, gammas>},
    {u"HSL", u"HSLEffect", IDS_ADJUST_HSL, MakeParams<CHSLParams, hsl>},
    {u"UnsharpMask", u"UnsharpMaskEffect", IDS_UNSHARP_MASK, MakeParams<CUnsharpMaskParams, unsharpMask>},
};

} // namespace

std::unique_ptr<Timeline::CVideoEffect2> MakeHowToEffect(const CString& name, const CString& look, bool& hasLook) {
    const auto effect = std::ranges::find_if(effects, [&](const auto& one) { return name == one.name; });
    if (effect == std::end(effects)) {
        return nullptr;
    }
    const Kernel::CPtr<OrvanAV::CParams> params = effect->make(look, hasLook);
    const Timeline::CKeyframeEnvelope envelope(nullptr, params, effect->kind);
    return std::make_unique<Timeline::CVideoEffect2>(nullptr, &envelope, Resources::FindText(effect->label));
}
