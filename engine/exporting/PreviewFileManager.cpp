#include "engine/exporting/PreviewFileManager.h"

#include "platform/common/ArchiveHelpers.h"

namespace OrvanAV {

const Persist::Class<CPreviewFileManager> enteredPreviewFileManager{"class OrvanAV::CPreviewFileManager",
                                                                    "CPreviewFileManager"};

void CPreviewFileManager::Serialize(CArchive& archive) {
    std::int32_t schema = 11;
    OCFF::SerializeSchema(archive, schema);
    CRefCount::Serialize(archive);
    std::int32_t fileCount = 0;
    OCFF::Serialize(archive, fileCount);
    if (schema >= 11) {
        OCFF::Serialize(archive, m_subFolder);
        OCFF::Serialize(archive, m_documentPath);
    }
    if (fileCount != 0) {
        archive.Fail(CArchiveException::badSchema);
    }
}

} // namespace OrvanAV
