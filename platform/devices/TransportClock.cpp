#include "platform/devices/TransportClock.h"

#include <algorithm>

namespace {

constexpr int EmptyPid = 0x1FFF;

int GetPid(std::span<const BYTE> packet) {
    return (packet[1] & 0x1F) << 8 | packet[2];
}

// What its clock says; -1: it has none.
std::int64_t ReadClock(std::span<const BYTE> packet) {
    constexpr BYTE HasExtra = 0x20, HasClock = 0x10;
    if (GetPid(packet) == EmptyPid || !(packet[3] & HasExtra) || packet[4] < 7 || !(packet[5] & HasClock)) {
        return -1;
    }
    std::int64_t coarse = packet[10] >> 7;
    for (int i = 0; i < 4; ++i) {
        coarse |= std::int64_t{packet[static_cast<std::size_t>(6 + i)]} << (25 - 8 * i);
    }
    return coarse * 300 + ((packet[10] & 1) << 8 | packet[11]);
}

} // namespace

bool TransportClock::Next(std::span<BYTE> packet, const std::function<bool(std::span<BYTE>)>& feed) {
    constexpr std::int64_t Longest = 2'000; // packets without a clock: an eighth of a second
    if (!m_held.empty()) {
        std::ranges::copy(m_held, packet.begin());
        m_held.clear();
        return true;
    }
    if (!feed(packet)) {
        return false;
    }
    const std::int64_t filmTime = ReadClock(packet);
    if (m_time > 0 && filmTime < 0 && m_packets < Longest) {
        ++m_packets;
        return true;
    }
    GoOn(filmTime);
    m_held.assign(packet.begin(), packet.end());
    Write(packet);
    return true;
}

void TransportClock::GoOn(std::int64_t filmTime) {
    const std::int64_t passed = filmTime - m_filmTime;
    if (m_time == 0) {
        m_time = second;
    } else if (m_filmTime >= 0 && filmTime >= 0 && passed > 0 && passed < second / 2) {
        m_time += passed;
        m_packetTime = passed / m_packets;
    } else {
        m_time += m_packets * m_packetTime;
    }
    m_filmTime = filmTime;
    m_packets = 1; // the one that follows
}

void TransportClock::Write(std::span<BYTE> packet) const {
    constexpr BYTE ExtraAlone = 0x20, ClockAlone = 0x10;
    const std::int64_t coarse = m_time / 300, fine = m_time % 300;
    const BYTE head[] = {0x47,
                         Pid >> 8,
                         Pid & 0xFF,
                         ExtraAlone,
                         static_cast<BYTE>(packet.size() - 5),
                         ClockAlone,
                         static_cast<BYTE>(coarse >> 25),
                         static_cast<BYTE>(coarse >> 17),
                         static_cast<BYTE>(coarse >> 9),
                         static_cast<BYTE>(coarse >> 1),
                         static_cast<BYTE>((coarse & 1) << 7 | 0x7E | fine >> 8),
                         static_cast<BYTE>(fine)};
    std::ranges::fill(packet, BYTE{0xFF});
    std::ranges::copy(head, packet.begin());
}
