#pragma once

// Time in the engine and the program: whole ticks, 8,820,000,000 a second, so that frames and samples of the usual
// rates last a whole number of them. A CTPos is a point on a time line, a CTDur a length of time.
//
// CTPos(1) is one tick, CTPos(Seconds(1)) one second. The same 64 bits can also hold a count of units of another rate:
// see SetToStandardRate and SetFromStandardRate.

#include <compare>
#include <concepts>
#include <cstdint>

class CArchive;

namespace OrvanAV {

inline constexpr std::int64_t TicksPerSecond = 8'820'000'000;

struct Seconds {
    explicit constexpr Seconds(double count) : count(count) {}
    double count;
};

class CTBase {
public:
    constexpr explicit operator std::int64_t() const { return m_ticks; }
    constexpr const std::int64_t& GetSamples() const { return m_ticks; }
    constexpr void SetSamples(const std::int64_t& samples) { m_ticks = samples; }

    double GetSeconds() const;
    void SetSeconds(double seconds);
    constexpr std::int64_t GetMilliseconds() const { return m_ticks / (TicksPerSecond / 1000); }
    constexpr std::int64_t Get100Nanoseconds() const { return m_ticks / (TicksPerSecond / 10'000'000); }
    constexpr void Set100Nanoseconds(std::int64_t steps) { m_ticks = Wrap(std::uint64_t(steps) * 882); }

    // Between ticks and units of a rate (frames, samples). Exact at the usual rates, where a begun unit does not count.
    std::int64_t GetSamplesAtRate(double rate) const;
    void SetSamplesAtRate(const std::int64_t& units, double rate);
    void SetToStandardRate(double rate);   // the value, a count of units, becomes ticks
    void SetFromStandardRate(double rate); // the value, ticks, becomes a count of units

    unsigned int GetHash() const;

protected:
    constexpr CTBase() = default;
    template<std::integral T>
    constexpr explicit CTBase(T ticks) : m_ticks(static_cast<std::int64_t>(ticks)) {}
    explicit CTBase(Seconds seconds) { SetSeconds(seconds.count); }

    // Sums go round at the ends of 64 bits, as whole numbers do.
    static constexpr std::int64_t Wrap(std::uint64_t value) { return static_cast<std::int64_t>(value); }
    static constexpr std::int64_t Sum(std::int64_t a, std::int64_t b) {
        return Wrap(std::uint64_t(a) + std::uint64_t(b));
    }
    static constexpr std::int64_t Difference(std::int64_t a, std::int64_t b) {
        return Wrap(std::uint64_t(a) - std::uint64_t(b));
    }

    std::int64_t m_ticks = 0;
};

template<class T>
concept TimeValue = std::derived_from<T, CTBase>;

class CTDur : public CTBase {
public:
    constexpr CTDur() = default;
    template<std::integral T>
    constexpr CTDur(T ticks) : CTBase(ticks) {}
    CTDur(Seconds seconds) : CTBase(seconds) {}
    CTDur(double) = delete; // ticks or seconds?
    constexpr explicit CTDur(const CTBase& other) : CTBase(other) {}

    constexpr CTDur& operator+=(CTDur other) { return m_ticks = Sum(m_ticks, other.m_ticks), *this; }
    constexpr CTDur& operator-=(CTDur other) { return m_ticks = Difference(m_ticks, other.m_ticks), *this; }
    constexpr CTDur operator-() const { return Difference(0, m_ticks); }

    friend constexpr CTDur operator+(CTDur a, CTDur b) { return a += b; }
    friend constexpr CTDur operator-(CTDur a, CTDur b) { return a -= b; }
};

class CTPos : public CTBase {
public:
    constexpr CTPos() = default;
    template<std::integral T>
    constexpr CTPos(T ticks) : CTBase(ticks) {}
    CTPos(Seconds seconds) : CTBase(seconds) {}
    CTPos(double) = delete; // ticks or seconds?
    constexpr explicit CTPos(const CTBase& other) : CTBase(other) {}

    constexpr CTPos& operator+=(CTDur by) { return m_ticks = Sum(m_ticks, by.GetSamples()), *this; }
    constexpr CTPos& operator-=(CTDur by) { return m_ticks = Difference(m_ticks, by.GetSamples()), *this; }
    constexpr CTPos& operator++() { return *this += CTDur(1); }
    constexpr CTPos& operator--() { return *this -= CTDur(1); }
    constexpr CTPos operator++(int) {
        const CTPos old = *this;
        return ++*this, old;
    }
    constexpr CTPos operator--(int) {
        const CTPos old = *this;
        return --*this, old;
    }
    constexpr CTPos operator-() const { return Difference(0, m_ticks); }

    friend constexpr CTPos operator+(CTPos a, CTDur b) { return a += b; }
    friend constexpr CTPos operator-(CTPos a, CTDur b) { return a -= b; }
    template<std::same_as<CTPos> P> // a template, so that "position - 1" means a duration of one tick
    friend constexpr CTDur operator-(CTPos a, P b) {
        return Difference(a.m_ticks, b.m_ticks);
    }
};

// Any two time values compare by their ticks; a whole number beside one counts as ticks.
template<TimeValue A, TimeValue B>
constexpr bool operator==(const A& a, const B& b) {
    return a.GetSamples() == b.GetSamples();
}
template<TimeValue A, TimeValue B>
constexpr std::strong_ordering operator<=>(const A& a, const B& b) {
    return a.GetSamples() <=> b.GetSamples();
}
template<TimeValue A, std::integral B>
constexpr bool operator==(const A& a, B b) {
    return a.GetSamples() == static_cast<std::int64_t>(b);
}
template<TimeValue A, std::integral B>
constexpr std::strong_ordering operator<=>(const A& a, B b) {
    return a.GetSamples() <=> static_cast<std::int64_t>(b);
}

double GetScaleToStandard(double rate);   // ticks in a unit of the rate; 1 for a rate of 0
double GetScaleFromStandard(double rate); // units of the rate in a tick; 1 for a rate of 0

// Frames of any rate, 23.976, 29.97 and 59.94 with their exact length. FrameAt(FrameStart(n)) is n.
std::int64_t FrameAt(CTPos position, double rate); // the frame that holds the position
CTPos FrameStart(std::int64_t frame, double rate);

CArchive& operator<<(CArchive&, const CTBase&);
CArchive& operator>>(CArchive&, CTBase&);

} // namespace OrvanAV
