#include "app/shell/DefaultTransition.h"

#include "platform/common/ArchiveHelpers.h"

using Timeline::CVideoTransition;

namespace {

const Persist::Class<CDefaultTransition> persistClass{"class CDefaultTransition", "CDefaultTransition"};

} // namespace

void CDefaultTransition::Serialize(CArchive& archive) {
    std::int32_t version = 10;
    OCFF::SerializeSchema(archive, version);
    if (archive.IsStoring()) {
        archive.WriteObject(transition.get());
    } else {
        CObject* const stored = archive.ReadObject(RUNTIME_CLASS(CVideoTransition));
        transition.reset(dynamic_cast<CVideoTransition*>(stored));
    }
}
