#pragma once

// Gives sound another sample rate. Samples have 16 bits and come in pairs, left and right.

#include <cstdint>
#include <vector>

struct SwrContext;

class Resampler {
public:
    Resampler(int fromRate, int toRate);
    ~Resampler();
    Resampler(const Resampler&) = delete;
    Resampler& operator=(const Resampler&) = delete;

    // Appends what comes out; a few samples wait for the next ones. False without memory.
    bool Convert(const std::vector<std::int16_t>& pairs, std::vector<std::int16_t>& result);

private:
    SwrContext* m_context = nullptr;
};
