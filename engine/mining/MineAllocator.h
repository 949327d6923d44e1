#pragma once

// Decoders write their pictures straight into the engine's blocks of memory. A picture holds its block for as long as
// it lives, and no decoder waits for that; what one file's reader lets go serves the next.

#include <cstddef>
#include <memory>

namespace OrvanAV {

class CMineAllocator {
public:
    // With anything in it; null when there is no memory.
    static std::shared_ptr<std::byte> GetBuffer(std::size_t bytes);
};

} // namespace OrvanAV
