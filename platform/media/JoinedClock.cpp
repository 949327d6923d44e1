#include "platform/media/JoinedClock.h"

#include "platform/media/AvInput.h"

#include <algorithm>
#include <numeric>
#include <string_view>

extern "C" {
#include <libavformat/avformat.h>
}

namespace {

constexpr std::int64_t Second = 90'000;               // in the units of these containers
constexpr std::int64_t MostMissing = 10 * Second;     // sound and pictures can be lost for so long
constexpr std::int64_t Round = std::int64_t{1} << 33; // after 26 hours they count from 0 again

std::int64_t GetTime(const AVPacket& packet) {
    return packet.dts != AV_NOPTS_VALUE ? packet.dts : packet.pts;
}

// Where the time grows evenly from one place to another near it, there is no joint between them. Only around the others
// the packets are read.
class JointFinder {
public:
    explicit JointFinder(AVFormatContext& context) : m_context(context), m_packet(av_packet_alloc()) {}

    std::optional<std::int64_t> FindShiftAt(std::int64_t end) {
        constexpr std::int64_t Apart = 16 << 20, MostParts = 128;
        const std::int64_t parts = std::clamp<std::int64_t>(end / Apart, 1, MostParts);
        std::int64_t shift = 0;
        Look from = LookAt(0);
        for (std::int64_t part = 1; part <= parts; ++part) {
            const Look to = LookAt(end * part / parts);
            shift += FindShift(from, to);
            from = to;
        }
        return m_jointsLeft > 0 ? std::optional(shift) : std::nullopt;
    }

private:
    struct Look {
        std::int64_t place, time; // of the next packet
    };

    bool GoTo(std::int64_t place) {
        return avformat_seek_file(&m_context, -1, INT64_MIN, place, INT64_MAX, AVSEEK_FLAG_BYTE) >= 0;
    }
    bool Read() { // the next packet with a time
        do {
            av_packet_unref(m_packet.get());
            if (av_read_frame(&m_context, m_packet.get()) < 0) {
                return false;
            }
        } while (GetTime(*m_packet) == AV_NOPTS_VALUE ||
                 !AvInput::HasNumber(*m_context.streams[m_packet->stream_index]));
        return true;
    }
    Look LookAt(std::int64_t place) {
        m_jointsLeft = GoTo(place) && Read() ? m_jointsLeft : 0;
        return {place, GetTime(*m_packet)};
    }

    std::int64_t FindShift(const Look& from, const Look& to) {
        constexpr std::int64_t Near = 256 << 10, MostUneven = 2 * Second, Longest = 30 * Second;
        if (m_jointsLeft <= 0) {
            return 0;
        }
        if (to.place - from.place < Near) {
            const std::int64_t shift = ReadShift(from.place, to.place);
            m_jointsLeft -= shift != 0;
            return shift;
        }
        const Look middle = LookAt(std::midpoint(from.place, to.place));
        const std::int64_t before = middle.time - from.time, after = to.time - middle.time;
        const bool isEven =
            before > 0 && after > 0 && before + after < Longest && std::abs(before - after) < MostUneven;
        return isEven ? 0 : FindShift(from, middle) + FindShift(middle, to);
    }

    std::int64_t ReadShift(std::int64_t from, std::int64_t to) {
        constexpr std::int64_t Before = 1 << 20; // there each stream has a packet, which tells how it goes on
        JoinedClock clock(m_context);
        std::optional<std::int64_t> first;
        for (bool isThere = GoTo(std::max<std::int64_t>(from - Before, 0)); isThere && Read();) {
            clock.Follow(*m_packet);
            if (!first && m_packet->pos >= from) {
                first = clock.GetShift();
            }
            if (m_packet->pos >= to) {
                break;
            }
        }
        return clock.GetShift() - first.value_or(clock.GetShift());
    }

    AVFormatContext& m_context;
    const std::unique_ptr<AVPacket, AvDelete> m_packet;
    int m_jointsLeft = 25; // where the parts are short, the time may seem to grow evenly over several
};

} // namespace

bool JoinedClock::IsNeededFor(const AVFormatContext& context) {
    return std::string_view(context.iformat->name).starts_with("mpeg");
}

std::optional<std::int64_t> JoinedClock::FindShiftAt(AVFormatContext& context, std::int64_t place) {
    return JointFinder(context).FindShiftAt(place);
}

JoinedClock::JoinedClock(const AVFormatContext& context) : m_context(context) {}

void JoinedClock::Follow(AVPacket& packet) {
    const auto stream = static_cast<std::size_t>(packet.stream_index);
    const std::int64_t time = GetTime(packet);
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
