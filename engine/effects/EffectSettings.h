#pragma once

// What effects need beside the settings of all parameter sets.

#include "engine/foundation/Rounding.h"
#include "engine/parameters/Settings.h"
#include "platform/kernel/Colours.h"

#include <array>

namespace OrvanAV::Effects {

using Kernel::TweenColour;

// A whole number that goes through those between two keys.
template<std::integral T>
class WholeSetting : public Setting<T> {
public:
    using Setting<T>::Setting;
    void Tween(const Setting<T>& from, const Setting<T>& to, double progress) {
        using Limits = std::numeric_limits<T>;
        const std::int64_t between = RoundHalfUp(TweenNumber(from.Get(), to.Get(), progress));
        this->Set(static_cast<T>(std::clamp<std::int64_t>(between, Limits::min(), Limits::max())));
    }
};

class ColourSetting : public Setting<COLORREF> {
public:
    using Setting::Setting;
    void Tween(const Setting& from, const Setting& to, double progress) {
        Set(TweenColour(progress, from.Get(), to.Get()));
    }
};

// Two parts of the whole, the lower one never above the higher one: the one that is set pushes the other along.
class RangeSetting {
public:
    double GetLow() const { return m_low.Get(); }
    double GetHigh() const { return m_high.Get(); }
    void SetLow(double low) {
        m_low.Set(low);
        m_high.Set(std::max(GetLow(), GetHigh()));
    }
    void SetHigh(double high) {
        m_high.Set(high);
        m_low.Set(std::min(GetLow(), GetHigh()));
    }

    bool operator==(const RangeSetting&) const = default;
    void Tween(const RangeSetting& from, const RangeSetting& to, double progress) {
        SetLow(TweenNumber(from.GetLow(), to.GetLow(), progress));
        SetHigh(TweenNumber(from.GetHigh(), to.GetHigh(), progress));
    }
    void Serialize(CArchive& archive) {
        m_low.Serialize(archive);
        m_high.Serialize(archive);
    }

private:
    Setting<double> m_low{0, 0, 1}, m_high{1, 0, 1};
};

// Several settings of one kind, as for each channel.
template<class One, std::size_t count>
struct SettingArray : std::array<One, count> {
    void Tween(const SettingArray& from, const SettingArray& to, double progress) {
        for (std::size_t i = 0; i < count; ++i) {
            (*this)[i].Tween(from[i], to[i], progress);
        }
    }
    void Serialize(CArchive& archive) {
        for (One& one : *this) {
            one.Serialize(archive);
        }
    }
};

// Beside the functions of each effect: films can hold it.
#define ENTER_EFFECT(Name) const Persist::Class<Name> entered##Name{"class OrvanAV::Effects::" #Name, #Name};

} // namespace OrvanAV::Effects
