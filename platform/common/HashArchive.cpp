#include "platform/common/HashArchive.h"

#include "platform/base/File.h"

#include <zlib.h>

DWORD OCCRC32::DataCRC32(const void* data, std::size_t length, DWORD value) {
    return ~static_cast<DWORD>(crc32_z(~value, static_cast<const Bytef*>(data), length));
}

namespace {

class HashFile : public CFile {
public:
    void Write(const void* buffer, UINT count) override { hash = OCCRC32::DataCRC32(buffer, count, hash); }
    void Flush() override {}

    DWORD hash = OCCRC32::Start;
};

} // namespace

CArchive* OCHashArchiveOpen() {
    return new CArchive(new HashFile, CArchive::store);
}

DWORD OCHashArchiveClose(CArchive* archive) {
    const std::unique_ptr<HashFile> file(static_cast<HashFile*>(archive->GetFile()));
    archive->Close();
    delete archive;
    return file->hash;
}
