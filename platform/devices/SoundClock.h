#pragma once

// Inside this folder: tells the time by the samples of a microphone.
//
// Files count samples, and no sound card has quite the rate that it says: after an hour it may be half a second ahead
// of the computer's clock, by which cameras tell when they saw something. So pictures are put where the sound is. All
// times are in steps of 100 ns.

#include <cstdint>
#include <deque>

class SoundClock {
public:
    explicit SoundClock(int sampleRate) : m_sampleRate(sampleRate) {}

    // Samples have come at this time of the computer. Answers when they begin.
    std::int64_t Add(std::int64_t samples, std::int64_t arrival);
    std::int64_t FromSystemTime(std::int64_t time) const { return time + m_lead; }

private:
    struct Lead {
        std::int64_t arrival, value;
    };

    std::int64_t GetTime() const { return m_start + m_samples * 10'000'000 / m_sampleRate; }

    const int m_sampleRate;
    std::int64_t m_start = 0; // by the computer's clock
    std::int64_t m_samples = 0;
    std::int64_t m_lead = 0;    // of the samples over the computer's clock
    std::deque<Lead> m_leads{}; // of the last seconds, the greatest first; what came before a greater one is left out
};
