#pragma once

// Where a levels meter reads how loud the sound is.

#include <cstdint>

namespace OrvanAV {

class CLevelsSampler {
public:
    virtual int GetChannelCount(std::uint32_t key) const = 0;
    virtual double GetLevel(std::uint32_t key, int channel) const = 0; // now, in dB. Minus infinity: silence

protected:
    ~CLevelsSampler() = default;
};

} // namespace OrvanAV
