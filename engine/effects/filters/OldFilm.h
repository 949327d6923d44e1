#pragma once

#include "engine/effects/colour/LumTable.h"
#include "engine/effects/filters/EffectRandom.h"

namespace OrvanAV::Effects {

// Worn film: six kinds of damage, each from 0 to 1. Nothing is carried from one frame to the next; what happens when
// follows from the seed and the time.
class COldFilmParams : public WithSettings<COldFilmParams, CLumTableParams> {
    SETTING(double, Noise, 0)
    SETTING(double, Splotches, 0)
    SETTING(double, Scratches, 0)
    SETTING(double, Colourize, 0)
    SETTING(double, Flashing, 0)
    SETTING(double, Jitter, 0)
    SETTING(std::uint32_t, Seed, CEffectRandom::MakeSeed())
    SETTING(double, Hue, 45.217, 0, 360) // of the tint
    SETTING(double, Saturation, 0.284, 0, 1)
    SETTING(double, LuminanceOffset, 0.026, -1, 1)
    STORED(m_Noise, m_Splotches, m_Scratches, m_Colourize, m_Flashing, m_Jitter, m_Seed, m_Hue, m_Saturation,
           m_LuminanceOffset)

    CPoint GetJitterOffset() const; // how far the picture is shaken at its time
    double GetGrainSize() const {
        return m_grainSize;
    } // and that of all damage: 1, unless the film is made in another size

    CParams* TweenParams(double progress, const CParams* other) const override;
    CParamsTarget* CreateTarget() const override;
    bool SetIntoTarget(CParamsTarget* target) const override;
    bool ChangesByItself() const override { return true; }
    bool IsIdentity() const override;
    bool ChangesOpacity() const override { return std::abs(GetJitter()) > 1e-6; } // it uncovers an edge
    CEffectParams* Merge(const CEffectParams*) const override { return nullptr; }
    bool IsOnlyTable() const override { return false; }
    CRect GetAffectedRect(const CRect& input) const override { return input + GetJitterOffset(); }
    CRect GetRequiredRect(const CRect& output) const override { return output - GetJitterOffset(); }

protected:
    bool Transform(const O2DLtPlanar& offered, O2DLtPlanar&) override { return offered.IsIdentity(); }
    bool Scale(double factor) override { return m_grainSize *= factor, true; }
    bool Scale(double, double) override { return false; }
    void MakeLumTable(ColourList& table) const override;

private:
    double m_grainSize = 1;
};

} // namespace OrvanAV::Effects
