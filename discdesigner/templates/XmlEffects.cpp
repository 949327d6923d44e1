#include "discdesigner/templates/XmlEffects.h"

#include "platform/base/Archive.h"

#include <numbers>

IMPLEMENT_SERIAL(XmlEffect, XmlObject, 0 | CRuntimeClass::Versionable)
IMPLEMENT_SERIAL(XmlBlurredAlphaEffect, XmlEffect, 0 | CRuntimeClass::Versionable)
IMPLEMENT_SERIAL(XmlShadowEffect, XmlBlurredAlphaEffect, 0 | CRuntimeClass::Versionable)
IMPLEMENT_SERIAL(XmlOuterShadowEffect, XmlShadowEffect, 0 | CRuntimeClass::Versionable)
IMPLEMENT_SERIAL(XmlInnerShadowEffect, XmlShadowEffect, 0 | CRuntimeClass::Versionable)
IMPLEMENT_SERIAL(XmlGlowEffect, XmlBlurredAlphaEffect, 0 | CRuntimeClass::Versionable)
IMPLEMENT_SERIAL(XmlOuterGlowEffect, XmlGlowEffect, 0 | CRuntimeClass::Versionable)
IMPLEMENT_SERIAL(XmlInnerGlowEffect, XmlGlowEffect, 0 | CRuntimeClass::Versionable)
IMPLEMENT_SERIAL(XmlLightingEffect, XmlEffect, 0 | CRuntimeClass::Versionable)
IMPLEMENT_SERIAL(XmlBevelEmbossEffect, XmlLightingEffect, 0 | CRuntimeClass::Versionable)

namespace {

// The names of an effect's values, in the order in which it lists them.
std::vector<const char16_t*> GetNames(const CLayerEffect& effect) {
    std::vector<const char16_t*> names = {u"On", u"Colour", u"BlendMode", u"Opacity"};
    const auto add = [&](std::initializer_list<const char16_t*> more) { names.insert(names.end(), more); };
    if (dynamic_cast<const CBlurredAlphaEffect*>(&effect)) {
        add({u"Radius", u"Intensity"});
    }
    if (dynamic_cast<const CShadowEffect*>(&effect)) {
        add({u"Angle", u"Distance"});
    }
    if (dynamic_cast<const CInnerGlowEffect*>(&effect)) {
        add({u"Edge"});
    }
    if (dynamic_cast<const CLightingEffect*>(&effect)) {
        add({u"HeightRadius", u"GradRadius", u"Depth", u"SecondaryOpacity", u"SecondaryBlendMode", u"LightBlur"});
    }
    if (dynamic_cast<const CBevelEmbossEffect*>(&effect)) {
        add({u"Bevel", u"Angle", u"Elevation", u"Invert", u"SecondaryColour"});
    }
    return names;
}

} // namespace

static XmlWords GetXmlWords(Effect::Type) {
    static constexpr const char16_t* Words[] = {u"OuterShadow", u"InnerShadow", u"OuterGlow", u"InnerGlow",
                                                u"BevelEmboss", nullptr,        u"ColourFill"};
    return {Words, u"Error", Effect::None};
}
static XmlWords GetXmlWords(Bevel::Type) {
    static constexpr const char16_t* Words[] = {u"Outer", u"Inner", u"Emboss", u"Pillow"};
    return {Words, u"Error", -1};
}
static XmlWords GetXmlWords(BlendMode::Type) {
    static constexpr const char16_t* Words[] = {u"Normal",
                                                u"Multiply",
                                                u"Dodge",
                                                u"Burn",
                                                u"Screen",
                                                u"Lighten",
                                                u"Darken",
                                                u"Hue",
                                                u"Saturation",
                                                u"Difference",
                                                u"Exclusion",
                                                u"Softlight",
                                                u"Hardlight",
                                                u"Dissolve",
                                                u"Overlay",
                                                u"Colour",
                                                u"Luminance",
                                                u"Behind",
                                                u"Clear",
                                                u"DodgeShadows",
                                                u"DodgeMidtones",
                                                u"DodgeHighlights",
                                                u"BurnShadows",
                                                u"BurnMidtones",
                                                u"BurnHighlights",
                                                u"Add",
                                                u"Subtract",
                                                u"Divide",
                                                u"And",
                                                u"Or",
                                                u"Xor",
                                                u"Clone",
                                                u"RedEye",
                                                u"Mask",
                                                u"Copy",
                                                u"Crossfade",
                                                nullptr,
                                                u"Max"};
    return {Words, u"Error", -1};
}

