#pragma once

namespace Kernel {

// Whether the fast ways of drawing and blending can be used: on every machine that this program runs on.
constexpr bool IsSSEAvailable() {
    return true;
}
constexpr bool IsSSE2Available() {
    return true;
}

} // namespace Kernel
