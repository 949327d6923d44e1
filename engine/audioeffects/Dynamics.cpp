#include "engine/audioeffects/Dynamics.h"

#include "engine/audioeffects/EffectClasses.h"

namespace OrvanAV::Effects::Audio {

namespace {

// A kind says how far a level is beyond the threshold, and which gain that calls for; all in decibels.
struct Compression {
    using Params = CCompressorParams;
    double GetExcess(double threshold, double level) { return std::max(level - threshold, 0.0); }
    static double GetGain(const Params& params, double excess) {
        return excess * (1 / params.GetRatio() - 1) + params.GetMakeUp();
    }
};

struct Expansion {
    using Params = CExpanderParams;
    double GetExcess(double threshold, double level) {
        const double below = threshold * (isBelow ? 0.95 : 1) - level; // or it would flutter there
        isBelow = below > 0;
        return std::max(below, 0.0);
    }
    static double GetGain(const Params& params, double excess) { return excess * (1 - params.GetRatio()); }

    bool isBelow = false;
};

template<class Kind>
class CDynamicsOp : public CSettledOp { // or a compressor would let the first moment through at full strength
    bool ProcessBuffer(const CAudioEffectStateEnvelope& envelope, const CTRange& range, bool continues,
                       const CAudioBuffer& input, CAudioBuffer& output) override {
        const auto params = GetParams<typename Kind::Params>(envelope, range.GetLeft());
        if (!params) {
            return false;
        }
        if (!continues || !m_params) {
            m_kind = {};
            m_excess = 0;
            m_params = params;
        }
        const auto last = std::exchange(m_params, params);
        const auto inertia = [this](double milliseconds) { return std::exp(-1000 / (GetSampleRate() * milliseconds)); };
        const double attack = inertia(params->GetAttack()), release = inertia(params->GetRelease());

        std::vector<double> gains(input.GetSampleCount()); // at first the powers
        for (int channel = 0; channel < input.GetChannelCount(); ++channel) {
            for (const float* sample = input.GetDataFloat(channel, 0); double& power : gains) {
                power += std::pow(*sample++, 2) / input.GetChannelCount();
            }
        }
        const double step = 1.0 / static_cast<double>(gains.size());
        for (double part = 0; double& gain : gains) {
            part += step;
            // Were silence as far below the threshold as it is, an expander would need seconds to open again.
            const double level = 20 * std::log10(std::max(std::sqrt(gain), Quietest));
            const double threshold = Between(last->GetThreshold(), params->GetThreshold(), part);
            const double excess = m_kind.GetExcess(threshold, level) + Inaudible;
            m_excess = excess + (m_excess - excess) * (m_excess < excess ? attack : release);
            gain = std::pow(10, Between(Kind::GetGain(*last, m_excess), Kind::GetGain(*params, m_excess), part) / 20);
        }
        const std::uint32_t before = input.GetSampleCount() - output.GetSampleCount();
        for (int channel = 0; channel < input.GetChannelCount(); ++channel) {
            std::transform(gains.begin() + before, gains.end(), input.GetDataFloat(channel, before),
                           output.GetDataFloat(channel, 0), std::multiplies());
        }
        return true;
    }

    Kind m_kind;
    double m_excess = 0;                                // smoothed
    Kernel::CPtr<const typename Kind::Params> m_params; // of the last buffer
};

using CCompressorEnvelope = CStateEnvelopeOf<CDynamicsOp<Compression>>;
using CExpanderEnvelope = CStateEnvelopeOf<CDynamicsOp<Expansion>>;
ENTER_WRAPPER(CCompressorEnvelope)
ENTER_WRAPPER(CExpanderEnvelope)
ENTER_AUDIO_EFFECT(CCompressorParams)
ENTER_AUDIO_EFFECT(CExpanderParams)

} // namespace

CAudioEffectEnvelopeWrapper* CCompressorParams::CreateEnvelopeWrapper() const {
    return new CCompressorEnvelope;
}
CAudioEffectEnvelopeWrapper* CExpanderParams::CreateEnvelopeWrapper() const {
    return new CExpanderEnvelope;
}

} // namespace OrvanAV::Effects::Audio
