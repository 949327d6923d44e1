#include "engine/capture/TransportTables.h"

#include <algorithm>
#include <array>

namespace OrvanAV {

namespace {

bool BeginsSomething(std::span<const BYTE> packet) {
    return packet[1] & 0x40;
}
int GetPid(const BYTE* at) {
    return (at[0] & 0x1F) << 8 | at[1];
}
std::span<const BYTE> GetContents(std::span<const BYTE> packet) {
    constexpr BYTE HasExtra = 0x20, HasContents = 0x10;
    const std::size_t start = packet[3] & HasExtra ? 5 + packet[4] : 4;
    return packet[3] & HasContents && start < packet.size() ? packet.subspan(start) : std::span<const BYTE>();
}

} // namespace

void TransportTables::Look(std::span<const BYTE> packet) {
    const int pid = GetPid(&packet[1]);
    if (!BeginsSomething(packet) || (pid != 0 && pid != m_streamsPid)) {
        return;
    }
    (pid == 0 ? m_programs : m_streams).assign(packet.begin(), packet.end());
    if (pid == 0) {
        // After the distance to the table and its head of 8 bytes stand the programs: a number, and where they are told
        // of. Number 0 is none.
        const std::span<const BYTE> contents = GetContents(packet);
        for (std::size_t at = contents.empty() ? 0 : 1 + contents[0] + 8; at > 0 && at + 4 <= contents.size();
             at += 4) {
            if (contents[at] || contents[at + 1]) {
                m_streamsPid = GetPid(&contents[at + 2]);
                return;
            }
        }
    }
}

std::vector<BYTE> TransportTables::Get() const {
    std::vector<BYTE> packets = m_programs;
    packets.insert(packets.end(), m_streams.begin(), m_streams.end());
    return packets;
}

bool TransportTables::BeginsKeyPicture(std::span<const BYTE> packet) {
    constexpr std::array<BYTE, 3> Start{0, 0, 1};
    constexpr std::array<BYTE, 4> Sequence{0, 0, 1, 0xB3}; // stands before such a picture
    const std::span<const BYTE> contents = GetContents(packet);
    return BeginsSomething(packet) && contents.size() > Start.size() && std::ranges::equal(contents.first(3), Start) &&
           (contents[3] & 0xF0) == 0xE0 && !std::ranges::search(contents, Sequence).empty();
}

} // namespace OrvanAV
