#include "engine/servers/ShotDetect.h"

#include <algorithm>
#include <cstdlib>
#include <utility>

namespace OrvanAV {

std::optional<double> CShotDetect::Compare(const DecodedPicture& picture) {
    constexpr int Every = 4, BytesPerPixel = 4; // of the pixels and of the rows only so many count
    const CSize size(std::max(picture.GetSize().cx / Every, 1), std::max(picture.GetSize().cy / Every, 1));
    const std::ptrdiff_t rowBytes = std::ptrdiff_t{size.cx} * BytesPerPixel;
    m_pixels.resize(static_cast<std::size_t>(rowBytes * size.cy));
    if (!picture.Write(m_pixels.data(), rowBytes, BytesPerPixel, size)) {
        return std::nullopt;
    }
    Histogram colours{};
    for (std::size_t i = 0; i < m_pixels.size(); i += BytesPerPixel) {
        ++colours[static_cast<std::size_t>((m_pixels[i + 2] >> 4) << 8 | (m_pixels[i + 1] >> 4) << 4 |
                                           m_pixels[i] >> 4)];
    }
    std::optional<double> difference;
    if (m_last && size == m_size) {
        int sum = 0;
        for (std::size_t i = 0; i < colours.size(); ++i) {
            sum += std::abs(colours[i] - (*m_last)[i]);
        }
        difference = sum / (2.0 * size.cx * size.cy);
    }
    m_last = colours;
    m_size = size;
    return difference;
}

std::optional<double> RecordingClock::Compare(std::optional<int> second) {
    const auto last = std::exchange(m_last, second);
    if (!last || (!second && !*last)) {
        return second ? std::optional(0.0) : std::nullopt;
    }
    constexpr int Day = 24 * 60 * 60; // it begins anew at midnight
    const bool runs = second && *last && (*second == **last || *second == (**last + 1) % Day);
    return runs ? 0 : 1;
}

} // namespace OrvanAV
