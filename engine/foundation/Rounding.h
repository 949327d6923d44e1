#pragma once

// How real numbers become whole ones, the same everywhere in the engine. What lies outside 64 bits becomes the nearest
// end, since full ranges of time are mapped too; what is no number becomes 0.

#include <cmath>
#include <cstdint>
#include <limits>

namespace OrvanAV {

inline std::int64_t ToWhole(double whole) {
    constexpr double end = 9223372036854775808.0; // 2^63
    return std::isnan(whole) ? 0
           : whole >= end    ? std::numeric_limits<std::int64_t>::max()
           : whole < -end    ? std::numeric_limits<std::int64_t>::min()
                             : static_cast<std::int64_t>(whole);
}

inline std::int64_t RoundNearest(double x) {
    return ToWhole(std::nearbyint(x));
} // halves to the even number
inline std::int64_t RoundDown(double x) {
    return ToWhole(std::floor(x));
}
inline std::int64_t RoundUp(double x) {
    return ToWhole(std::ceil(x));
}
inline std::int64_t RoundTowardZero(double x) {
    return ToWhole(x);
}
inline std::int64_t RoundHalfUp(double x) {
    const double down = std::floor(x); // x + 0.5 would itself be rounded
    return ToWhole(x - down >= 0.5 ? down + 1 : down);
}

inline int Sign(double x) {
    return (x > 0) - (x < 0);
}

} // namespace OrvanAV
