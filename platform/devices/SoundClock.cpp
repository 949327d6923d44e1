#include "platform/devices/SoundClock.h"

namespace {

constexpr std::int64_t second = 10'000'000;
constexpr std::int64_t memory = 3 * second; // some samples of that time came without a delay
constexpr std::int64_t shortestHole = second / 10;

} // namespace

// Samples come evenly. Some arrive late, none early: the greatest lead is the true one.
std::int64_t SoundClock::Add(std::int64_t samples, std::int64_t arrival) {
    const std::int64_t length = samples * second / m_sampleRate;
    if (m_leads.empty()) {
        m_start = arrival - length;
    }
    const std::int64_t lead = GetTime() + length - arrival;
    while (!m_leads.empty() && m_leads.back().value <= lead) {
        m_leads.pop_back();
    }
    m_leads.push_back({arrival, lead});
    while (m_leads.front().arrival < arrival - memory) {
        m_leads.pop_front();
    }
    // A microphone that paused has said nothing then. Otherwise all that follows would come too early.
    if (const std::int64_t missing = m_lead - m_leads.front().value; missing > shortestHole) {
        m_samples += missing * m_sampleRate / second;
        for (Lead& one : m_leads) {
            one.value += missing;
        }
    }
    m_lead = m_leads.front().value;
    const std::int64_t start = GetTime();
    m_samples += samples;
    return start;
}
