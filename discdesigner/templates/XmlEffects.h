#pragma once

#include "discdesigner/templates/XmlObject.h"
#include "platform/common/Cloned.h"
#include "platform/raster/LayerEffects.h"

// An effect for what lies on a page, to choose from: a CLayerEffect with a name. The classes between only name what
// their effects have in common.
class XmlEffect : public XmlObject {
    DECLARE_SERIAL(XmlEffect)
public:
    XmlEffect() : XmlEffect(CLayerEffect(Effect::None)) {}
    XmlEffect* Clone() const override { return new XmlEffect(*this); }

    Effect::Type GetType() const { return m_effect->GetType(); }
    const CLayerEffect& GetEffect() const { return *m_effect; }
    void SetEffect(const CLayerEffect& effect) { m_effect = Cloned<CLayerEffect>(effect); } // of the same type

    // Null for a type that has no class here.
    static Kernel::CPtr<XmlEffect> CreateEffect(Effect::Type type);
    static std::vector<Kernel::CPtr<XmlEffect>> CreateEffects(const CLayerEffects& effects); // of those that are on
    // All others are off then. Of several effects of one type the first counts.
    static void ApplyEffects(CLayerEffects& effects, const std::vector<const XmlEffect*>& list);

protected:
    explicit XmlEffect(const CLayerEffect& effect) : m_effect(effect) {}
    std::vector<XmlField> GetFields() override;
    bool FinishLoading(const XmlAttributes& attributes) override;

private:
    Cloned<CLayerEffect> m_effect;
};

class XmlBlurredAlphaEffect : public XmlEffect {
    DECLARE_SERIAL(XmlBlurredAlphaEffect)
public:
    XmlBlurredAlphaEffect() : XmlEffect(CBlurredAlphaEffect(Effect::None)) {}
    XmlBlurredAlphaEffect* Clone() const override { return new XmlBlurredAlphaEffect(*this); }

protected:
    using XmlEffect::XmlEffect;
};

class XmlShadowEffect : public XmlBlurredAlphaEffect {
    DECLARE_SERIAL(XmlShadowEffect)
public:
    explicit XmlShadowEffect(Effect::Type type = Effect::None) : XmlBlurredAlphaEffect(CShadowEffect(type)) {}
    XmlShadowEffect* Clone() const override { return new XmlShadowEffect(*this); }
};
class XmlOuterShadowEffect : public XmlShadowEffect {
    DECLARE_SERIAL(XmlOuterShadowEffect)
public:
    XmlOuterShadowEffect() : XmlShadowEffect(Effect::OuterShadow) {}
    XmlOuterShadowEffect* Clone() const override { return new XmlOuterShadowEffect(*this); }
};
class XmlInnerShadowEffect : public XmlShadowEffect {
    DECLARE_SERIAL(XmlInnerShadowEffect)
public:
    XmlInnerShadowEffect() : XmlShadowEffect(Effect::InnerShadow) {}
    XmlInnerShadowEffect* Clone() const override { return new XmlInnerShadowEffect(*this); }
};

class XmlGlowEffect : public XmlBlurredAlphaEffect {
    DECLARE_SERIAL(XmlGlowEffect)
public:
    XmlGlowEffect() : XmlGlowEffect(CGlowEffect(Effect::None)) {}
    XmlGlowEffect* Clone() const override { return new XmlGlowEffect(*this); }

protected:
    using XmlBlurredAlphaEffect::XmlBlurredAlphaEffect;
};
class XmlOuterGlowEffect : public XmlGlowEffect {
    DECLARE_SERIAL(XmlOuterGlowEffect)
public:
    XmlOuterGlowEffect() : XmlGlowEffect(CGlowEffect(Effect::OuterGlow)) {}
    XmlOuterGlowEffect* Clone() const override { return new XmlOuterGlowEffect(*this); }
};
class XmlInnerGlowEffect : public XmlGlowEffect {
    DECLARE_SERIAL(XmlInnerGlowEffect)
public:
    XmlInnerGlowEffect() : XmlGlowEffect(CInnerGlowEffect()) {}
    XmlInnerGlowEffect* Clone() const override { return new XmlInnerGlowEffect(*this); }
};

class XmlLightingEffect : public XmlEffect {
    DECLARE_SERIAL(XmlLightingEffect)
public:
    XmlLightingEffect() : XmlLightingEffect(CLightingEffect(Effect::None)) {}
    XmlLightingEffect* Clone() const override { return new XmlLightingEffect(*this); }

protected:
    using XmlEffect::XmlEffect;
};
class XmlBevelEmbossEffect : public XmlLightingEffect {
    DECLARE_SERIAL(XmlBevelEmbossEffect)
public:
    XmlBevelEmbossEffect() : XmlLightingEffect(CBevelEmbossEffect()) {}
    XmlBevelEmbossEffect* Clone() const override { return new XmlBevelEmbossEffect(*this); }
};
