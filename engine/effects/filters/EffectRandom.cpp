#include "engine/effects/filters/EffectRandom.h"

#include "engine/effects/filters/FilterOp.h"
#include "platform/base/Wait.h"

#include <array>
#include <atomic>

namespace OrvanAV::Effects {

namespace {

// From one state to a later one.
struct Leap {
    std::uint32_t factor = 1, summand = 0;

    constexpr std::uint32_t From(std::uint32_t state) const { return state * factor + summand; }
    constexpr Leap Then(const Leap& next) const { return {factor * next.factor, next.From(summand)}; }
};
constexpr Leap Step{1664525, 1013904223};

constexpr int ToNumber(std::uint32_t state) {
    return static_cast<int>(state >> 16 & 0x7FFF);
}

// With these no number has to wait for the one before it.
constexpr int AtOnce = 256;
constexpr auto Leaps = [] {
    std::array<Leap, AtOnce> leaps{Step};
    for (std::size_t i = 1; i < leaps.size(); ++i) {
        leaps[i] = leaps[i - 1].Then(Step);
    }
    return leaps;
}();

PIXEL_LOOP void FillFrom(std::uint32_t state, int* numbers, int count) {
    const Leap* const leaps = Leaps.data();
#pragma omp simd
    for (int i = 0; i < count; ++i) {
        numbers[i] = ToNumber(leaps[i].From(state));
    }
}

PIXEL_LOOP void AddNumbers(DWORD* pixels, const int* numbers, int strength, int count) {
    ForPixels(count, [=](int i) {
        const DWORD pixel = pixels[i];
        const int more = ((numbers[i] & 0x1FF) - 255) * strength >> 8;
        pixels[i] = WithColours(pixel, [=](int shift) { return ToByte(ByteAt(pixel, shift) + more); });
    });
}

} // namespace

// Effects add their time to the seed. Seeds that lay close together would give the same damage, only a little later.
std::uint32_t CEffectRandom::MakeSeed() {
    static std::atomic<std::uint32_t> next = GetTickCount();
    return next.fetch_add(0x9E3779B9);
}

int CEffectRandom::Next() {
    m_state = Step.From(m_state);
    return ToNumber(m_state);
}

double CEffectRandom::NextBetween(double least, double most) {
    const double unit = NextUnit();
    return (1 - unit) * least + unit * most;
}

int CEffectRandom::Poisson(double mean, int limit) {
    const double unit = NextUnit();
    double chance = std::exp(-mean), sum = chance;
    int count = 0;
    while (count < limit && unit >= sum) {
        chance *= mean / ++count;
        sum += chance;
    }
    return count;
}

void CEffectRandom::Fill(std::span<int> numbers) {
    while (!numbers.empty()) {
        const std::size_t count = std::min(numbers.size(), Leaps.size());
        FillFrom(m_state, numbers.data(), static_cast<int>(count));
        m_state = Leaps[count - 1].From(m_state);
        numbers = numbers.subspan(count);
    }
}

void CEffectRandom::Skip(std::uint64_t count) {
    for (Leap leap = Step; count > 0; count /= 2, leap = leap.Then(leap)) {
        m_state = count % 2 ? leap.From(m_state) : m_state;
    }
}

// Grains smaller than a pixel even each other out.
Grain::Grain(const CSize& frame, std::uint32_t seed, int strength, double size)
    : m_pattern(RoundWithin(frame.cx / std::max(size, 1.0), INT_MAX),
                RoundWithin(frame.cy / std::max(size, 1.0), INT_MAX)),
      m_seed(seed), m_strength(RoundWithin(strength * std::min(size, 1.0), 1 << 22)), m_size(size > 1 ? size : 1) {}

void Grain::GetNumbers(std::span<int> numbers, const CPoint& first) const {
    const auto wrapped = [](int at, int length) { return (at % length + length) % length; };
    for (int column = wrapped(first.x, m_pattern.cx); !numbers.empty(); column = 0) {
        const std::size_t count = std::min<std::size_t>(numbers.size(), m_pattern.cx - column);
        CEffectRandom random(m_seed);
        random.Skip(static_cast<std::uint64_t>(std::int64_t{wrapped(first.y, m_pattern.cy)} * m_pattern.cx + column));
        random.Fill(numbers.first(count));
        numbers = numbers.subspan(count);
    }
}

void Grain::AddTo(DWORD* pixels, const CPoint& place, int count) const {
    if (m_strength == 0 || m_pattern.cx <= 0 || m_pattern.cy <= 0) {
        return;
    }
    const double perPixel = 1 / m_size;
    const auto grainAt = [=](int at) { return static_cast<int>(std::floor(at * perPixel)); };
    const int first = grainAt(place.x);
    thread_local std::vector<int> numbers;
    numbers.resize(static_cast<std::size_t>(count) + 1);
    GetNumbers(numbers, {first, grainAt(place.y)});
    for (int i = count - 1; i > 0 && m_size > 1; --i) {
        numbers[i] = numbers[grainAt(place.x + i) - first];
    }
    AddNumbers(pixels, numbers.data(), m_strength, count);
}

} // namespace OrvanAV::Effects
