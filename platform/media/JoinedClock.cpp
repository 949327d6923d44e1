#include "platform/media/JoinedClock.h"

#include "platform/media/AvInput.h"

#include <algorithm>
#include <cmath>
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

// Goes through a file in steps. Where the pictures' clock moves on in each about as much as in the one before it, by
// their bytes, there is no joint. Where it does not, shorter steps tell whether only the pictures have changed.
class JointFinder {
public:
    JointFinder(AVFormatContext& context, std::int64_t end)
        : m_context(context), m_stream(FindStream(context)), m_packet(av_packet_alloc()), m_end(end) {}

    bool IsJoined() {
        constexpr std::int64_t Least = 16 << 10; // leads to the next picture: between the two nothing can hide
        constexpr std::int64_t Longest = 4 * Second;
        const std::int64_t most = std::max(std::min<std::int64_t>(m_end / 64, 8 << 20), m_end / 256);
        constexpr std::int64_t Some = 1 << 20; // there may be no more pictures at the end
        std::int64_t step = Least;
        double bytesInTime = INFINITY;
        std::optional<Look> from = LookAt(0);
        while (from && from->place < m_end) {
            const std::optional<Look> to = LookAt(std::min(from->place + step, m_end));
            const auto bytes = static_cast<double>(to ? to->place - from->place : 0);
            const auto time = static_cast<double>(to ? to->time - from->time : 0);
            if (time > 0 && time < MostMissing && (step == Least || IsUsual(time, bytes / bytesInTime))) {
                from = to;
                bytesInTime = bytes / time;
                // The first recording may be short, and so the first steps are.
                const auto longest = static_cast<std::int64_t>(bytesInTime * Longest);
                step = std::clamp(std::min({4 * step, longest, from->place}), Least, most);
            } else if (step > Least) {
                step = std::max(step / 4, Least);
            } else {
                return to || m_end - from->place > Some;
            }
        }
        return !from;
    }

private:
    struct Look {
        std::int64_t place, time; // of the next picture
    };

    static int FindStream(AVFormatContext& context) {
        const int video = av_find_best_stream(&context, AVMEDIA_TYPE_VIDEO, -1, -1, nullptr, 0);
        return video >= 0 ? video : av_find_best_stream(&context, AVMEDIA_TYPE_AUDIO, -1, -1, nullptr, 0);
    }

    static bool IsUsual(double time, double usual) {
        constexpr double Pictures = 0.3 * Second; // of a few some are large
        return time > usual / 2 - Pictures && time < usual * 2 + Pictures;
    }

    std::optional<Look> LookAt(std::int64_t place) {
        if (avformat_seek_file(&m_context, -1, INT64_MIN, place, INT64_MAX, AVSEEK_FLAG_BYTE) < 0) {
            return std::nullopt;
        }
        do {
            av_packet_unref(m_packet.get());
            if (m_bytesLeft <= 0 || av_read_frame(&m_context, m_packet.get()) < 0) {
                return std::nullopt;
            }
            m_bytesLeft -= m_packet->size;
        } while (m_packet->stream_index != m_stream || GetTime(*m_packet) == AV_NOPTS_VALUE);
        return Look{m_packet->pos, GetTime(*m_packet)};
    }

    AVFormatContext& m_context;
    const int m_stream;
    const std::unique_ptr<AVPacket, AvDelete> m_packet;
    const std::int64_t m_end;
    std::int64_t m_bytesLeft = m_end / 4; // that are looked at, or else to read all would be faster
};

} // namespace

bool JoinedClock::IsNeededFor(const AVFormatContext& context) {
    return std::string_view(context.iformat->name).starts_with("mpeg");
}

bool JoinedClock::IsJoined(AVFormatContext& context, std::int64_t end) {
    context.flags |= AVFMT_FLAG_NOPARSE; // when a picture comes stands before it
    const bool isJoined = JointFinder(context, end).IsJoined();
    context.flags &= ~AVFMT_FLAG_NOPARSE;
    return isJoined;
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
