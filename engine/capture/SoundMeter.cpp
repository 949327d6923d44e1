#include "engine/capture/SoundMeter.h"

#include "platform/base/Wait.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>

namespace OrvanAV {

void SoundMeter::Add(std::span<const std::int16_t> pairs) {
    constexpr DWORD Shown = 50; // milliseconds for which the loudest moment counts
    std::array<int, 2> peaks{};
    for (std::size_t i = 0; i < pairs.size(); ++i) {
        peaks[i % 2] = std::max(peaks[i % 2], std::abs(int{pairs[i]}));
    }
    const std::lock_guard lock(m_lock);
    for (std::size_t i = 0; i < peaks.size(); ++i) {
        if (peaks[i] >= m_levels[i].peak || GetTickCount() - m_levels[i].time > Shown) {
            m_levels[i] = {peaks[i], GetTickCount()};
        }
    }
}

void SoundMeter::Reset() {
    const std::lock_guard lock(m_lock);
    m_levels = {};
}

double SoundMeter::GetLevel(std::uint32_t, int channel) const {
    constexpr DWORD Longest = 500; // milliseconds; then nothing comes any more
    const std::lock_guard lock(m_lock);
    const Level& level = m_levels[static_cast<std::size_t>(channel)];
    return 20 * std::log10((GetTickCount() - level.time > Longest ? 0 : level.peak) / 32'768.0);
}

} // namespace OrvanAV
