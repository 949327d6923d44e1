#pragma once

#include "engine/effects/EffectParams.h"
#include "engine/effects/EffectSettings.h"

namespace OrvanAV {

enum class Channel : std::int32_t { Luminance, Red, Green, Blue, Alpha };

namespace Effects {

// Makes a picture white, and as opaque as one of its channels was strong: a range of that is stretched to one of alpha.
// It cannot wait until its picture has been turned: it would fill the corners around that.
class CMaskParams : public WithSettings<CMaskParams, CEffectParams> {
    RangeSetting m_in, m_out;
    SETTING(bool, Invert, false)
    SETTING(Channel, Channel, Channel::Luminance, Channel::Luminance, Channel::Alpha)
    STORED(m_in, m_out, m_Invert, m_Channel)

    double GetLowIn() const { return m_in.GetLow(); }
    double GetHighIn() const { return m_in.GetHigh(); }
    double GetLowOut() const { return m_out.GetLow(); }
    double GetHighOut() const { return m_out.GetHigh(); }
    void SetLowIn(double value) { m_in.SetLow(value); }
    void SetHighIn(double value) { m_in.SetHigh(value); }
    void SetLowOut(double value) { m_out.SetLow(value); }
    void SetHighOut(double value) { m_out.SetHigh(value); }

    CParamsTarget* CreateTarget() const override;
    bool SetIntoTarget(CParamsTarget* target) const override;
    bool ChangesOpacity() const override { return true; }
    bool UsesVerticalCoherence() const override { return false; }
};

} // namespace Effects
} // namespace OrvanAV
