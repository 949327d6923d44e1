#include "engine/parameters/Params.h"

#include "engine/foundation/Rounding.h"
#include "engine/foundation/StreamInfo.h"
#include "platform/common/ArchiveHelpers.h"

namespace OrvanAV {

double TweenNumber(double a, double b, double progress) {
    constexpr double Limit = 1e100;
    const double value = a + (b - a) * progress;
    return value < -Limit ? -Limit : value < Limit ? value : Limit; // what is no number becomes the limit too
}

// --- CParams -------------------------------------------------------------------------------------------------------
void CParams::Serialize(CArchive& archive) {
    std::int32_t schema = 10;
    OCFF::SerializeSchema(archive, schema);
    CRefCount::Serialize(archive);
}
bool CParams::IsEqual(const CParams& other) const {
    return typeid(*this) == typeid(other);
}

void CAudioParams::Serialize(CArchive& archive) {
    std::int32_t schema = 10;
    OCFF::SerializeSchema(archive, schema);
    CParams::Serialize(archive);
}

// --- CVideoParams --------------------------------------------------------------------------------------------------
CVideoParams::CVideoParams(const CVideoParams& other)
    : CParams(other), m_progress(other.m_progress), m_projectWidth(other.m_projectWidth),
      m_projectHeight(other.m_projectHeight) {}

void CVideoParams::Serialize(CArchive& archive) {
    std::int32_t schema = 13;
    OCFF::SerializeSchema(archive, schema);
    CParams::Serialize(archive);
    if (schema == 10) {
        CDIBFormat unused;
        unused.Serialize(archive);
    }
    if (schema >= 12) {
        OCFF::Serialize(archive, m_progress);
    }
    if (schema >= 13) {
        m_taken.Serialize(archive);
    }
}

void CVideoParams::SetDIBFormat(const CDIBFormat& format) {
    m_projectWidth = static_cast<std::int32_t>(RoundNearest(format.GetSquareWidth()));
    m_projectHeight = format.GetHeight();
    m_taken.SetToIdentity();
}
CRect CVideoParams::GetScaledProjectRect() const {
    CRect rect = m_taken.ApplyTo(CRect(0, 0, m_projectWidth, m_projectHeight));
    rect.NormalizeRect();
    return rect;
}

bool CVideoParams::DoTransform(const O2DLtPlanar& offered, O2DLtPlanar& accepted) {
    const bool accepts = Transform(offered, accepted);
    if (accepts) {
        OnAccepted(accepted);
    }
    return accepts;
}
void CVideoParams::OnAccepted(const O2DLtPlanar& accepted) {
    m_taken += accepted;
}
bool CVideoParams::Transform(const O2DLtPlanar& offered, O2DLtPlanar& accepted) {
    if (!offered.IsAffine()) {
        return false;
    }
    O2DLtTranslate translation;
    O2DLtScale scale, contentScale;
    O2DLtRotate rotation, contentRotation;
    offered.PolarDecompose(translation, scale, rotation, contentRotation, contentScale);
    double x = std::fabs(contentScale.GetRx()), y = std::fabs(contentScale.GetRy());
    if (!DoScale(x, y)) {
        return false;
    }
    accepted = O2DLtScale(x, y);
    return true;
}

bool CVideoParams::DoScale(double& x, double& y) {
    if (Scale(x, y)) {
        return true;
    }
    const double nearer = std::fabs(y - 1) <= std::fabs(x - 1) ? y : x;
    if (!Scale(nearer)) {
        return false;
    }
    x = y = nearer;
    return true;
}

} // namespace OrvanAV
