// The looks of letters that everybody finds at first: some that can be read over any picture, and some for a title.

#include "ui/fills/ObjectStyles.h"

using OrvanGDI::CFillLinear, OrvanGDI::CFillSolid;

namespace {

constexpr COLORREF White = RGB(255, 255, 255), Black = RGB(0, 0, 0);

struct Look {
    COLORREF top, bottom;
    COLORREF outline = Black;
    double outlineWidth = 0; // in points, for letters of 72
    void (*addEffects)(CLayerEffects& effects) = nullptr;
};

template<class T>
T& Switch(CLayerEffects& effects, Effect::Type type, COLORREF colour, int opacity) {
    CLayerEffect& effect = *effects.GetEffect(type);
    effect.SetOn(true);
    effect.SetPrimaryColour(colour);
    effect.SetPrimaryOpacity(opacity);
    return dynamic_cast<T&>(effect);
}

void AddShadow(CLayerEffects& effects) {
    auto& shadow = Switch<CShadowEffect>(effects, Effect::OuterShadow, Black, 190);
    shadow.SetRadius(4);
    shadow.SetDistance(4);
}

void AddGlow(CLayerEffects& effects, COLORREF colour) {
    auto& glow = Switch<CGlowEffect>(effects, Effect::OuterGlow, colour, 255);
    glow.SetRadius(7);
    glow.SetIntensity(1.6);
}

void MakeMetal(CLayerEffects& effects) {
    auto& bevel = Switch<CBevelEmbossEffect>(effects, Effect::BevelEmboss, RGB(60, 40, 0), 160);
    bevel.SetGradRadius(3);
    AddShadow(effects);
}

constexpr Look looks[] = {
    {White, White, Black, 0, AddShadow},
    {White, White, Black, 2.5},
    {RGB(255, 226, 60), RGB(255, 226, 60), Black, 2.5},
    {RGB(30, 30, 34), RGB(30, 30, 34), Black, 0, [](CLayerEffects& effects) { AddGlow(effects, White); }},
    {White, White, Black, 0, [](CLayerEffects& effects) { AddGlow(effects, RGB(0, 170, 255)); }},
    {RGB(214, 44, 44), RGB(214, 44, 44), White, 2.5, AddShadow},
    {White, RGB(112, 184, 250), RGB(20, 52, 110), 1.5, AddShadow},
    {RGB(255, 222, 110), RGB(236, 78, 92), Black, 0, AddShadow},
    {RGB(255, 238, 160), RGB(186, 124, 24), Black, 0, MakeMetal},
    {RGB(250, 250, 255), RGB(134, 140, 156), Black, 0, MakeMetal},
};

CObjectStyle MakeStyle(const Look& look) {
    CObjectStyle style;
    if (look.top == look.bottom) {
        style.fill = Cloned<OrvanGDI::CFill>(CFillSolid(look.top));
    } else {
        CFillLinear fill;
        fill.SetControls({{0, 0}, {0, 1000}});
        fill.Add({OrvanGDI::CRGBColour(look.top), 0});
        fill.Add({OrvanGDI::CRGBColour(look.bottom), 10000});
        style.fill = Cloned<OrvanGDI::CFill>(fill);
    }
    constexpr double point = 1000; // drawing units
    style.pen = look.outlineWidth > 0 ? OrvanAV::CPen(look.outlineWidth * point, look.outline) : OrvanAV::CPen();
    style.effects.emplace();
    if (look.addEffects) {
        look.addEffects(*style.effects);
    }
    return style;
}

} // namespace

std::vector<CObjectStyle> CreateFirstStyles() {
    std::vector<CObjectStyle> styles;
    std::ranges::transform(looks, std::back_inserter(styles), MakeStyle);
    return styles;
}
