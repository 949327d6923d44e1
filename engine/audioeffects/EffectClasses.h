#pragma once

// What the sources of the effects have in common.

#include "engine/audioeffects/AudioEffect.h"

namespace OrvanAV::Effects::Audio {

// Films can hold the settings.
#define ENTER_AUDIO_EFFECT(Name)                                                                                       \
    const Persist::Class<Name> entered##Name{"class OrvanAV::Effects::Audio::" #Name, #Name};
// Wrappers are only written, into hashes.
#define ENTER_WRAPPER(Wrapper)                                                                                         \
    const Persist::Name<Wrapper> entered##Wrapper{"class OrvanAV::Effects::Audio::" #Wrapper};

template<class Op>
class CStateEnvelopeOf : public CAudioEffectStateEnvelope {
public:
    CStateEnvelopeOf* Clone() const override { return new CStateEnvelopeOf(*this); }
    CAudioEffectStateOp* CreateEffectOp() const override { return new Op; }
};

// Where it begins anew it first hears what the film has before, as if it had always run. This stands in front of the
// input.
class CSettledOp : public CAudioEffectStateOp {
protected:
    static constexpr std::size_t Remembered = 4096; // samples
    CTRange GetNeededRange(const CAudioEffectStateEnvelope& envelope, const CTRange& output) override {
        return {output.GetLeft() - CTDur(Continues(envelope, output) ? 0 : Remembered), output.GetRight()};
    }
};

// Null when the key there is another effect's.
template<class Params>
Kernel::CPtr<const Params> GetParams(const CAudioEffectEnvelopeWrapper& wrapper, CTPos sample) {
    return dynamic_cast<const Params*>(wrapper.GetParamsAt(sample).Get());
}

// Effects read their settings once for each buffer. So that this isn't heard as ticks, they go from those of the buffer
// before to the new ones from sample to sample.
constexpr double Between(double before, double now, double part) {
    return before + (now - before) * part;
}

// Added to what goes round in a loop: numbers that die away towards 0 become very slow to work with.
inline constexpr double Inaudible = 1e-25;
inline constexpr double Quietest = 1e-5; // that is heard: a sample of 16 bits counts in steps of three times as much

} // namespace OrvanAV::Effects::Audio
