#pragma once

// How loud the sound is that comes now. Any thread.

#include "engine/foundation/LevelsSampler.h"
#include "platform/base/Types.h"

#include <array>
#include <mutex>
#include <span>

namespace OrvanAV {

class SoundMeter : public CLevelsSampler {
public:
    void Add(std::span<const std::int16_t> pairs); // left and right in turn
    void Reset();

    int GetChannelCount(std::uint32_t) const override { return 2; }
    double GetLevel(std::uint32_t, int channel) const override;

private:
    struct Level {
        int peak = 0;
        DWORD time = 0;
    };

    mutable std::mutex m_lock; // guards what follows
    std::array<Level, 2> m_levels;
};

} // namespace OrvanAV
