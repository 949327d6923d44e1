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

// Grey grain. Its pattern has one random number for each pixel, row by row, and repeats beside itself.
struct Grain {
    CSize pattern;
    std::uint32_t seed;
    int strength; // 256 can make black white

    void AddTo(DWORD* pixels, const CPoint& place, int count) const;
};

} // namespace OrvanAV::Effects
