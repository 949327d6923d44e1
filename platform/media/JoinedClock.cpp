#include "platform/media/JoinedClock.h"

#include "platform/media/AvInput.h"

#include <algorithm>
#include <string_view>

extern "C" {
#include <libavformat/avformat.h>
}

namespace {

constexpr std::int64_t Second = 90'000;               // in the units of these containers
constexpr std::int64_t MostMissing = 10 * Second;     // sound and pictures can be lost for so long
constexpr std::int64_t Round = std::int64_t{1} << 33; // after 26 hours they count from 0 again

} // namespace

bool JoinedClock::IsNeededFor(const AVFormatContext& context) {
    return std::string_view(context.iformat->name).starts_with("mpeg");
}

JoinedClock::JoinedClock(const AVFormatContext& context) : m_context(context) {}

void JoinedClock::Follow(AVPacket& packet) {
    const auto stream = static_cast<std::size_t>(packet.stream_index);
    const std::int64_t time = packet.dts != AV_NOPTS_VALUE ? packet.dts : packet.pts;
    if (time == AV_NOPTS_VALUE || !AvInput::HasNumber(*m_context.streams[stream])) {
        return;
    }
    if (packet.pts != AV_NOPTS_VALUE && time - packet.pts > Round / 2) { // it is shown after that
        packet.pts += Round;
    }
    if (packet.pts != AV_NOPTS_VALUE && std::abs(packet.pts - time) > MostMissing) {
        packet.pts = AV_NOPTS_VALUE;
    }
    const std::int64_t shown = packet.pts != AV_NOPTS_VALUE ? packet.pts : time;
    m_last.resize(m_context.nb_streams); // some begin late
    std::optional<std::int64_t>& last = m_last[stream];
    const auto goesOn = [&](std::int64_t shift) {
        return !last || (time + shift > *last - Second / 2 && time + shift < *last + MostMissing);
    };
    const auto isNext = [&](std::int64_t shift) { return std::abs(time + shift - *last) < Second / 2; };
    if (last && !isNext(m_shift) && isNext(m_otherShift)) { // the last sound of a file comes after the next's pictures
        std::swap(m_shift, m_otherShift);
    }
    if (!goesOn(m_shift)) {
        std::swap(m_shift, m_otherShift);
        if (!goesOn(m_shift)) {
            m_shift = goesOn(m_otherShift + Round) ? m_otherShift + Round : m_end - shown;
        }
    }
    last = time + m_shift;
    m_end = std::max(m_end, shown + packet.duration + m_shift);
}
