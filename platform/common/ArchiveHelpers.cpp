#include "platform/common/ArchiveHelpers.h"

void OCFF::SerializeSchema(CArchive& archive, std::int32_t& schema) {
    const std::int32_t current = schema;
    Serialize(archive, schema);
    if (schema < 0 || schema > current) {
        AfxThrowArchiveException(CArchiveException::badSchema);
    }
}
