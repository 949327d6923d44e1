#include "app/document/Animation.h"

namespace Timeline {

using namespace OrvanAV;

IMPLEMENT_SERIAL(CAnimation, CObject, 1)

CAnimation::CAnimation(CBaseObject* owner, const CString& name, const CKeyframeEnvelope* envelope)
    : EndAttribute(owner, envelope) {
    SetName(name);
}

bool CAnimation::FillAnimatorEnvelope(CParamsEnvelope<CAnimatorParams, CParamsTarget>& target) const {
    return FillFromEnvelope(target);
}

void CAnimation::Serialize(CArchive& archive) {
    std::int32_t version = 10, place = GetPlace();
    OCFF::Serialize(archive, version);
    SerializeName(archive);
    OCFF::Serialize(archive, m_duration);
    SerializeEnvelope(archive);
    OCFF::Serialize(archive, place);
    SetPlace(static_cast<Place>(place));
    OCFF::SerializeAs<std::int32_t>(archive, m_mode);
}

} // namespace Timeline
