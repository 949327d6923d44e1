#include "engine/foundation/TimeTransform.h"

#include "platform/common/ArchiveHelpers.h"

namespace OrvanAV {
namespace {

const Persist::Class<CTimeXForm> enteredTimeXForm("class OrvanAV::CTimeXForm", "CTimeXForm");

constexpr double Tolerance = 0.000001;

std::int64_t Round(double value, Round_Mode mode) {
    switch (mode) {
    case Round_Nearest:
        return RoundNearest(value);
    case Round_Down:
        return RoundDown(value);
    case Round_Up:
        return RoundUp(value);
    case Round_TowardZero:
        return RoundTowardZero(value);
    case Round_HalfUp:
        return RoundHalfUp(value);
    }
    return 0;
}

} // namespace

bool CTimeXForm::HasScale() const {
    return std::fabs(m_scale - 1) > Tolerance;
}
bool CTimeXForm::HasTranslate() const {
    return std::fabs(double(m_translate)) > Tolerance;
}

bool operator==(const CTimeXForm& a, const CTimeXForm& b) {
    return std::fabs(double(a.m_translate) - double(b.m_translate)) <= Tolerance &&
           std::fabs(a.m_scale - b.m_scale) <= Tolerance;
}

CTimeXForm& CTimeXForm::operator+=(const CTimeXForm& next) {
    if (next.m_scale == 1 && m_translate.GetFraction() == 0) { // nearly always, and some edits ask for thousands
        m_translate += next.m_translate;
        return *this;
    }
    m_translate = CDouble128(double(m_translate) * next.m_scale) + next.m_translate;
    m_scale *= next.m_scale;
    return *this;
}

void CTimeXForm::SetFromAB(double scale, CTPos target, CTPos source) {
    m_scale = scale;
    m_translate = CDouble128(target.GetSamples()) - CDouble128(static_cast<double>(source.GetSamples()) * scale);
}

void CTimeXForm::SetFromRanges(const CTRange& target, const CTRange& source) {
    if (source.GetLeft() == source.GetRight()) {
        return;
    }
    const auto length = [](const CTRange& range) {
        return CDouble128(range.GetLeft().GetSamples()) - CDouble128(range.GetRight().GetSamples());
    };
    const CDouble128 scale = length(target) * CDouble128(double(CDouble128(1) / length(source)));
    m_scale = double(scale);
    m_translate = CDouble128(target.GetLeft().GetSamples()) - scale * CDouble128(source.GetLeft().GetSamples());
}

bool CTimeXForm::GetInverse(CTimeXForm& inverse) const {
    if (std::fabs(m_scale) < 1e-20) {
        return false;
    }
    const double scale = 1 / m_scale;
    inverse.Set(scale, CDouble128(-scale * double(m_translate)));
    return true;
}
CTimeXForm CTimeXForm::GetInverse() const {
    CTimeXForm inverse;
    GetInverse(inverse);
    return inverse;
}

CTPos CTimeXForm::ApplyTo(CTPos position, Round_Mode mode) const {
    if (mode < Round_Nearest || mode > Round_HalfUp) {
        return 0;
    }
    if (m_scale == 1 && m_translate.GetFraction() == 0) {
        return CDouble128::Add(m_translate.GetInteger(), position.GetSamples());
    }
    const CDouble128 mapped = m_translate + CDouble128(static_cast<double>(position.GetSamples()) * m_scale);
    return CDouble128::Add(mapped.GetInteger(), Round(mapped.GetFraction(), mode));
}
CTDur CTimeXForm::ApplyTo(CTDur duration, Round_Mode mode) const {
    return Round(static_cast<double>(duration.GetSamples()) * m_scale, mode);
}
void CTimeXForm::ApplyTo(CTRange& range, Round_Mode mode) const {
    range.SetRange(ApplyTo(range.GetLeft(), mode), ApplyTo(range.GetRight(), mode));
}
void CTimeXForm::ApplyTo(CDouble128& value) const {
    value = m_translate + CDouble128(double(value) * m_scale);
}

void CTimeXForm::ApplyEnds(CTRange& range, Round_Mode left, Round_Mode right) const {
    CTPos from = range.GetLeft(), to = range.GetRight();
    if (m_scale < 0) {
        std::swap(from, to);
    }
    range.SetRange(ApplyTo(from, left), ApplyTo(to, right));
    range.SetBoundary(true, false);
}
void CTimeXForm::ApplyMax(CTRange& range) const {
    ApplyEnds(range, Round_Down, Round_Up);
}
void CTimeXForm::ApplyMin(CTRange& range) const {
    ApplyEnds(range, Round_Up, Round_Down);
}

void CTimeXForm::Serialize(CArchive& archive) {
    std::int32_t schema = 10;
    OCFF::SerializeSchema(archive, schema);
    OCFF::Serialize(archive, m_scale);
    OCFF::Serialize(archive, m_translate);
}

} // namespace OrvanAV
