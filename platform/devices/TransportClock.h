#pragma once

// Inside this folder: gives a transport stream that goes on a tape a clock that never jumps.
//
// The library for the port sends packets as fast as the clock in them says. It stands still where that goes back, as
// between two recordings, and gives up where there is none, as in the empty packets before and after a film. So it gets
// packets with a clock of their own, and those of the film stay as they are.

#include "platform/base/Types.h"

#include <cstdint>
#include <functional>
#include <span>
#include <vector>

class TransportClock {
public:
    static constexpr int Pid = 0x1FFE; // of its packets; no program has it

    // The next packet of 188 bytes: a clock when one is due, else what `feed` fills in. False: the end.
    bool Next(std::span<BYTE> packet, const std::function<bool(std::span<BYTE>)>& feed);

private:
    // In steps of 1/27 of a microsecond.
    static constexpr std::int64_t second = 27'000'000;

    void GoOn(std::int64_t filmTime);
    void Write(std::span<BYTE> packet) const;

    std::int64_t m_time = 0;      // of the last packet of the clock; 0: there was none
    std::int64_t m_filmTime = -1; // the same by the film's own clock; -1: it has not told
    std::int64_t m_packets = 0;   // since then
    std::int64_t m_packetTime = second * 188 * 8 / 25'000'000;
    std::vector<BYTE> m_held; // it follows the clock
};
