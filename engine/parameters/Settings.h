#pragma once

// Parameter sets that are a few numbers and choices. The class names them; copying, comparing, tweening and storing
// follow from that:
//
//   class CWipeParams : public WithSettings<CWipeParams, CCompositorParams> {
//       SETTING(double, Feather, 0, 0, 100)  GetFeather, SetFeather: 0 at first, and kept within 0 and 100
//       SWITCH(Reverse, false)               IsReverse, SetReverse
//       STORED(m_Feather, m_Reverse)         in this order, for ever
//   };
//
// Films hold these sets. A class that gets one more setting says from which version of its records on, counted from 10;
// older films leave it at its start:
//
//       SETTING_SINCE(11, double, Softness, 0, 0, 1)
//       STORED(m_Feather, m_Reverse, m_Softness)
//
// Between two keys, real numbers run evenly; all else changes half way.

#include "engine/parameters/Params.h"
#include "platform/common/ArchiveHelpers.h"

#include <limits>
#include <tuple>

namespace OrvanAV {

constexpr std::int32_t FirstSchema = 10;

template<class T, std::int32_t SinceSchema = FirstSchema>
class Setting {
public:
    static constexpr std::int32_t Since = SinceSchema;

    constexpr Setting(T start, T least = std::numeric_limits<T>::lowest(), T most = std::numeric_limits<T>::max())
        : m_value(start), m_least(least), m_most(most) {}

    T Get() const { return m_value; }
    void Set(T value) { m_value = value >= m_least ? std::min(value, m_most) : m_least; } // also what is no number

    bool operator==(const Setting& other) const {
        if constexpr (std::is_floating_point_v<T>) {
            return std::abs(m_value - other.m_value) <= 1e-6;
        } else {
            return m_value == other.m_value;
        }
    }
    void Tween(const Setting& from, const Setting& to, double progress) {
        if constexpr (std::is_floating_point_v<T>) {
            Set(TweenNumber(from.m_value, to.m_value, progress));
        }
    }
    void Serialize(CArchive& archive) {
        T value = m_value;
        OCFF::SerializeAs<std::conditional_t<std::is_enum_v<T>, std::int32_t, T>>(archive, value);
        if (archive.IsLoading()) {
            Set(value);
        }
    }

private:
    T m_value, m_least, m_most;
};

#define NAMED_SETTING_(schema, Type, getter, Name, ...)                                                                \
public:                                                                                                                \
    Type getter() const {                                                                                              \
        return m_##Name.Get();                                                                                         \
    }                                                                                                                  \
    void Set##Name(Type value) {                                                                                       \
        m_##Name.Set(value);                                                                                           \
    }                                                                                                                  \
                                                                                                                       \
private:                                                                                                               \
    Setting<Type, schema> m_##Name{__VA_ARGS__};
#define SETTING_SINCE(schema, Type, Name, ...) NAMED_SETTING_(schema, Type, Get##Name, Name, __VA_ARGS__)
#define SWITCH_SINCE(schema, Name, start) NAMED_SETTING_(schema, bool, Is##Name, Name, start)
#define SETTING(Type, Name, ...) SETTING_SINCE(OrvanAV::FirstSchema, Type, Name, __VA_ARGS__)
#define SWITCH(Name, start) SWITCH_SINCE(OrvanAV::FirstSchema, Name, start)
#define STORED(...)                                                                                                    \
public:                                                                                                                \
    auto GetSettings() {                                                                                               \
        return std::tie(__VA_ARGS__);                                                                                  \
    }                                                                                                                  \
    auto GetSettings() const {                                                                                         \
        return std::tie(__VA_ARGS__);                                                                                  \
    }

template<class Self, class Base>
class WithSettings : public Base {
public:
    static std::tuple<> GetSettings() { return {}; } // of a class that adds none to those of its base

    WithSettings* Clone() const override { return new Self(AsSelf(*this)); }

    bool IsEqual(const CParams& other) const override {
        return Base::IsEqual(other) && AsSelf(*this).GetSettings() == AsSelf(other).GetSettings();
    }

    using Tweened = decltype(std::declval<Base&>().TweenParams(0, nullptr));
    Tweened TweenParams(double progress, const CParams* other) const override {
        if (!other || typeid(*other) != typeid(*this)) {
            return Base::TweenParams(progress, other); // a family may know the way between its classes
        }
        CParams* const tweened = Base::TweenParams(progress, other);
        auto* const between = static_cast<Self*>(tweened ? tweened : (progress < 0.5 ? this : other)->Clone());
        const auto from = AsSelf(*this).GetSettings(), to = AsSelf(*other).GetSettings();
        [&]<std::size_t... i>(std::index_sequence<i...>) {
            (std::get<i>(between->GetSettings()).Tween(std::get<i>(from), std::get<i>(to), progress), ...);
        }
        (std::make_index_sequence<std::tuple_size_v<decltype(from)>>());
        return between;
    }

    void Serialize(CArchive& archive) override {
        std::apply(
            [&](auto&... settings) {
                std::int32_t schema = std::max({FirstSchema, GetSchema(settings)...});
                OCFF::SerializeSchema(archive, schema);
                Base::Serialize(archive);
                ((GetSchema(settings) <= schema ? settings.Serialize(archive) : void()), ...);
            },
            static_cast<Self&>(*this).GetSettings());
    }

private:
    template<class T>
    static constexpr std::int32_t GetSchema(const T&) {
        if constexpr (requires { T::Since; }) {
            return T::Since;
        } else {
            return FirstSchema; // several values with a class of their own
        }
    }
    static const Self& AsSelf(const CParams& params) { return static_cast<const Self&>(params); }
};

} // namespace OrvanAV
