#pragma once

#include "engine/effects/EffectParams.h"
#include "platform/raster/LayerEffects.h"

namespace OrvanAV::Effects {

// Shadows, glows and bevels, which follow the outline of a picture.
class CLayerEffectsParams : public CEffectParams {
public:
    CLayerEffectsParams();

    const CLayerEffects& GetLayerEffects() const { return m_effects; }
    void SetLayerEffects(const CLayerEffects& effects) { m_effects = effects; }

    void Serialize(CArchive& archive) override;
    CLayerEffectsParams* Clone() const override { return new CLayerEffectsParams(*this); }
    CLayerEffectsParams* TweenParams(double progress, const CParams* other) const override;
    CParamsTarget* CreateTarget() const override;
    bool SetIntoTarget(CParamsTarget* target) const override;
    bool IsResultCached() const override { return true; }
    bool IsEqual(const CParams& other) const override;

    bool IsIdentity() const override { return !m_effects.IsAnyEnabled(); }
    bool ChangesOpacity() const override;
    CRect GetAffectedRect(const CRect& input) const override;
    CRect GetRequiredRect(const CRect& output) const override { return m_effects.GetInputRect({}, output); }

protected:
    bool Scale(double factor) override { return m_effects.SetScale(m_effects.GetScale() * factor), true; }
    bool Scale(double, double) override { return false; }

private:
    CLayerEffects m_effects;
};

} // namespace OrvanAV::Effects
