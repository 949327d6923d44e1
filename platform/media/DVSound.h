#pragma once

// Inside this folder: samples that a tape has lost. The frames of DV mark them, and the media library makes zeros of
// them, which click amid a tone.

#include "platform/base/Types.h"

#include <array>
#include <cstdint>
#include <span>
#include <vector>

constexpr std::int16_t lostSample = INT16_MIN;

// Puts the marks back into the sound that the library took from the frame: 16 bits, left and right by turns.
void MarkLostSamples(std::span<const BYTE> frame, std::span<BYTE> sound);

// Draws a line between the good samples around lost ones, also where those lie in the stretch before or after.
class LostSamples {
public:
    void Conceal(std::span<std::int16_t> samples, int channels, std::span<const std::int16_t> after);
    void Forget() { m_last.fill({}); } // what comes next is from another place
    static bool EndWith(std::span<const std::int16_t> samples, int channels);

private:
    struct Good {
        std::int16_t value = 0;
        std::int64_t place = -1; // counted from the first of the next samples
    };
    std::array<Good, 2> m_last;
};
