#include "platform/media/Orientation.h"

#include <algorithm>
#include <cstring>
#include <string_view>

namespace {

using Bytes = std::span<const std::uint8_t>;

constexpr std::string_view ExifMark("Exif\0\0", 6);

// What lies outside the file is empty, or 0.
Bytes Part(Bytes bytes, std::size_t from, std::size_t count = std::dynamic_extent) {
    from = std::min(from, bytes.size());
    return bytes.subspan(from, std::min(count, bytes.size() - from));
}
bool BeginsWith(Bytes bytes, std::string_view text) {
    return bytes.size() >= text.size() && std::memcmp(bytes.data(), text.data(), text.size()) == 0;
}
std::size_t Number(Bytes bytes, std::size_t from, std::size_t count, bool isLittle) {
    const Bytes digits = Part(bytes, from, count);
    std::size_t number = 0;
    for (std::size_t i = 0; i < digits.size(); ++i) {
        number = number << 8 | digits[isLittle ? digits.size() - 1 - i : i];
    }
    return number;
}

Bytes FindInJpeg(Bytes file) {
    for (std::size_t at = 2; at + 4 <= file.size() && file[at] == 0xFF && file[at + 1] != 0xDA;) { // up to the pixels
        const Bytes segment = Part(file, at + 4, Number(file, at + 2, 2, false));
        if (file[at + 1] == 0xE1 && BeginsWith(segment, ExifMark)) {
            return Part(segment, ExifMark.size());
        }
        at += 2 + Number(file, at + 2, 2, false);
    }
    return {};
}

Bytes FindInPng(Bytes file) {
    for (std::size_t at = 8; at + 8 <= file.size();) { // length, name, content, check sum
        const std::size_t length = Number(file, at, 4, false);
        if (BeginsWith(Part(file, at + 4), "eXIf")) {
            return Part(file, at + 8, length);
        }
        at += 12 + length;
    }
    return {};
}

Bytes FindInWebP(Bytes file) {
    for (std::size_t at = 12; at + 8 <= file.size();) { // name, length, content
        const std::size_t length = Number(file, at + 4, 4, true);
        if (BeginsWith(Part(file, at), "EXIF")) {
            const Bytes notes = Part(file, at + 8, length);
            return BeginsWith(notes, ExifMark) ? Part(notes, ExifMark.size()) : notes;
        }
        at += 8 + length + length % 2;
    }
    return {};
}

// Notes have the form of a TIFF file, wherever they stand.
Bytes FindNotes(Bytes file) {
    return BeginsWith(file, "\xFF\xD8")  ? FindInJpeg(file)
           : BeginsWith(file, "\x89PNG") ? FindInPng(file)
           : BeginsWith(file, "RIFF")    ? FindInWebP(file)
                                         : file;
}

} // namespace

int GetOrientation(std::span<const std::uint8_t> file) {
    constexpr std::size_t OrientationTag = 0x112;
    const Bytes notes = FindNotes(file);
    const bool isLittle = BeginsWith(notes, "II*");
    if (!isLittle && !BeginsWith(notes, std::string_view("MM\0*", 4))) {
        return 1;
    }
    const std::size_t table = Number(notes, 4, 4, isLittle), count = Number(notes, table, 2, isLittle);
    for (std::size_t i = 0; i < count; ++i) {
        const std::size_t entry = table + 2 + i * 12;
        if (Number(notes, entry, 2, isLittle) == OrientationTag) {
            const std::size_t orientation = Number(notes, entry + 8, 2, isLittle);
            return orientation >= 1 && orientation <= 8 ? static_cast<int>(orientation) : 1;
        }
    }
    return 1;
}
