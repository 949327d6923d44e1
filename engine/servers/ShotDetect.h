#pragma once

// Says how different each picture of a film is from the one before: 0 is the same, 1 has no colour in common.

#include "platform/media/DecodedPicture.h"

#include <array>
#include <optional>
#include <vector>

namespace OrvanAV {

class CShotDetect {
public:
    // Nothing for the first one, and for kinds of pictures that cannot be compared.
    std::optional<double> Compare(const DecodedPicture& picture);

private:
    using Histogram = std::array<int, 4'096>; // so many samples of each colour, by four bits of red, green and blue

    std::optional<Histogram> m_last;
    CSize m_size;
    std::vector<BYTE> m_pixels;
};

// A camcorder notes the second at which each picture was taken; where these jump, a new shot begins.
class RecordingClock {
public:
    std::optional<double> Compare(std::optional<int> second); // of the next frame. 1: it jumps; nothing: it has no time

private:
    std::optional<std::optional<int>> m_last; // none before the first frame
};

} // namespace OrvanAV
