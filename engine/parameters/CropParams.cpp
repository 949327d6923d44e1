#include "engine/parameters/CropParams.h"

#include "engine/foundation/PictureUtilities.h"

#include <utility>

namespace OrvanAV {

template class CParamsEnvelope<CCropParams, CParamsTarget>;

namespace {

const Persist::Class<CCropParams> enteredCropParams{"class OrvanAV::CCropParams", "CCropParams"};
const Persist::Class<CParamsEnvelope<CCropParams, CParamsTarget>> enteredCropEnvelope{
    "class OrvanAV::CParamsEnvelope<class OrvanAV::CCropParams,class OrvanAV::CParamsTarget>"};

constexpr double CropTolerance = 1e-6;

bool IsAlmostEqual(double a, double b) {
    return std::fabs(a - b) <= CropTolerance;
}

} // namespace

CCropParams::CCropParams(const CCropParams& other)
    : CParams(other), m_aspect(other.m_aspect), m_area(other.m_area), m_position(other.m_position),
      m_mode(other.m_mode) {}

CCropParams& CCropParams::operator=(const CCropParams& other) {
    m_aspect = other.m_aspect;
    m_area = other.m_area;
    m_position = other.m_position;
    m_mode = other.m_mode;
    return *this;
}

CCropParams::CropMode CCropParams::ResolveMode(double source, double frame) const {
    return m_mode != CropAuto ? m_mode : IsAlmostUnitRatio(frame / source) ? CropNormal : CropLetterbox;
}

O2DDblRect CCropParams::GetSrcRect(double source, double frame) const {
    const double shape = (ResolveMode(source, frame) == CropNormal ? frame : AspectFor(source)) / source;
    const double width =
        shape >= 1 ? std::min(std::sqrt(shape * m_area), 1.0) : shape * std::min(std::sqrt(m_area / shape), 1.0);
    const double height = width / shape;
    const double left = (1 - width) * m_position.x, top = (1 - height) * m_position.y;
    return {left, top, left + width, top + height};
}

O2DDblRect CCropParams::GetDstRect(double source, double frame) const {
    O2DDblRect rect(0, 0, 1, 1);
    if (ResolveMode(source, frame) == CropLetterbox) {
        const double shape = AspectFor(source) / frame;
        // The frames of television are a little wider than 4:3 and 16:9. Bars as thin as that look like a fault.
        if (m_mode == CropAuto && IsAlmostUnitRatio(shape)) {
            return rect;
        }
        if (shape < 1) {
            rect.Inflate((shape - 1) / 2, 0);
        } else {
            rect.Inflate(0, (1 / shape - 1) / 2);
        }
    }
    return rect;
}

O2DDblRect CCropParams::GetSrcRect(double source, double frame) {
    m_aspect = AspectFor(source);
    return std::as_const(*this).GetSrcRect(source, frame);
}
O2DDblRect CCropParams::GetDstRect(double source, double frame) {
    m_aspect = AspectFor(source);
    return std::as_const(*this).GetDstRect(source, frame);
}

void CCropParams::SetSrcRect(const O2DDblRect& rect, double source, double frame) {
    O2DDblRect part = rect;
    part.NormalizeRect();
    const double width = part.Width(), height = part.Height();
    if (!(width > 0 && height > 0)) {
        return;
    }
    m_position.x = IsAlmostEqual(width, 1) ? 0.5 : part.left / (1 - width);
    m_position.y = IsAlmostEqual(height, 1) ? 0.5 : part.top / (1 - height);
    m_area = width * height;
    if (ResolveMode(source, frame) != CropNormal) {
        m_aspect = width / height * source;
    }
}

void CCropParams::RemoveDstAspect(double frame) {
    if (m_oldAspect != 0) {
        m_aspect = std::exchange(m_oldAspect, 0) * frame;
    }
}

CParams* CCropParams::TweenParams(double progress, const CParams* other) const {
    const auto* const to = dynamic_cast<const CCropParams*>(other);
    if (!to) {
        return nullptr;
    }
    auto* const between = new CCropParams;
    between->m_area = TweenNumber(m_area, to->m_area, progress);
    // Of two shapes of which one is still that of the source, only the other is known here.
    between->m_aspect = TweenNumber(AspectFor(to->m_aspect), to->AspectFor(m_aspect), progress);
    between->m_position.x = TweenNumber(m_position.x, to->m_position.x, progress);
    between->m_position.y = TweenNumber(m_position.y, to->m_position.y, progress);
    between->m_mode = progress < 0.5 ? m_mode : to->m_mode;
    return between;
}

bool CCropParams::IsEqual(const CParams& other) const {
    const auto* const crop = dynamic_cast<const CCropParams*>(&other);
    return crop && IsAlmostEqual(m_aspect, crop->m_aspect) && IsAlmostEqual(m_area, crop->m_area) &&
           m_position == crop->m_position && m_mode == crop->m_mode;
}

void CCropParams::Serialize(CArchive& archive) {
    std::int32_t schema = 12;
    OCFF::SerializeSchema(archive, schema);
    CParams::Serialize(archive);
    if (schema < 11) { // nothing of it is used any more
        double numbers[8] = {};
        std::int32_t mode = 0;
        bool flag = false;
        for (double& number : numbers) {
            archive >> number;
        }
        archive >> flag >> mode;
        return;
    }
    OCFF::Serialize(archive, schema == 11 ? m_oldAspect : m_aspect);
    OCFF::Serialize(archive, m_area);
    m_position.Serialize(archive);
    if (schema == 11) {
        bool unused = false;
        archive >> unused;
    }
    OCFF::SerializeAsDWord(archive, m_mode);
    if (m_mode == CropNormal) {
        m_oldAspect = 0;
    }
}

} // namespace OrvanAV
