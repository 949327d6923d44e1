#pragma once

#include <cstdint>

namespace Kernel {

// Of a number of 64 bits; the same in every run. Hashes of several fields are combined by exclusive-or, so the bits are
// mixed well.
constexpr unsigned int GetHash(std::int64_t value) {
    auto bits = static_cast<std::uint64_t>(value) * 0x9E3779B97F4A7C15u;
    bits ^= bits >> 32;
    return static_cast<unsigned int>(bits * 0xD6E8FEB86659FD93u >> 32);
}

} // namespace Kernel
