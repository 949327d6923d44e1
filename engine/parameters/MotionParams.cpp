#include "engine/parameters/MotionParams.h"

#include "engine/foundation/StreamInfo.h"

#include <numbers>

namespace OrvanAV {

template class CParamsEnvelope<CMotionParams, CParamsTarget>;

namespace {

const Persist::Class<CMotionParams> enteredMotionParams{"class OrvanAV::CMotionParams", "CMotionParams"};
const Persist::Class<CParamsEnvelope<CMotionParams, CParamsTarget>> enteredMotionEnvelope{
    "class OrvanAV::CParamsEnvelope<class OrvanAV::CMotionParams,class OrvanAV::CParamsTarget>"};

constexpr double MotionTolerance = 1e-6;

double Blend(double a, double b, double progress) {
    return (1 - progress) * a + progress * b;
}
// Runs evenly for the eye when a picture grows or shrinks: from 1 to 1/2 as from 2 to 1.
double BlendFactor(double a, double b, double progress) {
    double p, q, r, s;
    CMotionParams::Rationalize(a, p, q);
    CMotionParams::Rationalize(b, r, s);
    return Blend(p, r, progress) / Blend(q, s, progress);
}

} // namespace

void CMotionParams::Rationalize(double value, double& numerator, double& denominator) {
    const double size = std::fabs(value);
    numerator = size <= MotionTolerance ? 0 : std::copysign(std::max(size, 1.0), value);
    denominator = size <= MotionTolerance ? 1 : std::max(1 / size, 1.0);
}

void CMotionParams::GetComposed(O2DLtPlanar& result, const CDIBFormat& format) const {
    const double width = format.GetSquareWidth(), height = format.GetHeight();
    const O2DLtTranslate centre(width * GetCentreX(), height * GetCentreY());
    const O2DLtTranslate position(width * GetPosX(), height * GetPosY());
    result = centre.GetInverse() + m_scale + m_rotation + position + m_perspective + centre;
}

void CMotionParams::SetComposed(const O2DLtPlanar& composed, const O2DDblPoint& centre, const CDIBFormat& format,
                                double previousRotation) {
    const double width = format.GetSquareWidth(), height = format.GetHeight();
    if (!(width > 0 && height > 0)) {
        return;
    }
    const O2DLtTranslate toCentre(centre);
    O2DLtPlanar whole = composed + toCentre.GetInverse();
    whole.Normalize();
    const O2DLtGeneral flat(whole);
    O2DLtGeneral unflat;
    m_perspective = flat.GetInverse(unflat) ? unflat + whole : O2DLtPlanar();

    const bool hasPrevious = previousRotation < 1e10;
    O2DLtTranslate position;
    O2DLtScale scale;
    O2DLtGeneral rest;
    (toCentre + flat).PolarDecompose(position, scale, m_rotation, rest, hasPrevious ? previousRotation : 0);
    m_scale = rest + scale;
    if (hasPrevious) {
        constexpr double Turn = 2 * std::numbers::pi;
        SetRotation(GetRotation() + Turn * std::floor((previousRotation - GetRotation()) / Turn + 0.5));
    }
    m_centre = {centre.x / width, centre.y / height};
    m_position = {position.GetX() / width, position.GetY() / height};
}

CParams* CMotionParams::TweenParams(double progress, const CParams* other) const {
    const auto* const to = dynamic_cast<const CMotionParams*>(other);
    if (!to) {
        return nullptr;
    }
    const auto blend = [progress](double a, double b) { return Blend(a, b, progress); };
    auto* const between = new CMotionParams;
    between->m_centre = {blend(GetCentreX(), to->GetCentreX()), blend(GetCentreY(), to->GetCentreY())};
    between->m_position = {blend(GetPosX(), to->GetPosX()), blend(GetPosY(), to->GetPosY())};
    between->SetRotation(blend(GetRotation(), to->GetRotation()));
    const Kernel::CMatrix a = m_scale.GetMatrix(), b = to->m_scale.GetMatrix();
    between->m_scale = O2DLtGeneral(BlendFactor(a.M11, b.M11, progress), blend(a.M12, b.M12), blend(a.M13, b.M13),
                                    blend(a.M21, b.M21), BlendFactor(a.M22, b.M22, progress), blend(a.M23, b.M23));
    const Kernel::CMatrix p = m_perspective.GetMatrix(), q = to->m_perspective.GetMatrix();
    between->m_perspective =
        Kernel::CMatrix{1, 0, 0, 0, 1, 0, blend(p.M31, q.M31), blend(p.M32, q.M32), blend(p.M33, q.M33)};
    between->m_clip = std::fabs(progress - 1) <= MotionTolerance ? to->m_clip : m_clip;
    return between;
}

bool CMotionParams::IsEqual(const CParams& other) const {
    const auto* const motion = dynamic_cast<const CMotionParams*>(&other);
    if (!motion) {
        return false;
    }
    const auto depths = [](const CMotionParams& params) {
        const Kernel::CMatrix p = params.m_perspective.GetMatrix();
        return O2DLtPlanar(Kernel::CMatrix{1, 0, 0, 0, 1, 0, p.M31, p.M32, p.M33});
    };
    return m_clip == motion->m_clip && m_centre.IsAlmostEqual(motion->m_centre, MotionTolerance) &&
           m_position.IsAlmostEqual(motion->m_position, MotionTolerance) &&
           m_scale.IsAlmostEqual(motion->m_scale, MotionTolerance) &&
           std::fabs(GetRotation() - motion->GetRotation()) <= MotionTolerance &&
           depths(*this).IsAlmostEqual(depths(*motion), MotionTolerance);
}

void CMotionParams::Serialize(CArchive& archive) {
    std::int32_t schema = 14;
    OCFF::SerializeSchema(archive, schema);
    CParams::Serialize(archive);
    O2DLtScale unusedScale;
    if (schema >= 11) {
        m_centre.Serialize(archive);
    }
    m_position.Serialize(archive);
    if (schema <= 12) {
        unusedScale.Serialize(archive);
    }
    m_rotation.Serialize(archive);
    if (schema >= 13) {
        m_scale.Serialize(archive);
        m_perspective.Serialize(archive);
    } else {
        O2DLtRotate().Serialize(archive);
        unusedScale.Serialize(archive);
        double unused = 0;
        for (int count = schema == 12 ? 3 : 2; count > 0; --count) {
            archive >> unused;
        }
    }
    if (schema >= 14) {
        OCFF::Serialize(archive, m_clip);
    } else {
        m_clip = false;
    }
}

} // namespace OrvanAV
