#pragma once

// How loud the sound is that is about to be heard: measured when it is made, read by whoever shows it. Any thread.

#include "engine/foundation/TimeRange.h"
#include "platform/kernel/RefCount.h"

#include <array>
#include <map>
#include <mutex>

namespace OrvanAV {

class CAudioLevelsCache : public Kernel::CRefCount {
public:
    struct SegLevel {
        CTRange range;                // in playback time
        std::array<float, 2> peaks{}; // of the left and the right channel
    };

    void AddToCache(std::uint32_t source, const SegLevel& level); // one that begins where another does is left out
    // The peak of the last stretch of about this length; false when nothing of the source has been measured there.
    bool GetCacheLevel(std::uint32_t source, float& level, CTPos position, int channel, CTDur duration) const;
    void TidyCache(CTPos position); // drops what ended before it
    void Flush();

private:
    using Levels = std::map<CTPos, SegLevel>; // by their starts

    mutable std::mutex m_lock;
    std::map<std::uint32_t, Levels> m_sources;
};

} // namespace OrvanAV
