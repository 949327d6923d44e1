#include "platform/raster/LayerEffects.h"

#include "platform/common/ArchiveHelpers.h"

#include <numbers>

IMPLEMENT_SERIAL(CLayerEffects, CObject, 1 | CRuntimeClass::Versionable)

namespace {

using Value = CLayerEffect::Value;

std::vector<Value> Joined(std::vector<Value> values, std::initializer_list<Value> more) {
    values.insert(values.end(), more);
    return values;
}

// Numbers and colours wander; what has no middle changes half way.
template<class T>
void Tween(T& value, const T& to, const OCInterpolater& at) {
    if constexpr (std::is_same_v<T, double> || std::is_same_v<T, std::int32_t>) {
        value = at.Interpolate(value, to);
    } else if constexpr (std::is_same_v<T, COLORREF>) {
        value = RGB(at.Interpolate(GetRValue(value), GetRValue(to)), at.Interpolate(GetGValue(value), GetGValue(to)),
                    at.Interpolate(GetBValue(value), GetBValue(to)));
    } else if (at.GetPosition() >= 0.5) {
        value = to;
    }
}

// Of two lists of the same kinds.
template<class List>
bool AreEqual(const List& a, const List& b) {
    return std::ranges::equal(a, b, [](const auto& first, const auto& second) {
        return std::visit([&](auto* value) { return *value == *std::get<decltype(value)>(second); }, first);
    });
}
template<class List>
void TweenAll(const List& values, const List& targets, const OCInterpolater& at) {
    for (std::size_t i = 0; i < values.size(); ++i) {
        std::visit([&](auto* value) { Tween(*value, *std::get<decltype(value)>(targets[i]), at); }, values[i]);
    }
}

std::unique_ptr<CLayerEffect> GetInvisible(const CLayerEffect& effect) {
    std::unique_ptr<CLayerEffect> result = effect.Clone();
    result->SetPrimaryOpacity(0);
    if (auto* const lighting = dynamic_cast<CLightingEffect*>(result.get())) {
        lighting->SetSecondaryOpacity(0);
    } else if (effect.GetType() == Effect::Blur || effect.GetType() == Effect::Source) { // they have no opacity
        static_cast<CBlurredAlphaEffect&>(*result).SetRadius(0);
    }
    return result;
}

std::unique_ptr<CLayerEffect> MakeEffect(Effect::Type type) {
    switch (type) {
    case Effect::OuterShadow:
    case Effect::InnerShadow:
        return std::make_unique<CShadowEffect>(type);
    case Effect::OuterGlow:
        return std::make_unique<CGlowEffect>(type);
    case Effect::InnerGlow:
        return std::make_unique<CInnerGlowEffect>();
    case Effect::BevelEmboss:
        return std::make_unique<CBevelEmbossEffect>();
    case Effect::PhongBevel:
        return std::make_unique<CPhongBevelEffect>();
    case Effect::ColourFill:
        return std::make_unique<CColourFillEffect>();
    case Effect::Blur:
    case Effect::Source:
        return std::make_unique<CBlurredAlphaEffect>(type);
    default:
        return std::make_unique<CLayerEffect>(type);
    }
}

} // namespace

// --- The effects' values -------------------------------------------------------------------------------------------
std::vector<Value> CBlurredAlphaEffect::GetValues() {
    return Joined(CLayerEffect::GetValues(), {&m_radius, &m_intensity});
}

CShadowEffect::CShadowEffect(Effect::Type type) : CBlurredAlphaEffect(type), m_angle(std::numbers::pi / 4) {
    SetPrimaryBlendMode(BlendMode::Multiply);
    SetPrimaryOpacity(192);
}
std::vector<Value> CShadowEffect::GetValues() {
    return Joined(CBlurredAlphaEffect::GetValues(), {&m_angle, &m_distance});
}

CGlowEffect::CGlowEffect(Effect::Type type) : CBlurredAlphaEffect(type) {
    SetPrimaryColour(RGB(190, 250, 250));
    SetPrimaryBlendMode(BlendMode::Screen);
    SetPrimaryOpacity(192);
}
std::vector<Value> CInnerGlowEffect::GetValues() {
    return Joined(CGlowEffect::GetValues(), {&m_edge});
}

CLightingEffect::CLightingEffect(Effect::Type type) : CLayerEffect(type) {
    SetPrimaryBlendMode(BlendMode::Multiply);
    SetPrimaryOpacity(192);
}
std::vector<Value> CLightingEffect::GetValues() {
    return Joined(CLayerEffect::GetValues(),
                  {&m_heightRadius, &m_gradRadius, &m_depth, &m_secondaryOpacity, &m_secondaryMode, &m_lightingBlur});
}

