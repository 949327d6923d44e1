#include "platform/common/ReadWhole.h"

bool ReadWhole(CFile& file, void* buffer, std::size_t size) {
    try {
        return file.Read(buffer, static_cast<UINT>(size)) == size;
    } catch (CFileException* const error) {
        error->Delete();
        return false;
    }
}
