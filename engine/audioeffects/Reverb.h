#pragma once

#include "engine/audioeffects/AudioEffect.h"
#include "engine/parameters/Settings.h"

namespace OrvanAV::Effects::Audio {

// The sound of a room, made from the first channel. Times are in milliseconds.
class CReverbParams : public WithSettings<CReverbParams, CAudioEffectParams> {
    SETTING(double, PreDelay, 10, 0, 1000)
    SETTING(double, ReverbTime, 3000, 1, 100'000) // in which low pitches lose 60 decibels
    SETTING(double, HighDamping, 0.5, 0, 1)       // the part of that time by which high ones are faster
    SETTING(double, Size, 0.5, 0, 1)
    SETTING(double, Mix, 1, 0, 1)
    STORED(m_PreDelay, m_ReverbTime, m_HighDamping, m_Size, m_Mix)
    bool IsIdentity(int) const override { return m_Mix == 0.0; }
    CAudioEffectEnvelopeWrapper* CreateEnvelopeWrapper() const override;
};

} // namespace OrvanAV::Effects::Audio
