#include "engine/text/AnimatorParams.h"

#include "platform/common/ArchiveHelpers.h"

namespace OrvanAV {

template class CParamsEnvelope<CAnimatorParams, CParamsTarget>;

namespace {

const Persist::Class<CParamsEnvelope<CAnimatorParams, CParamsTarget>> enteredEnvelope{
    "class OrvanAV::CParamsEnvelope<class OrvanAV::CAnimatorParams,class OrvanAV::CParamsTarget>"};

} // namespace

void CAnimatorParams::Serialize(CArchive& archive) {
    std::int32_t schema = 10;
    OCFF::SerializeSchema(archive, schema);
    CVideoParams::Serialize(archive);
}

} // namespace OrvanAV
