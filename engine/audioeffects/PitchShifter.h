#pragma once

#include "engine/audioeffects/AudioEffect.h"
#include "engine/parameters/Settings.h"

namespace OrvanAV::Effects::Audio {

// Higher or lower, and as long as before. No gallery offers it, but films may hold it.
class CPitchShifterParams : public WithSettings<CPitchShifterParams, CAudioEffectParams> {
    SETTING(double, Semitones, 0, -120, 120)
    STORED(m_Semitones)
    bool IsIdentity(int) const override { return std::abs(GetSemitones()) <= 1e-6; }
    CAudioEffectEnvelopeWrapper* CreateEnvelopeWrapper() const override;
};

} // namespace OrvanAV::Effects::Audio