CBevelEmbossEffect::CBevelEmbossEffect(Effect::Type type) : CLightingEffect(type), m_angle(std::numbers::pi / 4) {}
std::vector<Value> CBevelEmbossEffect::GetValues() {
    return Joined(CLightingEffect::GetValues(), {&m_bevelType, &m_angle, &m_elevation, &m_invert, &m_secondaryColour});
}
std::vector<Value> CPhongBevelEffect::GetValues() {
    return Joined(CBevelEmbossEffect::GetValues(), {&m_changesOpacity});
}

// --- The set -------------------------------------------------------------------------------------------------------
CLayerEffects::CLayerEffects() {
    for (std::size_t i = 0; i < m_effects.size(); ++i) {
        m_effects[i] = MakeEffect(static_cast<Effect::Type>(i));
    }
}

CLayerEffects::CLayerEffects(const CLayerEffects& other) : CObject(other), m_scale(other.m_scale) {
    for (std::size_t i = 0; i < m_effects.size(); ++i) {
        m_effects[i] = other.m_effects[i]->Clone();
    }
}

CLayerEffects& CLayerEffects::operator=(const CLayerEffects& other) {
    if (this != &other) {
        for (std::size_t i = 0; i < m_effects.size(); ++i) {
            m_effects[i] = other.m_effects[i]->Clone();
        }
        m_scale = other.m_scale;
    }
    return *this;
}

bool CLayerEffects::operator==(const CLayerEffects& other) const {
    for (std::size_t i = 0; i < m_effects.size(); ++i) {
        CLayerEffect &a = *m_effects[i], &b = *other.m_effects[i];
        if (!AreEqual(a.GetValues(), b.GetValues()) || !AreEqual(a.GetPaints(), b.GetPaints())) {
            return false;
        }
    }
    return m_scale == other.m_scale;
}

const CLayerEffect* CLayerEffects::GetEffect(Effect::Type type) const {
    return type >= 0 && type < Effect::Count ? m_effects[static_cast<std::size_t>(type)].get() : nullptr;
}
CLayerEffect* CLayerEffects::GetEffect(Effect::Type type) {
    return const_cast<CLayerEffect*>(std::as_const(*this).GetEffect(type));
}

void CLayerEffects::SetEffect(const CLayerEffect& effect) {
    if (GetEffect(effect.GetType())) {
        m_effects[static_cast<std::size_t>(effect.GetType())] = effect.Clone();
    }
}

bool CLayerEffects::IsAnyEnabled() const {
    return std::ranges::any_of(m_effects, [](const auto& effect) { return effect->IsOn(); });
}

void CLayerEffects::SetTween(const CLayerEffects& first, const CLayerEffects& second, const OCInterpolater& at) {
    CLayerEffects from = first, to = second;
    *this = at.GetPosition() < 1 ? first : second;
    m_scale = at.Interpolate(from.m_scale, to.m_scale);
    for (std::size_t i = 0; i < m_effects.size() && at.GetPosition() > 0 && at.GetPosition() < 1; ++i) {
        // What is off on one side only fades in or out.
        if (from.m_effects[i]->IsOn() != to.m_effects[i]->IsOn()) {
            (from.m_effects[i]->IsOn() ? to : from).m_effects[i] =
                GetInvisible(*(from.m_effects[i]->IsOn() ? from : to).m_effects[i]);
        }
        m_effects[i] = from.m_effects[i]->Clone();
        TweenAll(m_effects[i]->GetValues(), to.m_effects[i]->GetValues(), at);
        TweenAll(m_effects[i]->GetPaints(), to.m_effects[i]->GetPaints(), at);
    }
}

void CLayerEffects::Serialize(CArchive& archive) {
    constexpr std::int32_t WithPaints = 11;
    std::int32_t schema = WithPaints;
    OCFF::SerializeSchema(archive, schema);
    OCFF::Serialize(archive, m_scale);
    for (const auto& effect : m_effects) {
        for (const Value& value : effect->GetValues()) {
            std::visit(
                [&](auto* each) {
                    if constexpr (std::is_enum_v<std::remove_pointer_t<decltype(each)>>) {
                        OCFF::SerializeAs<std::int32_t>(archive, *each);
                    } else {
                        OCFF::Serialize(archive, *each);
                    }
                },
                value);
        }
    }
    for (const auto& effect : m_effects) {
        for (const CLayerEffect::Paint& paint : effect->GetPaints()) {
            const auto serialize = [&](auto* each) {
                if (schema >= WithPaints) {
                    each->Serialize(archive);
                } else {
                    *each = {};
                }
            };
            std::visit(serialize, paint);
        }
    }
}
