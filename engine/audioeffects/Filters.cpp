#include "engine/audioeffects/Filters.h"

#include "engine/audioeffects/EffectClasses.h"

namespace OrvanAV::Effects::Audio {

namespace {

ENTER_AUDIO_EFFECT(CLowPassParams)
ENTER_AUDIO_EFFECT(CHighPassParams)
ENTER_AUDIO_EFFECT(CBandPassParams)
ENTER_AUDIO_EFFECT(CBandRejectParams)
ENTER_AUDIO_EFFECT(CBassParams)
ENTER_AUDIO_EFFECT(CTrebleParams)

Stages Pass(Side side, double ratio) {
    return DesignStages(ratio, side, 0.5, 6);
}

} // namespace

void FrequencySetting::Tween(const Setting& from, const Setting& to, double progress) {
    const auto octave = [](const Setting& frequency) {
        return std::log2(std::max(frequency.Get(), 1.0));
    }; // 0 has none
    Set(from == to ? from.Get() : std::exp2(TweenNumber(octave(from), octave(to), progress)));
}

FilterDesign CLowPassParams::GetFilterStages(int sampleRate) const {
    return {Pass(Side::Low, GetFrequency() / sampleRate)};
}

FilterDesign CHighPassParams::GetFilterStages(int sampleRate) const {
    return {Pass(Side::High, GetFrequency() / sampleRate)};
}

FilterDesign CBandPassParams::GetFilterStages(int sampleRate) const {
    const double low = GetLowFrequency() / sampleRate, high = GetHighFrequency() / sampleRate;
    Stages stages = low >= LowestRatio ? Pass(Side::High, low) : Stages();
    if (high <= HighestRatio) {
        std::ranges::copy(Pass(Side::Low, high), std::back_inserter(stages));
    }
    return {stages};
}

bool CBandRejectParams::IsIdentity(int sampleRate) const {
    return (GetHighFrequency() - GetLowFrequency()) / sampleRate < LowestRatio;
}

FilterDesign CBandRejectParams::GetFilterStages(int sampleRate) const {
    FilterDesign sides;
    if (const double low = GetLowFrequency() / sampleRate; low >= LowestRatio) {
        sides.push_back(Pass(Side::Low, low));
    }
    if (const double high = GetHighFrequency() / sampleRate; high <= HighestRatio) {
        sides.push_back(Pass(Side::High, high));
    }
    return sides;
}

} // namespace OrvanAV::Effects::Audio