// Angles stand there in degrees.
static void LoadAngle(const XmlAttributes& attributes, const CString& name, void* value) {
    if (const CString* const degrees = attributes.Find(name)) {
        *static_cast<double*>(value) = _wtof(*degrees) * std::numbers::pi / 180;
    }
}
static void SaveAngle(XmlAttributes& attributes, const CString& name, const void* value) {
    const double degrees = *static_cast<const double*>(value) * 180 / std::numbers::pi;
    attributes.Add(name, ToXml(std::round(degrees * 1e6) / 1e6));
}

std::vector<XmlField> XmlEffect::GetFields() {
    std::vector<XmlField> fields = XmlObject::GetFields();
    const std::vector<const char16_t*> names = GetNames(*m_effect);
    const std::vector<CLayerEffect::Value> values = m_effect->GetValues();
    for (std::size_t i = 0; i < names.size(); ++i) {
        const CString name = names[i];
        if (name == u"Angle") {
            fields.emplace_back(name, std::get<double*>(values[i]), LoadAngle, SaveAngle);
        } else {
            std::visit([&](auto* value) { fields.emplace_back(name, *value); }, values[i]);
        }
    }
    fields.emplace_back(
        u"Type", m_effect.Get(), [](const XmlAttributes&, const CString&, void*) {}, // the class has settled it
        [](XmlAttributes& attributes, const CString& name, const void* effect) {
            attributes.Add(name, ToXml(static_cast<const CLayerEffect*>(effect)->GetType()));
        });
    return fields;
}

bool XmlEffect::FinishLoading(const XmlAttributes& attributes) {
    const CString* const type = attributes.Find(u"Type");
    return !type || *type == ToXml(GetType());
}

// --- Effects and sets of them --------------------------------------------------------------------------------------
Kernel::CPtr<XmlEffect> XmlEffect::CreateEffect(Effect::Type type) {
    switch (type) {
    case Effect::OuterShadow:
        return new XmlOuterShadowEffect;
    case Effect::InnerShadow:
        return new XmlInnerShadowEffect;
    case Effect::OuterGlow:
        return new XmlOuterGlowEffect;
    case Effect::InnerGlow:
        return new XmlInnerGlowEffect;
    case Effect::BevelEmboss:
        return new XmlBevelEmbossEffect;
    default:
        return nullptr;
    }
}

std::vector<Kernel::CPtr<XmlEffect>> XmlEffect::CreateEffects(const CLayerEffects& effects) {
    std::vector<Kernel::CPtr<XmlEffect>> created;
    for (int type = 0; type < Effect::Count; ++type) {
        const CLayerEffect& effect = *effects.GetEffect(static_cast<Effect::Type>(type));
        if (const Kernel::CPtr<XmlEffect> object = effect.IsOn() ? CreateEffect(effect.GetType()) : nullptr) {
            object->SetEffect(effect);
            created.push_back(object);
        }
    }
    return created;
}

void XmlEffect::ApplyEffects(CLayerEffects& effects, const std::vector<const XmlEffect*>& list) {
    effects = {};
    for (auto effect = list.rbegin(); effect != list.rend(); ++effect) {
        effects.SetEffect((*effect)->GetEffect());
    }
}
