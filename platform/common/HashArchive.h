#pragma once

// An archive that keeps nothing but a hash of what is written into it. Hashes are stored in films: the same bytes give
// the same hash for ever.

#include "platform/base/Archive.h"

CArchive* OCHashArchiveOpen();
DWORD OCHashArchiveClose(CArchive* archive); // the hash; the archive is gone

// The hash of a block of memory, in parts: give what the last call answered.
class OCCRC32 {
public:
    static constexpr DWORD Start = 0xFFFFFFFF;
    static DWORD DataCRC32(const void* data, std::size_t length, DWORD value = Start);
};
