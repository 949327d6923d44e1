#include "engine/foundation/TimeBase.h"

#include "engine/foundation/Double128.h"
#include "platform/base/Archive.h"
#include "platform/kernel/Hash.h"

namespace OrvanAV {
namespace {

constexpr double SecondsPerTick = 1.1337868480725624e-10;

// So many units last exactly so many ticks.
struct Ratio {
    std::int64_t units;
    std::int64_t ticks;
};

struct StandardRate {
    double rate;
    Ratio ratio;
};

constexpr StandardRate StandardRates[] = {
    {23.976, {24'000, 1001 * TicksPerSecond}}, {25, {1, TicksPerSecond / 25}},
    {29.97, {30'000, 1001 * TicksPerSecond}},  {59.94, {60'000, 1001 * TicksPerSecond}},
    {1'000, {1, TicksPerSecond / 1'000}},      {8'000, {1, TicksPerSecond / 8'000}},
    {11'025, {1, TicksPerSecond / 11'025}},    {22'050, {1, TicksPerSecond / 22'050}},
    {44'100, {1, TicksPerSecond / 44'100}},    {48'000, {1, TicksPerSecond / 48'000}},
    {96'000, {1, TicksPerSecond / 96'000}},    {10'000'000, {1, TicksPerSecond / 10'000'000}},
};

const StandardRate* FindStandardRate(double rate) {
    for (const StandardRate& row : StandardRates) {
        if (std::fabs(row.rate - rate) <= 0.001) {
            return &row;
        }
    }
    return nullptr;
}

std::int64_t Saturate(__int128 value) {
    using Limits = std::numeric_limits<std::int64_t>;
    return value > Limits::max() ? Limits::max() : value < Limits::min() ? Limits::min() : std::int64_t(value);
}

// value * by / over, towards zero.
std::int64_t Scale(std::int64_t value, std::int64_t by, std::int64_t over) {
    return Saturate(__int128(value) * by / over);
}

// The exact length of a picture rate's frames: whole rates, those that run slower by 1000/1001, and any other to a
// millionth.
Ratio FrameRatio(double rate) {
    const double nominal = std::ceil(rate);
    if (nominal >= 1 && std::fabs(nominal * 1000 / 1001 - rate) <= 0.001) {
        return {static_cast<std::int64_t>(nominal) * 1000, 1001 * TicksPerSecond};
    }
    return {std::max<std::int64_t>(RoundNearest(rate * 1'000'000), 1), 1'000'000 * TicksPerSecond};
}

__int128 FloorDivide(__int128 a, __int128 b) {
    return a / b - (a % b != 0 && a < 0);
}

} // namespace

double CTBase::GetSeconds() const {
    return static_cast<double>(m_ticks) * SecondsPerTick;
}
void CTBase::SetSeconds(double seconds) {
    m_ticks = RoundHalfUp(seconds * static_cast<double>(TicksPerSecond));
}

std::int64_t CTBase::GetSamplesAtRate(double rate) const {
    if (const StandardRate* row = FindStandardRate(rate)) {
        return Scale(m_ticks, row->ratio.units, row->ratio.ticks);
    }
    return RoundNearest(rate * SecondsPerTick * static_cast<double>(m_ticks));
}

void CTBase::SetSamplesAtRate(const std::int64_t& units, double rate) {
    if (const StandardRate* row = FindStandardRate(rate)) {
        m_ticks = Scale(units, row->ratio.ticks, row->ratio.units);
    } else {
        m_ticks = RoundNearest(static_cast<double>(TicksPerSecond) / rate * static_cast<double>(units));
    }
}

void CTBase::SetToStandardRate(double rate) {
    if (const StandardRate* row = FindStandardRate(rate)) {
        m_ticks = Scale(m_ticks, row->ratio.ticks, row->ratio.units);
    } else if (std::fabs(rate) > 0.000001) {
        m_ticks = (CDouble128(TicksPerSecond) / CDouble128(rate) * CDouble128(m_ticks)).Round();
    }
}

void CTBase::SetFromStandardRate(double rate) {
    if (const StandardRate* row = FindStandardRate(rate)) {
        m_ticks = Scale(m_ticks, row->ratio.units, row->ratio.ticks);
    } else if (std::fabs(rate) > 0.000001) {
        m_ticks = (CDouble128(rate) * CDouble128(SecondsPerTick) * CDouble128(m_ticks)).Round();
    }
}

unsigned int CTBase::GetHash() const {
    return Kernel::GetHash(m_ticks);
}

CArchive& operator<<(CArchive& archive, const CTBase& time) {
    return archive << std::int32_t{1} << time.GetSamples();
}
CArchive& operator>>(CArchive& archive, CTBase& time) {
    std::int32_t version;
    std::int64_t ticks;
    archive >> version >> ticks;
    time.SetSamples(ticks);
    return archive;
}

double GetScaleToStandard(double rate) {
    if (const StandardRate* row = FindStandardRate(rate)) {
        return static_cast<double>(row->ratio.ticks / row->ratio.units);
    }
    return std::fabs(rate) <= 0.000001 ? 1 : double(CDouble128(TicksPerSecond) / CDouble128(rate));
}

double GetScaleFromStandard(double rate) {
    if (const StandardRate* row = FindStandardRate(rate)) {
        rate = row->rate;
    }
    return std::fabs(rate) <= 0.000001 ? 1 : rate * SecondsPerTick;
}

std::int64_t FrameAt(CTPos position, double rate) {
    const Ratio frames = FrameRatio(rate);
    return Saturate(FloorDivide(__int128(position.GetSamples()) * frames.units, frames.ticks));
}

CTPos FrameStart(std::int64_t frame, double rate) {
    const Ratio frames = FrameRatio(rate);
    return Saturate(-FloorDivide(-(__int128(frame) * frames.ticks), frames.units)); // the first tick inside the frame
}

} // namespace OrvanAV
