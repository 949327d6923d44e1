#include "engine/transitions/XFadeParams.h"

#include "platform/common/ArchiveHelpers.h"

namespace OrvanAV::Compositors {

namespace {

const Persist::Class<CXFadeParams> enteredXFadeParams{"class OrvanAV::Compositors::CXFadeParams", "CXFadeParams"};

} // namespace

void CXFadeParams::Serialize(CArchive& archive) {
    std::int32_t schema = 10;
    OCFF::SerializeSchema(archive, schema);
    CCompositorParams::Serialize(archive);
}

} // namespace OrvanAV::Compositors
