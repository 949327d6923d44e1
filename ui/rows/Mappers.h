#pragma once

// A mapper turns a value of the model into what a control holds, a text or the position of a slider, and back.

#include "engine/foundation/TimeBase.h"
#include "platform/base/String.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <memory>
#include <type_traits>

template<class Model, class Control>
class CMapper {
public:
    virtual ~CMapper() = default;
    virtual Control ToControl(const Model& value) const = 0;
    virtual Model ToModel(const Control& value) const = 0;
    virtual bool IsValue(const Control&) const { return true; } // false for what only a user can write: "", "abc"
};
using TextMapper = CMapper<double, CString>;
using SliderMapper = CMapper<double, int>;

// As a whole number: the nearest that the type has, halves upward.
template<class T>
T NumberAs(double value) {
    if constexpr (std::is_integral_v<T>) {
        constexpr double least = std::max<double>(std::numeric_limits<T>::min(), -0x1p53);
        constexpr double most = std::min<double>(std::numeric_limits<T>::max(), 0x1p53);
        const double down = std::isnan(value) ? 0 : std::floor(value);
        return static_cast<T>(std::clamp(value - down >= 0.5 ? down + 1 : down, least, most));
    } else {
        return static_cast<T>(value);
    }
}

template<class Model, class Control>
class CLinearMapper : public CMapper<Model, Control> {
public:
    explicit CLinearMapper(double scale, double offset = 0) : m_scale(scale), m_offset(offset) {}
    Control ToControl(const Model& value) const override { return NumberAs<Control>(m_scale * value + m_offset); }
    Model ToModel(const Control& value) const override { return NumberAs<Model>((value - m_offset) / m_scale); }

private:
    const double m_scale, m_offset;
};

// Two mappers, one after the other.
template<class Model, class Via, class Control>
class CViaMapper : public CMapper<Model, Control> {
public:
    CViaMapper(std::unique_ptr<CMapper<Model, Via>> first, std::unique_ptr<CMapper<Via, Control>> second)
        : m_first(std::move(first)), m_second(std::move(second)) {}
    Control ToControl(const Model& value) const override { return m_second->ToControl(m_first->ToControl(value)); }
    Model ToModel(const Control& value) const override { return m_first->ToModel(m_second->ToModel(value)); }
    bool IsValue(const Control& value) const override { return m_second->IsValue(value); }

private:
    const std::unique_ptr<CMapper<Model, Via>> m_first;
    const std::unique_ptr<CMapper<Via, Control>> m_second;
};

// A number between two bounds, in a format such as "%.1lf%%". It reads the number that a text begins with.
class CStringMapper : public TextMapper {
public:
    CStringMapper(double low, double high, const CString& format = {}) : m_low(low), m_high(high), m_format(format) {}
    CString ToControl(const double& value) const override;
    double ToModel(const CString& text) const override;
    bool IsValue(const CString& text) const override;

protected:
    double Clamp(double value) const;
    static double Read(const CString& text);

private:
    const double m_low, m_high;
    const CString m_format;
};

// Any number, with three decimals.
class CDoubleMapper : public CStringMapper {
public:
    CDoubleMapper() : CStringMapper(-1e100, 1e100, u"%.3f") {}
};

// From -100, "100% Left", to 100.
class CPanMapper : public CStringMapper {
public:
    CPanMapper() : CStringMapper(-100, 100) {}
    CString ToControl(const double& percent) const override;
    double ToModel(const CString& text) const override;
    bool IsValue(const CString& text) const override { return !text.IsEmpty(); } // "Centre"
};

// The position of a fader, in decibels.
class CGainMapper : public CStringMapper {
public:
    explicit CGainMapper(double high) : CStringMapper(-1, high) {}
    CGainMapper(double low, double high) : CStringMapper(low, high) {}
    CString ToControl(const double& position) const override;
    double ToModel(const CString& text) const override;
    bool IsValue(const CString& text) const override;
};

// In the unit of the ruler.
class CTimeStringMapper : public CMapper<OrvanAV::CTPos, CString> {
public:
    CString ToControl(const OrvanAV::CTPos& time) const override;
    OrvanAV::CTPos ToModel(const CString& text) const override;
    bool IsValue(const CString& text) const override;
};
