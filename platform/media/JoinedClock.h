#pragma once

// Inside this folder: recordings of television, and MPEG files that were joined, hold several stretches whose time
// stamps each begin anew, or jump. This puts them behind each other on one clock, all streams by the same amount.

#include <cstdint>
#include <optional>
#include <vector>

struct AVFormatContext;
struct AVPacket;

class JoinedClock {
public:
    static bool IsNeededFor(const AVFormatContext& context);
    // Looks at places up to this one, which takes a moment. True also where that does not tell.
    static bool IsJoined(AVFormatContext& context, std::int64_t end);

    explicit JoinedClock(const AVFormatContext& context);

    // Of every packet of the file, from its start on. A damaged time of showing is taken away.
    void Follow(AVPacket& packet);
    // What the stamps of the packet followed last lack to stand on the one clock.
    std::int64_t GetShift() const { return m_shift; }

private:
    const AVFormatContext& m_context;
    std::vector<std::optional<std::int64_t>> m_last; // for each stream, when its last packet is decoded
    std::int64_t m_end = 0;                          // of all that was there so far
    std::int64_t m_shift = 0;
    std::int64_t m_otherShift = 0; // of the stretch before, whose last packets may follow, or of one damaged packet
};
