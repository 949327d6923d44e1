#include "platform/media/PacketDecoder.h"

#include <mutex>

namespace {

std::mutex finderLock;
DecoderFinder currentFinder; // guarded by it

} // namespace

void SetDecoderFinder(DecoderFinder finder) {
    const std::lock_guard lock(finderLock);
    currentFinder = std::move(finder);
}

std::unique_ptr<PacketDecoder> FindPacketDecoder(const DecoderRequest& stream) {
    DecoderFinder finder;
    {
        const std::lock_guard lock(finderLock);
        finder = currentFinder;
    }
    return finder ? finder(stream) : nullptr;
}
