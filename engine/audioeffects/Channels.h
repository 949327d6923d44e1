#pragma once

// Effects that only weigh the two channels and mix them into each other.

#include "engine/audioeffects/AudioEffect.h"
#include "engine/parameters/Settings.h"

namespace OrvanAV::Effects::Audio {

class CChannelParams : public CAudioEffectParams {
public:
    CAudioEffectEnvelopeWrapper* CreateEnvelopeWrapper() const override;
    // What all keys of an effect of this class do.
    virtual void AddTo(CMaskEffect& mask, const CAudioEffectEnvelope& keys) const = 0;
};

// Positions of faders: -1 is silence, 0 leaves the channel as it is.
class CChannelVolumeParams : public WithSettings<CChannelVolumeParams, CChannelParams> {
    SETTING(double, Left, 0, -1, 1)
    SETTING(double, Right, 0, -1, 1)
    STORED(m_Left, m_Right)
    bool IsIdentity(int) const override { return GetLeft() == 0 && GetRight() == 0; }
    void AddTo(CMaskEffect& mask, const CAudioEffectEnvelope& keys) const override;
};

class CPanParams : public WithSettings<CPanParams, CChannelParams> {
    SETTING(double, Pan, 0, -1, 1) // from left to right
    STORED(m_Pan)
    bool IsIdentity(int) const override { return m_Pan == 0.0; }
    void AddTo(CMaskEffect& mask, const CAudioEffectEnvelope& keys) const override;
};

class CInvertPhaseParams : public WithSettings<CInvertPhaseParams, CChannelParams> {
    void AddTo(CMaskEffect& mask, const CAudioEffectEnvelope&) const override { mask.AddInversion(); }
};

class CFillChannelParams : public CChannelParams {
public:
    enum FillMode { FillLeft, FillRight, Swap }; // the channel that is filled gets the sound of the other one
    virtual FillMode GetFillMode() const = 0;
    void AddTo(CMaskEffect& mask, const CAudioEffectEnvelope&) const override;
    void Serialize(CArchive& archive) override;
};

class CFillLeftParams : public WithSettings<CFillLeftParams, CFillChannelParams> {
    FillMode GetFillMode() const override { return FillLeft; }
};
class CFillRightParams : public WithSettings<CFillRightParams, CFillChannelParams> {
    FillMode GetFillMode() const override { return FillRight; }
};
class CSwapChannelsParams : public WithSettings<CSwapChannelsParams, CFillChannelParams> {
    FillMode GetFillMode() const override { return Swap; }
};

} // namespace OrvanAV::Effects::Audio
