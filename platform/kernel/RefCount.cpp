#include "platform/kernel/RefCount.h"

#include "platform/base/Archive.h"

Kernel::CRefCount::~CRefCount() = default;

void Kernel::CRefCount::Serialize(CArchive& archive) {
    if (archive.IsStoring()) {
        archive << std::int32_t{0};
    } else {
        std::int32_t unused = 0;
        archive >> unused;
    }
}
