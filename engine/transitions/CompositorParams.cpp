#include "engine/transitions/CompositorParams.h"

#include "platform/common/ArchiveHelpers.h"

namespace OrvanAV {

template class CParamsEnvelope<CCompositorParams, CCompositorOp>;

namespace {

const Persist::Class<CParamsEnvelope<CCompositorParams, CCompositorOp>> enteredEnvelope{
    "class OrvanAV::CParamsEnvelope<class OrvanAV::CCompositorParams,class OrvanAV::CCompositorOp>"};

} // namespace

void CCompositorParams::Serialize(CArchive& archive) {
    std::int32_t schema = 10;
    OCFF::SerializeSchema(archive, schema);
    CVideoParams::Serialize(archive);
    m_scale.Serialize(archive);
}

bool CCompositorParams::IsBlender() const {
    LayerBlend mode;
    return IsBlender(mode);
}

} // namespace OrvanAV
