// The looks that the gallery offers of the filters.

#include "app/panes/FirstPresets.h"
#include "engine/effects/filters/FilterParams.h"
#include "engine/effects/filters/LayerEffectsParams.h"
#include "engine/effects/filters/OldFilm.h"

using namespace OrvanAV::Effects;

namespace {

const FirstPresets<CGaussianBlurParams> blurs{u"GaussianBlurEffect",
                                              {{u"Soft", [](auto& p) { p.SetBlur(2); }},
                                               {u"Out of Focus", [](auto& p) { p.SetBlur(8); }},
                                               {u"Background", [](auto& p) { p.SetBlur(30); }}}};

void Sharpen(CUnsharpMaskParams& params, double radius, double amount) {
    params.SetBlur(radius);
    params.SetAmount(amount);
}
const FirstPresets<CUnsharpMaskParams> sharpenings{u"UnsharpMaskEffect",
                                                   {{u"Sharper", [](auto& p) { Sharpen(p, 1.5, 0.8); }},
                                                    {u"Crisp", [](auto& p) { Sharpen(p, 3, 1.5); }},
                                                    {u"Clarity", [](auto& p) { Sharpen(p, 30, 0.5); }}}};

void Glow(CDiffuseGlowParams& params, COLORREF colour, double blur, BYTE threshold, double opacity) {
    params.SetColour(colour);
    params.SetBlur(blur);
    params.SetThreshold(threshold);
    params.SetOpacity(opacity);
}
const FirstPresets<CDiffuseGlowParams> glows{
    u"DiffuseGlowEffect",
    {{},
     {u"Dream", [](auto& p) { Glow(p, RGB(255, 255, 255), 30, 60, 0.5); }},
     {u"Sunlight", [](auto& p) { Glow(p, RGB(255, 215, 130), 20, 100, 0.8); }},
     {u"Moonlight", [](auto& p) { Glow(p, RGB(170, 205, 255), 20, 100, 0.8); }}}};

void Emboss(CEmbossParams& params, double depth, double contrast, double original) {
    params.SetDepth(depth);
    params.SetContrast(contrast);
    params.SetBlendSource(original);
}
const FirstPresets<CEmbossParams> reliefs{
    u"EmbossEffect",
    {{}, {u"Deep", [](auto& p) { Emboss(p, 8, 180, 0); }}, {u"Coloured", [](auto& p) { Emboss(p, 6, 200, 50); }}}};

void Cells(CMosaicParams& params, double width, double height) {
    params.SetXSize(width);
    params.SetYSize(height);
}
const FirstPresets<CMosaicParams> mosaics{
    u"MosaicEffect",
    {{}, {u"Coarse", [](auto& p) { Cells(p, 48, 48); }}, {u"Stripes", [](auto& p) { Cells(p, 16, 200); }}}};

const FirstPresets<CMotionBlurParams> motionBlurs{u"MotionBlurEffect",
                                                  {{}, {u"Trails", [](auto& p) { p.SetFrames(12); }}}};

const FirstPresets<CNoiseParams> noises{
    u"NoiseEffect",
    {{u"Grain", [](auto& p) { p.SetPercentage(8); }}, {u"Bad Reception", [](auto& p) { p.SetPercentage(50); }}}};

void Wear(COldFilmParams& params, double damage, double shaking, double tint) {
    params.SetNoise(damage / 2);
    params.SetSplotches(damage);
    params.SetScratches(damage);
    params.SetFlashing(shaking / 2);
    params.SetJitter(shaking / 2);
    params.SetColourize(tint);
}
const FirstPresets<COldFilmParams> oldFilms{
    u"OldFilmEffect",
    {{u"Home Movie", [](auto& p) { Wear(p, 0.4, 0.2, 0.3); }},
     {u"Sepia", [](auto& p) { Wear(p, 0.7, 0.4, 1); }},
     {u"Silent Film", [](auto& p) { Wear(p, 1, 0.8, 1), p.SetSaturation(0); }}}};

template<class Kind>
void SwitchOn(CLayerEffectsParams& params, Effect::Type type, void (*set)(Kind&)) {
    CLayerEffects effects = params.GetLayerEffects();
    effects.GetEffect(type)->SetOn(true);
    set(static_cast<Kind&>(*effects.GetEffect(type)));
    params.SetLayerEffects(effects);
}
void Shadow(CLayerEffectsParams& params) {
    SwitchOn<CShadowEffect>(params, Effect::OuterShadow, [](auto& e) { e.SetRadius(20), e.SetDistance(25); });
}
void Halo(CLayerEffectsParams& params) {
    SwitchOn<CGlowEffect>(params, Effect::OuterGlow, [](auto& e) { e.SetRadius(30), e.SetIntensity(2); });
}
void Bevelled(CLayerEffectsParams& params) {
    SwitchOn<CLightingEffect>(params, Effect::BevelEmboss, [](auto& e) { e.SetGradRadius(20), e.SetDepth(30); });
}
void Feathered(CLayerEffectsParams& params) {
    SwitchOn<CBlurredAlphaEffect>(params, Effect::Source, [](auto& e) { e.SetRadius(60); });
}
const FirstPresets<CLayerEffectsParams> layerEffects{
    u"LayerEffects", {{u"Shadow", Shadow}, {u"Glow", Halo}, {u"Bevel", Bevelled}, {u"Soft Edges", Feathered}}};

} // namespace
