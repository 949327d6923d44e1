#include "app/document/Transition.h"

namespace Timeline {

using namespace OrvanAV;

IMPLEMENT_SERIAL(CTransition, CObject, 1)
IMPLEMENT_SERIAL(CVideoTransition, CTransition, 1)
IMPLEMENT_SERIAL(CAudioTransition, CTransition, 2 | CRuntimeClass::Versionable)

CTransition::CTransition(CBaseObject* owner, const CString& name, const CKeyframeEnvelope* envelope)
    : EndAttribute(owner, envelope) {
    SetName(name);
}

bool CTransition::FillCompositorEnvelope(CParamsEnvelope<CCompositorParams, CCompositorOp>& target) const {
    return FillFromEnvelope(target);
}

void CTransition::Serialize(CArchive& archive) {
    std::int32_t version = 11;
    OCFF::Serialize(archive, version);
    SerializeName(archive);
    if (version <= 1) {
        std::int32_t dropped = 0;
        BYTE droppedToo = 0;
        archive >> dropped >> droppedToo;
    }
    OCFF::Serialize(archive, m_duration);
    SerializeEnvelope(archive);
    bool out = IsOut();
    OCFF::Serialize(archive, out);
    SetOut(out);
    OCFF::SerializeAs<std::int32_t>(archive, m_mode);
    if (version >= 11) {
        OCFF::Serialize(archive, m_overlap);
    }
}

void CAudioTransition::Serialize(CArchive& archive) {
    if (archive.IsLoading() && archive.GetObjectSchema() == 1) {
        CTransition::Serialize(archive);
        return;
    }
    std::int32_t version = 10;
    OCFF::Serialize(archive, version);
    CTransition::Serialize(archive);
    OCFF::Serialize(archive, m_fadeCurve);
}

KeyInterpolation MirrorMode(KeyInterpolation mode) {
    switch (mode) {
    case KeyInterpolation_QuadraticSlow:
        return KeyInterpolation_QuadraticFast;
    case KeyInterpolation_QuadraticFast:
        return KeyInterpolation_QuadraticSlow;
    case KeyInterpolation_CubicSmooth:
        return KeyInterpolation_CubicSharp;
    case KeyInterpolation_CubicSharp:
        return KeyInterpolation_CubicSmooth;
    default:
        return mode;
    }
}

} // namespace Timeline
