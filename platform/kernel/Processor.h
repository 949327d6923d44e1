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

// Before a function with a plain loop over pixels: it is compiled once for every processor and once for those of the
// last ten years, and the better one is called.
#if defined(__x86_64__) && !defined(__SANITIZE_THREAD__) // whose own calls come too early for choosing a function
#define PIXEL_LOOP __attribute__((target_clones("default", "avx2")))
#else
#define PIXEL_LOOP
#endif
