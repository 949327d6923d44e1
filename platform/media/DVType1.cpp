#include "platform/media/DVType1.h"

#include <algorithm>
#include <string_view>

namespace {

// A frame is 10 or 12 sequences of 150 blocks. Blocks 3 to 5 are notes on the picture; from block 6 on, every
// sixteenth is sound and begins with one note on that.
constexpr std::size_t BlockSize = 80, SequenceSize = 150 * BlockSize, BlockHeader = 3, NoteSize = 5;
enum NoteKind : BYTE { AudioSource = 0x50, AudioControl, VideoSource = 0x60, VideoControl };

DVPack FindNote(std::span<const BYTE> sequence, NoteKind kind) {
    const bool ofSound = kind < VideoSource;
    for (std::size_t i = 0; i < (ofSound ? 9 : 45); ++i) {
        const std::size_t at =
            BlockHeader + (ofSound ? (6 + 16 * i) * BlockSize : (3 + i / 15) * BlockSize + i % 15 * NoteSize);
        if (sequence[at] == kind) {
            return {sequence[at + 1], sequence[at + 2], sequence[at + 3], sequence[at + 4]};
        }
    }
    return {0xFF, 0xFF, 0xFF, 0xFF}; // nothing is said
}

BYTE* FindChunk(std::span<BYTE> bytes, std::string_view name) {
    const auto found = std::ranges::search(bytes, name);
    return found.empty() ? nullptr : found.data();
}

} // namespace

DVINFO ReadDVInfo(std::span<const BYTE> frame) {
    const auto first = frame.first(SequenceSize), second = frame.subspan(frame.size() / 2, SequenceSize);
    return {FindNote(first, AudioSource),
            FindNote(first, AudioControl),
            FindNote(second, AudioSource),
            FindNote(second, AudioControl),
            FindNote(first, VideoSource),
            FindNote(first, VideoControl),
            {}};
}

int ReadSampleRate(std::span<const BYTE> frame) {
    constexpr int Rates[8] = {48'000, 44'100, 32'000};
    return frame.size() < SequenceSize ? 0 : Rates[FindNote(frame.first(SequenceSize), AudioSource)[3] >> 3 & 7];
}

// The record of DV is 8 bytes shorter than that of pictures: just the room for an empty chunk.
void MakeAviOfType1(std::span<BYTE> beginning, const DVINFO& info) {
    struct {
        char name[4];
        DWORD size;
        DVINFO info;
        char filler[4];
        DWORD fillerSize;
    } const format{{'s', 't', 'r', 'f'}, sizeof(DVINFO), info, {'J', 'U', 'N', 'K'}, 0};
    static_assert(sizeof(format) == 8 + sizeof(BITMAPINFOHEADER));

    BYTE *const kind = FindChunk(beginning, "vidsdvsd"), *const old = FindChunk(beginning, "strf");
    if (kind && old && old + sizeof(format) <= beginning.data() + beginning.size()) {
        std::memcpy(kind, "iavs", 4);
        std::memcpy(old, &format, sizeof(format));
    }
}
