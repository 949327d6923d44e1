#include "platform/media/FieldMarks.h"

void PutAmongFields(std::span<std::uint8_t> packet, int height, bool isTopFirst) {
    constexpr int LastSlice = 0xAF, Extension = 0xB5, OfStream = 1, OfPicture = 8;
    constexpr std::uint8_t HasNoFields = 0x08, TopFirst = 0x80;
    if ((height + 15) / 16 % 2 != 0) { // with fields, there would be another row of blocks
        return;
    }
    for (std::size_t i = 0; i + 8 <= packet.size(); ++i) {
        const int code = packet[i] == 0 && packet[i + 1] == 0 && packet[i + 2] == 1 ? packet[i + 3] : 0;
        if (code > 0 && code <= LastSlice) {
            return;
        }
        const int kind = code == Extension ? packet[i + 4] >> 4 : 0;
        if (kind == OfStream) {
            packet[i + 5] &= static_cast<std::uint8_t>(~HasNoFields);
        } else if (kind == OfPicture && isTopFirst) {
            packet[i + 7] |= TopFirst;
        }
    }
}
