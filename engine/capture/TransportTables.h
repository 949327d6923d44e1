#pragma once

// Remembers what a transport stream says of its programs, so that a file that begins in the middle of it can begin with
// that.

#include "platform/base/Types.h"

#include <cstddef>
#include <span>
#include <vector>

namespace OrvanAV {

class TransportTables {
public:
    static constexpr std::size_t PacketSize = 188;

    void Look(std::span<const BYTE> packet);
    std::vector<BYTE> Get() const; // whole packets; empty: nothing has been said yet

    static bool BeginsKeyPicture(std::span<const BYTE> packet); // one that needs no other before it

private:
    std::vector<BYTE> m_programs, m_streams; // packets
    int m_streamsPid = 0;                    // of the second; 0: unknown
};

} // namespace OrvanAV
