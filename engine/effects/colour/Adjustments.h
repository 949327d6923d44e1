#pragma once

// Effects that work out each pixel's new colour from all three channels.

#include "engine/effects/EffectSettings.h"
#include "engine/effects/colour/ColourMapParams.h"

namespace OrvanAV::Effects {

// Each channel becomes a sum of hundredths of all three and of white.
class CChannelMixerParams : public WithSettings<CChannelMixerParams, CPixelParams> {
    struct Percentage : WholeSetting<std::int32_t> {
        Percentage() : WholeSetting(0, -100'000, 100'000) {} // their sums fit into 32 bits
    };
    SettingArray<SettingArray<Percentage, 4>, 3> m_percentages;
    STORED(m_percentages)

    enum Channel { Blue, Green, Red, Constant };
    CChannelMixerParams();
    int GetPercentage(int output, int input) const { return m_percentages[output][input].Get(); }
    void SetPercentage(int output, int input, int value) { m_percentages[output][input].Set(value); }

    CParamsTarget* CreateTarget() const override;
    bool SetIntoTarget(CParamsTarget* target) const override;
    bool IsIdentity() const override { return *this == CChannelMixerParams(); }
};

class CGreyscaleParams : public WithSettings<CGreyscaleParams, CPixelParams> {
    SETTING(double, Blend, 0, 0, 1)
    STORED(m_Blend)
    CParamsTarget* CreateTarget() const override;
    bool SetIntoTarget(CParamsTarget* target) const override;
    bool IsIdentity() const override;
    CEffectParams* Mix(double weight) const override;
};

// Each is added to the pixel's own. A hue of 1 is half a turn.
class CHSLParams : public WithSettings<CHSLParams, CPixelParams> {
    SETTING(double, Hue, 0)
    SETTING(double, Saturation, 0, -1, 1)
    SETTING(double, Lightness, 0, -1, 1)
    STORED(m_Hue, m_Saturation, m_Lightness)
    CParamsTarget* CreateTarget() const override;
    bool SetIntoTarget(CParamsTarget* target) const override;
    bool IsIdentity() const override;
    CEffectParams* Mix(double weight) const override;
};

} // namespace OrvanAV::Effects
