#pragma once

// Buffers of sound inside the engine: float, an array for each channel. Ranges are in samples of the render.

#include "engine/foundation/MediaFrame.h"

namespace OrvanAV {

// A silent frame for the range; null without memory.
Kernel::CPtr<CAudioFrame> CreateAudioFrame(const CTRange& range, int channelCount);

CTRange GetFrameRange(const CAudioFrame& frame); // that it holds

// The part of a frame that lies in the range, with silence where the frame has nothing. The same frame when it fits.
Kernel::CPtr<CAudioFrame> CutAudioFrame(const CAudioFrame& frame, const CTRange& range);

// Copies what both frames hold.
void CopyAudioFrame(CAudioFrame& destination, const CAudioFrame& source);

// Copies samples between buffers of any formats. If the source has fewer channels, its last one fills the others.
void CopyAudioBuffer(CAudioBuffer& destination, const CAudioBuffer& source, std::uint32_t destinationSample,
                     std::uint32_t count, std::uint32_t sourceSample, double gain = 1);

// A sound that is read at any speed: each output sample is a weighted sum of the source's samples around its place.
class SoundResampler {
public:
    // Step: samples of the source for one of the output; its sign does not matter.
    explicit SoundResampler(double step);
    static int GetReach(double step); // samples that it needs on each side

    // Output sample k stands at source sample map(k). The source begins at sourceFirst; beyond its ends it stays as it
    // is there.
    void Resample(CAudioBuffer& output, std::uint32_t first, std::uint32_t count, const CDouble128& place, double step,
                  const CAudioBuffer& source, std::int64_t sourceFirst) const;

private:
    static constexpr int Phases = 256; // between two samples

    const float* WeightsAt(double fraction) const {
        return m_weights.data() + static_cast<int>(fraction * Phases + 0.5) * 2 * m_reach;
    }

    int m_reach;
    std::vector<float> m_weights; // for each phase, those of the samples from reach - 1 before to reach after
};

} // namespace OrvanAV
