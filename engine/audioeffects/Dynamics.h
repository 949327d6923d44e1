#pragma once

// Effects that turn the sound down by how loud it is, all channels alike. Levels are in decibels below the loudest
// sample. The attack is the time, in milliseconds, in which they follow the level away from the threshold; the release
// that for the way back.

#include "engine/audioeffects/AudioEffect.h"
#include "engine/parameters/Settings.h"

namespace OrvanAV::Effects::Audio {

// What is louder than the threshold comes nearer to it.
class CCompressorParams : public WithSettings<CCompressorParams, CAudioEffectParams> {
    SETTING(double, Threshold, -20, -200, 200)
    SETTING(double, Ratio, 2, 1, 1000)
    SETTING(double, Attack, 1, 0)
    SETTING(double, Release, 100, 0)
    SETTING(double, MakeUp, 0, -60, 60) // a gain afterwards
    STORED(m_Threshold, m_Ratio, m_Attack, m_Release, m_MakeUp)
    bool IsIdentity(int) const override { return m_Ratio == 1.0 && m_MakeUp == 0.0; }
    CAudioEffectEnvelopeWrapper* CreateEnvelopeWrapper() const override;
};

// What is quieter than the threshold goes further from it.
class CExpanderParams : public WithSettings<CExpanderParams, CAudioEffectParams> {
    SETTING(double, Threshold, -20, -200, 200)
    SETTING(double, Ratio, 2, 1, 1000)
    SETTING(double, Attack, 100, 0)
    SETTING(double, Release, 0.1, 0)
    STORED(m_Threshold, m_Ratio, m_Attack, m_Release)
    bool IsIdentity(int) const override { return m_Ratio == 1.0; }
    CAudioEffectEnvelopeWrapper* CreateEnvelopeWrapper() const override;
};

} // namespace OrvanAV::Effects::Audio
