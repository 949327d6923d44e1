#include "engine/text/TextZoomFadeParams.h"

#include "platform/common/ArchiveHelpers.h"

namespace OrvanAV::Animators {

namespace {

const Persist::Class<CTextZoomFadeParams> entered{"class OrvanAV::Animators::CTextZoomFadeParams",
                                                  "CTextZoomFadeParams"};

} // namespace

TextPose CTextZoomFadeParams::GetPose(const TextPiece& piece) const {
    const O2DLtTranslate toMiddle((m_charCentred ? piece.box : O2DDblRect(piece.textBox)).CenterPoint());
    const double scale = std::lerp(m_scale, 1.0, piece.progress);
    return {toMiddle.GetInverse() + O2DLtScale(scale, scale) + toMiddle, piece.progress};
}

CTextZoomFadeParams* CTextZoomFadeParams::TweenParams(double progress, const CParams* other) const {
    auto* const between = static_cast<CTextZoomFadeParams*>(CTextAnimatorParams::TweenParams(progress, other));
    if (between) {
        between->SetScale(TweenNumber(m_scale, static_cast<const CTextZoomFadeParams*>(other)->m_scale, progress));
    }
    return between;
}

bool CTextZoomFadeParams::IsEqual(const CParams& other) const {
    if (!CTextAnimatorParams::IsEqual(other)) {
        return false;
    }
    const auto& zoom = static_cast<const CTextZoomFadeParams&>(other);
    return std::abs(m_scale - zoom.m_scale) <= 1e-6 && m_charCentred == zoom.m_charCentred;
}

void CTextZoomFadeParams::Serialize(CArchive& archive) {
    std::int32_t schema = 10;
    OCFF::SerializeSchema(archive, schema);
    CTextAnimatorParams::Serialize(archive);
    OCFF::Serialize(archive, m_scale);
    OCFF::Serialize(archive, m_charCentred);
    if (archive.IsLoading()) {
        SetScale(m_scale);
    }
}

} // namespace OrvanAV::Animators
