#pragma once

#include "platform/base/Rect.h"

#include <span>

namespace OrvanAV::Effects {

// Chance that is the same whenever and wherever a frame is made. Films store seeds: the numbers must never change.
class CEffectRandom {
public:
    static std::uint32_t MakeSeed(); // another at each call, from any thread

    explicit CEffectRandom(std::uint32_t seed) : m_state(seed) {}

    int Next();                                    // 0 to 32767
    double NextUnit() { return Next() / 32767.0; } // 0 to 1
    double NextBetween(double least, double most);
    int Poisson(double mean, int limit); // how often something happens, of which only the mean is known

    void Fill(std::span<int> numbers); // as by Next, but faster
    void Skip(std::uint64_t count);

private:
    std::uint32_t m_state;
};

// Grey grain: one random number for each pixel of a frame, row by row. Beside the frame they repeat.
class Grain {
public:
    // A strength of 256 can make black white. With another size than 1 it looks like that of a scaled film.
    Grain(const CSize& frame, std::uint32_t seed, int strength, double size);
    void AddTo(DWORD* pixels, const CPoint& place, int count) const;

private:
    void GetNumbers(std::span<int> numbers, const CPoint& first) const;

    const CSize m_pattern;
    const std::uint32_t m_seed;
    const int m_strength;
    const double m_size; // in pixels
};

} // namespace OrvanAV::Effects
