#pragma once

// Effects that change how loud a sound's pitches are. Frequencies are in hertz.

#include "engine/audioeffects/RecursiveFilter.h"
#include "engine/parameters/Settings.h"

namespace OrvanAV::Effects::Audio {

// Between two keys it runs evenly through the octaves.
class FrequencySetting : public Setting<double> {
public:
    FrequencySetting(double start) : Setting(start, 0, 1e6) {}
    void Tween(const Setting& from, const Setting& to, double progress);
};

// The edges of a band: the one that is set pushes the other along.
#define BAND_SETTINGS(low, high)                                                                                       \
    FrequencySetting m_low{low}, m_high{high};                                                                         \
    STORED(m_low, m_high)                                                                                              \
    double GetLowFrequency() const {                                                                                   \
        return m_low.Get();                                                                                            \
    }                                                                                                                  \
    double GetHighFrequency() const {                                                                                  \
        return m_high.Get();                                                                                           \
    }                                                                                                                  \
    void SetLowFrequency(double edge) {                                                                                \
        m_low.Set(edge), m_high.Set(std::max(edge, m_high.Get()));                                                     \
    }                                                                                                                  \
    void SetHighFrequency(double edge) {                                                                               \
        m_high.Set(edge), m_low.Set(std::min(edge, m_low.Get()));                                                      \
    }

#define FREQUENCY_SETTING(start)                                                                                       \
    FrequencySetting m_frequency{start};                                                                               \
                                                                                                                       \
public:                                                                                                                \
    double GetFrequency() const {                                                                                      \
        return m_frequency.Get();                                                                                      \
    }                                                                                                                  \
    void SetFrequency(double frequency) {                                                                              \
        m_frequency.Set(frequency);                                                                                    \
    }

class CLowPassParams : public WithSettings<CLowPassParams, CRecursiveFilterParams> {
    FREQUENCY_SETTING(24'000)
    STORED(m_frequency)
    bool IsIdentity(int sampleRate) const override { return GetFrequency() / sampleRate > HighestRatio; }
    FilterDesign GetFilterStages(int sampleRate) const override;
};

class CHighPassParams : public WithSettings<CHighPassParams, CRecursiveFilterParams> {
    FREQUENCY_SETTING(0)
    STORED(m_frequency)
    bool IsIdentity(int sampleRate) const override { return GetFrequency() / sampleRate < LowestRatio; }
    FilterDesign GetFilterStages(int sampleRate) const override;
};

class CBandPassParams : public WithSettings<CBandPassParams, CRecursiveFilterParams> {
    BAND_SETTINGS(0, 24'000)
    bool IsIdentity(int sampleRate) const override { return GetFilterStages(sampleRate).front().empty(); }
    FilterDesign GetFilterStages(int sampleRate) const override;
};

class CBandRejectParams : public WithSettings<CBandRejectParams, CRecursiveFilterParams> {
    BAND_SETTINGS(0, 0)
    bool IsIdentity(int sampleRate) const override;
    FilterDesign GetFilterStages(int sampleRate) const override;
};

// Raises or lowers one side of a frequency, by the position of a fader.
template<class Self, Side side>
class ShelfParams : public WithSettings<Self, CRecursiveFilterParams> {
    FREQUENCY_SETTING(880)
    SETTING(double, Gain, 0, -1, 1)
    STORED(m_frequency, m_Gain)
    bool IsIdentity(int sampleRate) const override {
        return GetFrequency() / sampleRate < LowestRatio || m_Gain == 0.0;
    }
    FilterDesign GetFilterStages(int sampleRate) const override {
        return {{DesignShelf(GetFrequency() / sampleRate, side, FaderPosTodB20Safe(GetGain()))}};
    }
};
class CBassParams : public ShelfParams<CBassParams, Side::Low> {};
class CTrebleParams : public ShelfParams<CTrebleParams, Side::High> {};

#undef BAND_SETTINGS
#undef FREQUENCY_SETTING

} // namespace OrvanAV::Effects::Audio
