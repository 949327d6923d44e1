#include "platform/media/Mp4Index.h"

#include <algorithm>
#include <span>
#include <string_view>
#include <utility>
#include <zlib.h>

namespace {

constexpr ULONGLONG Block = 4096; // file systems can make room by whole blocks, without moving anything

// Numbers have their highest byte first.
ULONGLONG ReadNumber(const BYTE* from, int size) {
    ULONGLONG number = 0;
    for (int i = 0; i < size; ++i) {
        number = number << 8 | from[i];
    }
    return number;
}
void WriteNumber(BYTE* to, int size, ULONGLONG number) {
    for (int i = size; i-- > 0; number >>= 8) {
        to[i] = static_cast<BYTE>(number);
    }
}

// The file is made of atoms: a size, a name, and data or further atoms.
struct Atom {
    ULONGLONG start, size;
    char name[4];

    bool Is(std::string_view other) const { return std::string_view(name, 4) == other; }
};

std::vector<Atom> ReadAtoms(CFile& file) {
    std::vector<Atom> atoms;
    const ULONGLONG length = file.GetLength();
    for (ULONGLONG start = 0; start + 16 <= length; start += atoms.back().size) {
        BYTE head[16];
        file.Seek(static_cast<LONGLONG>(start), CFile::begin);
        file.Read(head, sizeof head);
        const ULONGLONG shortSize = ReadNumber(head, 4), size = shortSize == 1 ? ReadNumber(head + 8, 8) : shortSize;
        if (size < 8 || size > length - start) {
            return {};
        }
        atoms.push_back({start, size, {}});
        std::copy_n(head + 4, 4, atoms.back().name);
    }
    return atoms;
}

// An index within an atom that says how it is to be unpacked.
std::vector<BYTE> Compress(const std::vector<BYTE>& index) {
    constexpr std::size_t Head = 40;
    uLongf size = compressBound(index.size());
    std::vector<BYTE> packed(Head + size);
    compress(&packed[Head], &size, index.data(), index.size());
    packed.resize(Head + size);
    const auto write = [&](std::size_t at, std::size_t number, std::string_view name) {
        WriteNumber(&packed[at], 4, number);
        std::ranges::copy(name, &packed[at + 4]);
    };
    write(0, packed.size(), "moov");
    write(8, packed.size() - 8, "cmov");
    write(16, 12, "dcom");
    std::copy_n("zlib", 4, &packed[24]);
    write(28, packed.size() - 28, "cmvd");
    WriteNumber(&packed[36], 4, index.size());
    return packed;
}

// The index says where in the file each piece lies. False when a place has too few digits for that.
bool MovePlaces(std::span<BYTE> atoms, ULONGLONG by) {
    while (atoms.size() >= 8) {
        const auto size = static_cast<std::size_t>(ReadNumber(atoms.data(), 4));
        const std::string_view name(reinterpret_cast<const char*>(atoms.data()) + 4, 4);
        if (size < 8 || size > atoms.size()) {
            return false;
        }
        const std::span<BYTE> content = atoms.subspan(8, size - 8);
        if (name == "trak" || name == "mdia" || name == "minf" || name == "stbl") {
            if (!MovePlaces(content, by)) {
                return false;
            }
        } else if (name == "stco" || name == "co64") {
            const int digits = name == "stco" ? 4 : 8;
            const ULONGLONG highest = name == "stco" ? UINT32_MAX : INT64_MAX;
            for (std::size_t at = 8; at + digits <= content.size(); at += digits) {
                const ULONGLONG place = ReadNumber(&content[at], digits) + by;
                if (place > highest) {
                    return false;
                }
                WriteNumber(&content[at], digits, place);
            }
        }
        atoms = atoms.subspan(size);
    }
    return true;
}

} // namespace

double CountPacketsInTables(std::string_view atoms) {
    constexpr std::string_view Outer[] = {"moov", "trak", "mdia", "minf", "stbl", "moof", "traf"};
    const auto number = [&](std::size_t at, int size) {
        return ReadNumber(reinterpret_cast<const BYTE*>(atoms.data()) + at, size);
    };
    double count = 0;
    while (atoms.size() >= 20) {
        const std::string_view name = atoms.substr(4, 4);
        const std::size_t head = number(0, 4) == 1 ? 16 : 8;
        const ULONGLONG size = head == 16 ? number(8, 8) : number(0, 4);
        const std::size_t end = size < head ? atoms.size() : std::min<ULONGLONG>(size, atoms.size());
        if (std::ranges::count(Outer, name) > 0) {
            count += CountPacketsInTables(atoms.substr(head, end - head));
        } else if (name == "trun" || name == "stsz") {
            count += static_cast<double>(number(name == "trun" ? 12 : 16, 4));
        }
        atoms.remove_prefix(end);
    }
    return count;
}

std::optional<LateIndex> FindLateIndex(CFile& file, bool isToBeCompressed) {
    const std::vector<Atom> atoms = ReadAtoms(file);
    if (atoms.size() < 3 || !atoms.front().Is("ftyp") || !atoms.back().Is("moov")) {
        return std::nullopt;
    }
    const auto read = [&](const Atom& atom) {
        std::vector<BYTE> bytes(static_cast<std::size_t>(atom.size));
        file.Seek(static_cast<LONGLONG>(atom.start), CFile::begin);
        file.Read(bytes.data(), static_cast<UINT>(atom.size));
        return bytes;
    };
    const ULONGLONG others = atoms.front().size + 8; // the file's type, and the head of what is left of the room
    const auto roomFor = [others](ULONGLONG size) { return (size + others + Block - 1) / Block * Block; };
    LateIndex late{atoms.back().start, roomFor(atoms.back().size), read(atoms.front())};
    std::vector<BYTE> index = read(atoms.back());
    if (!MovePlaces(std::span(index).subspan(8), late.room)) {
        return std::nullopt;
    }
    if (isToBeCompressed) { // with other places it may become a little longer
        const ULONGLONG less = std::min(roomFor(Compress(index).size() + Block), late.room);
        MovePlaces(std::span(index).subspan(8), less - std::exchange(late.room, less));
        index = Compress(index);
    }
    late.head.insert(late.head.end(), index.begin(), index.end());
    // What is left of the room, and the old type behind it, count for nothing.
    const std::size_t rest = late.head.size();
    late.head.resize(rest + 8);
    WriteNumber(&late.head[rest], 4, late.room - index.size());
    std::copy_n("free", 4, &late.head[rest + 4]);
    return late;
}
