#pragma once

#include "engine/audioeffects/AudioEffect.h"

#include <complex>

namespace OrvanAV::Effects::Audio {

// The base of effects that work on the frequencies in short windows of the sound, which overlap. It reads one window
// ahead, so that its sound is not late; buffers that follow each other ask for input that does so too.
class CFrequencyEffectOp : public CAudioEffectStateOp {
public:
    CTRange GetNeededRange(const CAudioEffectStateEnvelope& envelope, const CTRange& output) override;

protected:
    static constexpr int WindowLength = 4096, Overlap = 4, Hop = WindowLength / Overlap;
    static constexpr int BinCount = WindowLength / 2 + 1; // the others mirror these

    using Spectrum = std::vector<std::complex<double>>;
    struct Analysis {
        Spectrum spectrum = Spectrum(BinCount);
        std::vector<double> frequencies = std::vector<double>(BinCount); // of what sounds in each bin, in bins
    };
    // For one window of one channel. The output is silent at first; the sums are the channel's own, and 0 at its start.
    virtual void ProcessSpectrum(const CAudioEffectStateEnvelope& envelope, CTPos middle, const Analysis& input,
                                 Spectrum& output, std::vector<double>& phaseSums) = 0;

private:
    struct Channel {
        std::vector<float> input = std::vector<float>(WindowLength); // its last hop is being filled
        std::vector<float> output = input;                           // its first hop is complete, and being read
        int done = 0;                                                // of these hops
        Analysis last;
        std::vector<double> phaseSums = std::vector<double>(BinCount);
    };

    bool ProcessBuffer(const CAudioEffectStateEnvelope& envelope, const CTRange& range, bool continues,
                       const CAudioBuffer& input, CAudioBuffer& output) override;
    bool HasTail() const override;
    void ProcessWindow(const CAudioEffectStateEnvelope& envelope, CTPos middle, Channel& channel);

    std::vector<Channel> m_channels;
};

} // namespace OrvanAV::Effects::Audio
