// The presets of colour effects in the gallery. For effects that are mostly adjusted by hand the first preset changes
// nothing.

#include "app/panes/FirstPresets.h"
#include "engine/effects/colour/Adjustments.h"
#include "engine/effects/colour/ChromaKey.h"
#include "engine/effects/colour/ColourTable.h"
#include "engine/effects/colour/LumTable.h"
#include "engine/effects/colour/Mask.h"

using namespace OrvanAV::Effects;

namespace {

using enum CColourTableParams::Channel;

void Light(CBrightnessContrastParams& params, double brightness, double contrast) {
    params.SetBrightness(brightness);
    params.SetContrast(contrast);
}
const FirstPresets<CBrightnessContrastParams> brightnessContrast{
    u"BrightnessContrastEffect",
    {{u"Neutral"},
     {u"Brighter", [](auto& p) { Light(p, 0.15, 0); }},
     {u"Darker", [](auto& p) { Light(p, -0.2, 0); }},
     {u"More Contrast", [](auto& p) { Light(p, -0.08, 0.35); }},
     {u"Less Contrast", [](auto& p) { Light(p, 0.15, -0.35); }}}};

const FirstPresets<CLevelsParams> gammas{
    u"GammaEffect",
    {{u"Lighten", [](auto& p) { p.SetGamma(1.5, All); }}, {u"Deepen", [](auto& p) { p.SetGamma(0.6, All); }}}};

void Balance(CLevelsParams& params, double red, double green, double blue) {
    params.SetGamma(red, Red);
    params.SetGamma(green, Green);
    params.SetGamma(blue, Blue);
}
const FirstPresets<CLevelsParams> balances{u"ColourBalanceEffect",
                                           {{u"Neutral"},
                                            {u"Warm", [](auto& p) { Balance(p, 1.3, 1.05, 0.7); }},
                                            {u"Cool", [](auto& p) { Balance(p, 0.75, 1, 1.35); }},
                                            {u"Less Green", [](auto& p) { Balance(p, 1.1, 0.85, 1.1); }}}};

const FirstPresets<CLevelsParams> levels{
    u"LevelsEffect",
    {{u"Neutral"},
     {u"Clear Haze", [](auto& p) { p.SetInputMin(0.15, All), p.SetInputMax(0.92, All); }},
     {u"Faded", [](auto& p) { p.SetOutputMin(0.25, All), p.SetOutputMax(0.9, All); }},
     {u"Night", [](auto& p) { p.SetOutputMax(0.55, All), Balance(p, 0.4, 0.55, 0.9); }}}};

// Through what a quarter and three quarters become.
Kernel::CSpline Bend(double shadows, double lights) {
    return Kernel::CSpline({{0, 0}, {0.25, shadows}, {0.75, lights}, {1, 1}});
}
const FirstPresets<CCurvesParams> curves{
    u"CurvesEffect",
    {{u"Neutral"},
     {u"S-Curve", [](auto& p) { p.SetSpline(All, Bend(0.16, 0.84)); }},
     {u"Lift Shadows", [](auto& p) { p.SetSpline(All, Bend(0.4, 0.8)); }},
     {u"Teal & Orange", [](auto& p) { p.SetSpline(Red, Bend(0.13, 0.88)), p.SetSpline(Blue, Bend(0.33, 0.64)); }}}};

const FirstPresets<CSolarizeParams> solarize{u"SolarizeEffect",
                                             {{}, {u"Highlights", [](auto& p) { p.SetThreshold(0.8); }}}};

void Tint(CColourizeParams& params, double hue, double saturation) {
    params.SetHue(hue);
    params.SetSaturation(saturation);
}
const FirstPresets<CColourizeParams> colourize{u"ColourizeEffect",
                                               {{u"Sepia", [](auto& p) { Tint(p, 32, 0.35); }},
                                                {u"Steel Blue", [](auto& p) { Tint(p, 210, 0.35); }},
                                                {u"Night Vision", [](auto& p) { Tint(p, 115, 0.7); }}}};

void Map(CGradientMapParams& params, COLORREF dark, COLORREF light) {
    const Kernel::CGradientSolid gradient(dark | 0xFF000000, light | 0xFF000000);
    params.SetGradient(&gradient);
}
const FirstPresets<CGradientMapParams> gradientMaps{
    u"GradientMapEffect",
    {{u"Sunset", [](auto& p) { Map(p, RGB(60, 0, 90), RGB(255, 200, 60)); }},
     {u"Deep Sea", [](auto& p) { Map(p, RGB(0, 10, 60), RGB(110, 255, 220)); }},
     {u"Pop", [](auto& p) { Map(p, RGB(20, 20, 160), RGB(255, 90, 130)); }}}};

const FirstPresets<CThresholdParams> thresholds{u"ThresholdEffect",
                                                {{}, {u"Highlights", [](auto& p) { p.SetThreshold(0.75); }}}};

// The rows and the columns are red, green, blue.
void Mix(CChannelMixerParams& params, const int (&percentages)[3][3]) {
    for (int output = 0; output < 3; ++output) {
        for (int input = 0; input < 3; ++input) {
            params.SetPercentage(Red - output, Red - input, percentages[output][input]);
        }
    }
}
const FirstPresets<CChannelMixerParams> mixers{u"ChannelMixerEffect",
                                               {{u"Neutral"},
                                                {u"Red Filter",
                                                 [](auto& p) {
                                                     Mix(p, {{90, 20, -10}, {90, 20, -10}, {90, 20, -10}});
                                                 }},
                                                {u"Two-Colour",
                                                 [](auto& p) {
                                                     Mix(p, {{100, 0, 0}, {0, 50, 50}, {0, 50, 50}});
                                                 }},
                                                {u"Red for Blue", [](auto& p) {
                                                     Mix(p, {{0, 0, 100}, {0, 100, 0}, {100, 0, 0}});
                                                 }}}};

const FirstPresets<CGreyscaleParams> greys{
    u"GreyscaleEffect",
    {{u"Black & White", [](auto& p) { p.SetBlend(1); }}, {u"Muted", [](auto& p) { p.SetBlend(0.55); }}}};

const FirstPresets<CHSLParams> hsl{u"HSLEffect",
                                   {{u"Neutral"},
                                    {u"Vivid", [](auto& p) { p.SetSaturation(0.15); }},
                                    {u"Pastel", [](auto& p) { p.SetSaturation(-0.1), p.SetLightness(0.15); }},
                                    {u"Opposite Hues", [](auto& p) { p.SetHue(1); }}}};

void Screen(CChromaKeyParams& params, COLORREF colour) {
    params.SetSeed(colour);
    params.SetLow(0.3);
    params.SetHigh(0.4);
}
const FirstPresets<CChromaKeyParams> keys{u"ChromaKeyEffect",
                                          {{u"Green Screen", [](auto& p) { Screen(p, RGB(20, 180, 55)); }},
                                           {u"Blue Screen", [](auto& p) { Screen(p, RGB(20, 70, 190)); }}}};

const FirstPresets<CMaskParams> masks{u"MaskEffect",
                                      {{}, {u"Hard", [](auto& p) { p.SetLowIn(0.55), p.SetHighIn(0.65); }}}};

} // namespace
