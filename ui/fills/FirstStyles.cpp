// The looks for titles that everybody finds at first: some that can be read over any picture, and some to shine.
// Lengths of effects are pixels of a letter that is 96 high.

#include "platform/base/Path.h"
#include "ui/controls/KVFilterManager.h"
#include "ui/fills/Gradients.h"
#include "ui/fills/ObjectStyles.h"

#include <numbers>

using namespace OrvanGDI;

namespace {

constexpr double Down = std::numbers::pi / 2, DownRight = std::numbers::pi / 4;
constexpr double Point = 1000; // of a line's width

constexpr COLORREF Colour(unsigned web) { // 0xRRGGBB
    return RGB(web >> 16 & 0xFF, web >> 8 & 0xFF, web & 0xFF);
}

// From the top of the text to its bottom, at even distances.
Cloned<CFill> Gradient(std::initializer_list<unsigned> colours) {
    Cloned<CFillGradient> fill = CreateGradient(GradientType::Linear, false);
    fill->SetControls({{500, 0}, {500, 1000}});
    int index = 0;
    for (const unsigned colour : colours) {
        fill->Add({CRGBColour(Colour(colour)), index++ * GradientEnd / static_cast<int>(colours.size() - 1)});
    }
    return Cloned<CFill>(*fill);
}
Cloned<CFill> Plain(unsigned colour) {
    return Cloned<CFill>(CFillSolid(Colour(colour)));
}

template<class Kind>
Kind& SwitchOn(CLayerEffects& effects, Effect::Type type, unsigned colour, int opacity) {
    auto& effect = static_cast<Kind&>(*effects.GetEffect(type));
    effect.SetOn(true);
    effect.SetPrimaryColour(Colour(colour));
    effect.SetPrimaryOpacity(opacity);
    return effect;
}

void AddShadow(CLayerEffects& effects, double distance, double radius, int opacity = 150, double angle = Down,
               unsigned colour = 0x000000) {
    auto& shadow = SwitchOn<CShadowEffect>(effects, Effect::OuterShadow, colour, opacity);
    shadow.SetPrimaryBlendMode(BlendMode::Normal);
    shadow.SetDistance(distance);
    shadow.SetAngle(angle);
    shadow.SetRadius(radius);
}

void AddGlow(CLayerEffects& effects, unsigned colour, double radius, double intensity) {
    auto& glow = SwitchOn<CGlowEffect>(effects, Effect::OuterGlow, colour, 255);
    glow.SetPrimaryBlendMode(BlendMode::Normal);
    glow.SetRadius(radius);
    glow.SetIntensity(intensity);
}

// Metal mirrors one of the pictures that came with the program.
void AddMetal(CLayerEffects& effects, const char16_t* mirror) {
    auto& bevel = static_cast<CPhongBevelEffect&>(*effects.GetEffect(Effect::PhongBevel));
    const CString path = GetProgramFolder() + u"/Fills/ReflectionMaps/Originals/Metal/" + mirror + u".jpg";
    if (const auto picture = GetKVFilterManager().Load(path, 32)) {
        bevel.SetOn(true);
        bevel.SetMirror(LayerMirror(*picture));
        bevel.SetSecondaryOpacity(255);
        bevel.SetGradRadius(4);
    }
}

CObjectStyle Make(const char16_t* face, const Cloned<CFill>& fill, const OrvanAV::CPen& pen, auto addEffects) {
    CObjectStyle style;
    style.face = face;
    style.fill = fill;
    style.transparency = Cloned<CFill>(CTransparencyNone()); // it replaces all of another style
    style.pen = pen;
    addEffects(style.effects.emplace());
    return style;
}

} // namespace

std::vector<CObjectStyle> CreateFirstStyles() {
    using OrvanAV::CPen;
    const CPen none;
    const auto line = [](double points, unsigned colour) { return CPen(points * Point, Colour(colour)); };
    return {
        Make(u"Quicksand", Plain(0xFFFFFF), none, [](auto& effects) { AddShadow(effects, 2, 8, 170); }),
        Make(u"Bebas Neue Bold", Plain(0xFFFFFF), none,
             [](auto& effects) { AddShadow(effects, 3, 4, 200, DownRight); }),
        Make(u"Quicksand", Plain(0xFFFFFF), none, [](auto& effects) { AddGlow(effects, 0x101010, 4, 6); }),
        Make(u"Quicksand", Plain(0xFFE23C), none, [](auto& effects) { AddGlow(effects, 0x101010, 4, 6); }),
        Make(u"Quicksand", Plain(0x1E1E22), none, [](auto& effects) { AddGlow(effects, 0xFFFFFF, 5, 4); }),
        Make(u"Bebas Neue Bold", Plain(0xF2C14E), none,
             [](auto& effects) {
                 AddMetal(effects, u"Gold");
                 AddShadow(effects, 4, 7, 190);
             }),
        Make(u"Bebas Neue Bold", Plain(0xC9D3DC), none,
             [](auto& effects) {
                 AddMetal(effects, u"Chrome");
                 AddShadow(effects, 4, 7, 190);
             }),
        Make(u"Bebas Neue Bold", Gradient({0xFFE29A, 0xFF8C5A, 0xE0457B}), none,
             [](auto& effects) { AddShadow(effects, 3, 6); }),
        Make(u"Quicksand", Gradient({0xE8FBFF, 0x5CC8E8, 0x2476B8}), none,
             [](auto& effects) { AddShadow(effects, 2, 6, 170, Down, 0x0A2A4A); }),
        Make(u"Quicksand", Plain(0xFFF2FA), none, [](auto& effects) { AddGlow(effects, 0xFF2D95, 9, 2); }),
        Make(u"Quicksand", Plain(0xEFFFFF), none, [](auto& effects) { AddGlow(effects, 0x16B8F0, 9, 2); }),
        Make(u"Bebas Neue Bold", Gradient({0xFFF06A, 0xFFA51F}), none,
             [](auto& effects) {
                 AddGlow(effects, 0x2B1B4D, 5, 8);
                 AddShadow(effects, 8, 1, 255, DownRight, 0x2B1B4D);
             }),
        Make(u"Lobster Two", Plain(0xFFF7E8), line(2, 0xC8372D),
             [](auto& effects) { AddShadow(effects, 4, 3, 160, DownRight, 0x5A1010); }),
        Make(u"Dancing Script", Plain(0xFFF8EC), none,
             [](auto& effects) { AddShadow(effects, 2, 6, 170, Down, 0x3A2418); }),
    };
}
