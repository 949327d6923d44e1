#include "platform/devices/SoundClock.h"

namespace {

constexpr std::int64_t Second = 10'000'000;
constexpr std::int64_t Memory = 3 * Second; // some samples of that time came without a delay
constexpr std::int64_t ShortestHole = Second / 10;

} // namespace

// Samples come evenly. Some arrive late, none early: the greatest lead is the true one.
std::int64_t SoundClock::Add(std::int64_t samples, std::int64_t arrival) {
    const std::int64_t length = samples * Second / m_sampleRate;
    if (m_leads.empty()) {
        m_start = arrival - length;
    }
    const std::int64_t lead = GetTime() + length - arrival;
    while (!m_leads.empty() && m_leads.back().value <= lead) {
        m_leads.pop_back();
    }
    m_leads.push_back({arrival, lead});
    while (m_leads.front().arrival < arrival - Memory) {
        m_leads.pop_front();
    }
    // A microphone that paused has said nothing then. Otherwise all that follows would come too early.
    if (const std::int64_t missing = m_lead - m_leads.front().value; missing > ShortestHole) {
        m_samples += missing * m_sampleRate / Second;
        for (Lead& one : m_leads) {
            one.value += missing;
        }
    }
    m_lead = m_leads.front().value;
    const std::int64_t start = GetTime();
    m_samples += samples;
    return start;
}
