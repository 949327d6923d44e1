#include "platform/base/Types.h"

#include <random>

GUID CoCreateGuid() {
    std::random_device random;
    DWORD words[4];
    for (DWORD& word : words) {
        word = random();
    }
    GUID guid;
    static_assert(sizeof(words) == sizeof(guid));
    std::memcpy(&guid, words, sizeof(guid));
    guid.Data3 = static_cast<WORD>((guid.Data3 & 0x0FFF) | 0x4000); // version 4: random
    guid.Data4[0] = static_cast<BYTE>((guid.Data4[0] & 0x3F) | 0x80);
    return guid;
}
