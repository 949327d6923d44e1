#include "engine/audioeffects/Channels.h"

#include "engine/audioeffects/EffectClasses.h"
#include "engine/parameters/NumberEnvelope.h"

namespace OrvanAV::Effects::Audio {

namespace {

class CChannelEnvelope : public CAudioEffectEnvelopeWrapper {
public:
    CChannelEnvelope* Clone() const override { return new CChannelEnvelope(*this); }
    bool IsMaskEffect() const override { return true; }
    Kernel::CPtr<CMaskEffect> CreateMask() const override {
        const Kernel::CPtr<CMaskEffect> mask = new CMaskEffect;
        static_cast<const CChannelParams*>(GetEnvelope()->GetDefaultParams())->AddTo(*mask, *GetEnvelope());
        return mask;
    }
};

ENTER_WRAPPER(CChannelEnvelope)
ENTER_AUDIO_EFFECT(CChannelVolumeParams)
ENTER_AUDIO_EFFECT(CPanParams)
ENTER_AUDIO_EFFECT(CInvertPhaseParams)
ENTER_AUDIO_EFFECT(CFillLeftParams)
ENTER_AUDIO_EFFECT(CFillRightParams)
ENTER_AUDIO_EFFECT(CSwapChannelsParams)

// One setting through all keys.
template<class Params>
CNodeEnvelope<double> Follow(const CAudioEffectEnvelope& keys, double (Params::*get)() const) {
    CNodeEnvelope<double> numbers;
    for (const auto& key : keys.GetKeys()) {
        if (const auto* const params = dynamic_cast<const Params*>(key.value.Get())) {
            numbers.AddKey(key.time, (params->*get)(), key.interpolation);
        }
    }
    return numbers;
}

} // namespace

CAudioEffectEnvelopeWrapper* CChannelParams::CreateEnvelopeWrapper() const {
    return new CChannelEnvelope;
}

void CChannelVolumeParams::AddTo(CMaskEffect& mask, const CAudioEffectEnvelope& keys) const {
    mask.AddChannelVolumes(Follow(keys, &CChannelVolumeParams::GetLeft), Follow(keys, &CChannelVolumeParams::GetRight));
}

void CPanParams::AddTo(CMaskEffect& mask, const CAudioEffectEnvelope& keys) const {
    const CNodeEnvelope<double> pan = Follow(keys, &CPanParams::GetPan);
    mask.AddPan(&pan, 0);
}

void CFillChannelParams::AddTo(CMaskEffect& mask, const CAudioEffectEnvelope&) const {
    constexpr std::int32_t PanModes[] = {5, 6, 7};
    mask.AddPan(nullptr, PanModes[GetFillMode()]);
}

void CFillChannelParams::Serialize(CArchive& archive) {
    std::int32_t schema = 10;
    OCFF::SerializeSchema(archive, schema);
    CChannelParams::Serialize(archive);
}

} // namespace OrvanAV::Effects::Audio
