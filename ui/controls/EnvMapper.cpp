#include "ui/controls/EnvMapper.h"

#include "engine/foundation/Gain.h"
#include "platform/base/DecimalSign.h"
#include "platform/base/Resources.h"
#include "ui/program/AppAttributesMgr.h"
#include "ui/program/Program.h"

#include <algorithm>
#include <cmath>

namespace {

enum : UINT { MinusInfinity = 240, Decibels, Centre, Left, Right, Enabled = 720, Mute };

constexpr Resources::Text Texts[] = {
    {MinusInfinity, u"-Inf"}, {Decibels, u"%.1f dB"}, {Centre, u"Centre"}, {Left, u"Left"},
    {Right, u"Right"},        {Enabled, u"Enabled"},  {Mute, u"Mute"},
};
const Resources::Add addTexts(Texts);

CString Formatted(const char16_t* pattern, double value) {
    const WithDecimalSign sign;
    CString text;
    text.Format(pattern, value);
    return text;
}

double RoundHalfUp(double value) {
    return std::floor(value + 0.5);
}

} // namespace

double LinearEnvMapper::Clamp(double value) const {
    return std::clamp(value, m_low, std::max(m_low, m_high));
}
CString LinearEnvMapper::Format(double value) const {
    return Formatted(u"%.3f", value);
}

VolumeEnvMapper::VolumeEnvMapper()
    : LinearEnvMapper(-1, OrvanAV::dB20ToFaderPosSafe(GetAppAttributesMgr().GetInt(u"Max dB"))) {}
CString VolumeEnvMapper::Format(double value) const {
    return value == -1 ? LoadResourceString(MinusInfinity)
                       : Formatted(LoadResourceString(Decibels), OrvanAV::FaderPosTodB20Safe(value));
}

CString PanEnvMapper::Format(double value) const {
    if (std::fabs(value) <= 1e-6) {
        return LoadResourceString(Centre);
    }
    CString text;
    text.Format(u"%d%% ", static_cast<int>(std::fabs(value) * 100 + 1e-6)); // 0.29 * 100 is just below 29
    return text + LoadResourceString(value < 0 ? Left : Right);
}

CString OpacityEnvMapper::Format(double value) const {
    return Formatted(u"%.1f%%", value * 100);
}

double MuteEnvMapper::FromNormal(double height) const {
    return RoundHalfUp(m_base + height);
}
double MuteEnvMapper::DeltaFromNormal(double height) const {
    return RoundHalfUp(height);
}
double MuteEnvMapper::Clamp(double value) const {
    return std::clamp(value, m_base, m_base + 1);
}
CString MuteEnvMapper::Format(double value) const {
    return LoadResourceString(std::fabs(value - m_base - 1) <= 1e-6 ? Enabled : Mute);
}
