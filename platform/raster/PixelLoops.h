#pragma once

#include "platform/base/Types.h"

// The loops that touch every pixel, compiled for what different processors can do at once. Counts are pixels of four
// bytes.
namespace PixelLoops {

bool AreOpaque(const DWORD* pixels, int count);
void OverOpaque(DWORD* to, const DWORD* from, int count);       // over pixels that are opaque, and stay so
void Mix(DWORD* to, const DWORD* from, int count, int opacity); // each byte wanders from one pixel to the other
// Multiplies alpha by an opacity and, if there is one, by a mask.
void Weaken(DWORD* to, const DWORD* from, int count, int opacity, const BYTE* mask);
inline void Weaken(DWORD* pixels, int count, int opacity, const BYTE* mask) {
    Weaken(pixels, pixels, count, opacity, mask);
}

// --- Weighted sums, for scaling
// --------------------------------------------------------------------------------------- Four of them are a pixel, 64
// times as large as its bytes. Where they are written there must be room for `Padding` pixels more.
using Sum = std::int16_t;
constexpr int Padding = 16;

// Of pixels above each other.
void AddRows(const BYTE* const* rows, const std::int16_t* weights, int rowCount, Sum* sums, int count);
// Of neighbours: from each first one on as many as there are taps, an even number. Each weight stands there four times.
void AddColumns(const Sum* from, const int* first, const std::int16_t* weights, int taps, Sum* sums, int count);
void Pack(const Sum* sums, DWORD* pixels, int count); // after both

// --- Single places, for turning
// ---------------------------------------------------------------------------------------
struct Picture { // beside it, its border pixels go on
    const DWORD* const* rows;
    int width, height;
};
struct Place {
    std::int32_t x, y; // of the middle, in 256ths of a pixel
};
void SampleLinear(const Picture& picture, const Place* places, DWORD* pixels, int count);
void SampleCubic(const Picture& picture, const Place* places, DWORD* pixels, int count);

} // namespace PixelLoops
