#include "platform/media/PsdImage.h"

#include <algorithm>
#include <cstdint>
#include <string>
#include <string_view>

extern "C" {
#include <libavcodec/packet.h>
}

namespace {

// The highest byte comes first. Behind the end there are zeros.
std::size_t GetNumber(std::string_view file, std::size_t at, int bytes) {
    std::size_t value = 0;
    for (int i = 0; i < bytes; ++i, ++at) {
        value = value << 8 | (at < file.size() ? static_cast<std::uint8_t>(file[at]) : 0);
    }
    return value;
}

// A count up to 127 stands before so many bytes and one more, one from 129 before a byte that comes 257 - count times.
void Unpack(std::string_view packed, std::size_t length, std::string& out) {
    const std::size_t end = out.size() + length;
    for (std::size_t at = 0; at < packed.size() && out.size() < end;) {
        const auto count = static_cast<std::uint8_t>(packed[at++]);
        if (count < 128) {
            out += packed.substr(at, count + 1u);
            at = std::min(at + count + 1u, packed.size());
        } else if (count > 128 && at < packed.size()) {
            out.append(257u - count, packed[at++]);
        }
    }
    out.resize(end);
}

} // namespace

void KeepJoinedPicture(AVPacket& packet) {
    enum Place : std::size_t { Channels = 12, Height = 14, Width = 18, Depth = 22, Mode = 24, Sections = 26 };
    enum ColourMode : std::size_t { Grey = 1, Print = 4, Duotone = 8 };
    const std::string_view file(reinterpret_cast<const char*>(packet.data), static_cast<std::size_t>(packet.size));
    const std::size_t channels = GetNumber(file, Channels, 2), height = GetNumber(file, Height, 4),
                      depth = GetNumber(file, Depth, 2), mode = GetNumber(file, Mode, 2);
    const std::size_t rowLength = GetNumber(file, Width, 4) * depth / 8;
    const std::size_t colours = mode == Grey || mode == Duotone ? 1 : mode == Print ? 4 : 3;
    std::size_t at = Sections, layers = 0;
    for (int section = 0; section < 3; ++section) {
        layers = at;
        at += 4 + GetNumber(file, at, 4);
    }
    const std::size_t packing = GetNumber(file, at, 2), rowCount = channels * height;
    constexpr std::size_t Most = 1 << 30; // bytes
    if (!file.starts_with("8BPS") || at + 2 > file.size() || packing > 1 || (depth != 8 && depth != 16) ||
        channels < colours || rowLength == 0 || height == 0 || height > Most / 8 / rowLength) {
        return;
    }
    const bool isFirstSelectionOpacity = GetNumber(file, layers + 8, 2) >> 15; // the count of layers is negative
    const std::size_t kept =
        channels == colours + 1 || (channels > colours && isFirstSelectionOpacity) ? colours + 1 : colours;
    std::string whole(file.substr(0, Sections));
    whole[Channels] = 0;
    whole[Channels + 1] = static_cast<char>(kept);
    whole.append(3 * 4 + 2, 0); // no sections, and nothing is packed
    at += 2;
    std::size_t row = packing ? at + 2 * rowCount : at; // behind the lengths of all rows
    for (std::size_t i = 0; i < kept * height; ++i) {
        const std::size_t length = packing ? GetNumber(file, at + 2 * i, 2) : rowLength;
        const std::string_view bytes = file.substr(std::min(row, file.size()), length);
        if (packing) {
            Unpack(bytes, rowLength, whole);
        } else {
            whole += bytes;
        }
        row += length;
    }
    whole.resize(Sections + 3 * 4 + 2 + kept * height * rowLength);
    av_packet_unref(&packet);
    if (av_new_packet(&packet, static_cast<int>(whole.size())) >= 0) {
        std::ranges::copy(whole, packet.data);
    }
}
