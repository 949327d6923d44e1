#pragma once

#include "engine/effects/EffectParams.h"
#include "engine/effects/EffectSettings.h"

namespace OrvanAV::Effects {

// Makes what is near a colour, the seed, transparent. Near is by the channel that differs most: up to the low distance
// nothing stays, from the high one on all of it.
class CChromaKeyParams : public WithSettings<CChromaKeyParams, CEffectParams> {
    RangeSetting m_distances;
    SETTING(double, Feather, 0, 0, 1000) // the strength of a blur of the edges
    ColourSetting m_seed{RGB(24, 71, 241)};
    SWITCH(Mask, false)     // shows in greys how much stays
    SWITCH(DrainSeed, true) // takes the shine of a blue or green screen from what stays
    SWITCH(Invert, false)
    STORED(m_distances, m_Feather, m_seed, m_Mask, m_DrainSeed, m_Invert)

    double GetLow() const { return m_distances.GetLow(); }
    double GetHigh() const { return m_distances.GetHigh(); }
    void SetLow(double low) { m_distances.SetLow(low); }
    void SetHigh(double high) { m_distances.SetHigh(high); }
    COLORREF GetSeed() const { return m_seed.Get(); }
    void SetSeed(COLORREF seed) { m_seed.Set(seed); }

    void Serialize(CArchive& archive) override;
    CParamsTarget* CreateTarget() const override;
    bool SetIntoTarget(CParamsTarget* target) const override;
    bool ChangesOpacity() const override { return true; }
    bool UsesVerticalCoherence() const override { return IsFeathered(); }
    CRect GetRequiredRect(const CRect& output) const override;

private:
    bool IsFeathered() const { return GetFeather() > 1e-6; }
    bool Scale(double factor) override { return SetFeather(GetFeather() * factor), true; }
    bool Scale(double, double) override { return !IsFeathered(); }
};

} // namespace OrvanAV::Effects
