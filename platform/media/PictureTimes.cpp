#include "platform/media/PictureTimes.h"

#include "platform/media/UnpackedPictures.h"

#include <algorithm>
#include <iterator>
#include <map>
#include <string_view>
#include <utility>

extern "C" {
#include <libavcodec/avcodec.h>
#include <libavformat/avformat.h>
}

namespace {

constexpr std::size_t MostWaiting = 32; // pictures, for one that is decoded later and shown before them

bool IsInStream(const AvInput& input) {
    const std::string_view container = input.Context()->iformat->name;
    return container == "mpeg" || container == "mpegts";
}
bool IsOnDisc(const AvInput& input, const AVStream& stream) {
    const AVCodecID codec = stream.codecpar->codec_id;
    return IsInStream(input) && (codec == AV_CODEC_ID_MPEG1VIDEO || codec == AV_CODEC_ID_MPEG2VIDEO);
}

} // namespace

PictureTimes::PictureTimes(AvInput& input, AVStream& stream)
    : m_input(input), m_stream(stream), m_order(stream), m_isOnDisc(IsOnDisc(input, stream)),
      m_isInStream(IsInStream(input)), m_isOrderKnown(m_order.IsToldByPictures()), m_hasOnlyOrder(m_isOrderKnown) {}

void PictureTimes::Add(const AVPacket& packet, bool isShown) {
    MendLastTime(packet);
    const bool isToldByFile = packet.pos >= 0; // and not counted on by the library
    if (m_isOnDisc && isToldByFile && ++m_told == 2 && m_taken.empty() && packet.dts <= m_lastDts) {
        MendFirstTimes(m_lastDts + packet.duration - packet.dts);
    } else if (m_isOnDisc && packet.dts != AV_NOPTS_VALUE && packet.dts <= m_lastDts) {
        ShowAllBefore(m_lastDts + packet.duration);
    }
    // Where the header of a packet lies in two blocks, the library gives it the times of the next one.
    if (m_isInStream && m_isOrderKnown && packet.pts != AV_NOPTS_VALUE && !m_waiting.empty() &&
        packet.pts == m_waiting.back().pts && packet.dts == m_decoded.back()) {
        m_waiting.back().pts = AV_NOPTS_VALUE;
        ++m_lacking;
    }
    m_hasOnlyOrder = m_hasOnlyOrder && packet.pts == AV_NOPTS_VALUE && packet.dts > m_lastDts;
    if (packet.dts != AV_NOPTS_VALUE) {
        m_dtsBefore = std::exchange(m_lastDts, packet.dts);
    }
    m_hasOneTimeOnly = m_hasOneTimeOnly && packet.pts == packet.dts && packet.pts != AV_NOPTS_VALUE;
    m_isOrderKnown = m_isOrderKnown && (m_isInStream || packet.pts == packet.dts || packet.pts == AV_NOPTS_VALUE);
    const std::int64_t order = m_isOrderKnown ? m_order.GetNext(packet) : 0;
    if (isShown) {
        m_waiting.push_back({{packet.pts, static_cast<std::int32_t>(m_decoded.size())}, order});
        m_lacking += packet.pts == AV_NOPTS_VALUE;
    }
    m_decoded.push_back(packet.dts);
    if (m_isOnDisc) {
        GiveNextTime(packet);
    }
}

std::vector<PictureTimes::Picture> PictureTimes::Take() {
    constexpr std::size_t AtOnce = 256;
    if (m_waiting.size() < AtOnce || m_lastDts == AV_NOPTS_VALUE) {
        return {};
    }
    // No later picture is shown before its packet's own time.
    const std::int64_t certain = std::min(m_lastDts, m_dtsBefore);
    if (m_hasOneTimeOnly) {
        return TakeBefore(GiveTimesInOrder());
    }
    if (m_hasOnlyOrder) {
        return TakeBefore(GiveLaterTimesInOrder());
    }
    if (m_lacking == 0 || m_isOnDisc) {
        return TakeBefore(certain);
    }
    return m_isInStream && m_isOrderKnown ? TakeBefore(GiveTimesBetween(certain)) : std::vector<Picture>();
}

std::vector<PictureTimes::Picture> PictureTimes::TakeRest() {
    if (m_lacking > 0 && m_isInStream && m_isOrderKnown) {
        GiveTimesBetween(INT64_MAX);
    }
    const bool hasTimes = m_lastDts != AV_NOPTS_VALUE;
    if ((!m_isOnDisc || !hasTimes) && m_lacking * 2 > m_waiting.size()) {
        GiveTimesOf(m_isOrderKnown ? SortByOrder() : DecodeOrder());
    } else if (m_lacking > 0) {
        GiveUnusedTimes();
    } else if (m_hasOneTimeOnly) {
        GiveTimesInOrder();
    }
    return TakeBefore(INT64_MAX);
}

std::vector<PictureTimes::Picture> PictureTimes::TakeBefore(std::int64_t time) {
    const auto certain = std::stable_partition(m_waiting.begin(), m_waiting.end(), [time](const Picture& picture) {
        return picture.pts != AV_NOPTS_VALUE && picture.pts < time;
    });
    std::vector<Picture> taken(m_waiting.begin(), certain);
    std::ranges::sort(taken, {}, [](const Picture& picture) { return std::pair(picture.pts, picture.packet); });
    m_waiting.erase(m_waiting.begin(), certain);
    m_taken.insert(m_taken.end(), taken.begin(), taken.end());
    return taken;
}

AVRational PictureTimes::GetRate() const {
    return m_stream.avg_frame_rate.num > 0 ? m_stream.avg_frame_rate : AVRational{25, 1};
}

// The last packet has a time far behind that of the next one, which follows the one before it: that time is damaged.
// Left alone, it would make a clip of weeks.
void PictureTimes::MendLastTime(const AVPacket& next) {
    std::vector<std::int64_t>& decoded = m_decoded;
    if (decoded.size() < 2 || next.dts == AV_NOPTS_VALUE || decoded.back() == AV_NOPTS_VALUE) {
        return;
    }
    const auto second = static_cast<std::int64_t>(1 / av_q2d(m_stream.time_base));
    const std::int64_t before = decoded[decoded.size() - 2];
    if (before == AV_NOPTS_VALUE || next.dts < before || decoded.back() < next.dts + second) {
        return;
    }
    const std::int64_t between = before + (next.dts - before) / 2;
    if (!m_waiting.empty()) {
        Picture& last = m_waiting.back();
        if (last.packet + std::size_t{1} == decoded.size() && last.pts != AV_NOPTS_VALUE) {
            last.pts += between - decoded.back();
        }
    }
    decoded.back() = between;
}

// Where a recording was cut in the middle of a picture, the library gives the first time to the wrong one and counts on
// from there. When the file next says a time, all before it turn out to lie earlier.
void PictureTimes::MendFirstTimes(std::int64_t late) {
    const auto mend = [late](std::int64_t time) { return time == AV_NOPTS_VALUE ? time : time - late; };
    for (Picture& picture : m_waiting) {
        picture.pts = mend(picture.pts);
    }
    std::ranges::transform(m_decoded, m_decoded.begin(), mend);
    for (std::multiset<std::int64_t>* const times : {&m_free, &m_used}) {
        std::multiset<std::int64_t> mended;
        std::ranges::transform(*times, std::inserter(mended, mended.end()), mend);
        times->swap(mended);
    }
}

// Where a disc was joined, the last picture of the first part still waits for its time. If it took one of the second,
// each there would take that of the next.
void PictureTimes::ShowAllBefore(std::int64_t joint) {
    for (Picture& picture : m_waiting) {
        picture.pts = picture.pts == AV_NOPTS_VALUE ? joint : picture.pts;
    }
    m_lacking = 0;
    m_free.clear();
    m_used.clear();
}

// On discs, what lacks a time stamp gets the next time that no other picture has. So a long file can be used at once.
void PictureTimes::GiveNextTime(const AVPacket& packet) {
    const auto moveOrAdd = [](std::int64_t time, std::multiset<std::int64_t>& from, std::multiset<std::int64_t>& to) {
        if (const auto found = from.find(time); found != from.end()) {
            from.erase(found);
        } else {
            to.insert(time);
        }
    };
    moveOrAdd(packet.dts, m_used, m_free);
    if (packet.pts != AV_NOPTS_VALUE) {
        moveOrAdd(packet.pts, m_free, m_used);
    }
    constexpr std::int64_t LongestWait = 36'000; // from decoding to showing: 0.4 s on the clock of discs
    for (auto picture = m_waiting.begin(); m_lacking && picture != m_waiting.end(); ++picture) {
        if (picture->pts != AV_NOPTS_VALUE) {
            continue;
        }
        const std::int64_t decoded = m_decoded[static_cast<std::size_t>(picture->packet)];
        auto next = m_free.upper_bound(decoded);
        if (next == m_free.end() || *next > decoded + LongestWait) {
            if (packet.dts < decoded + LongestWait) {
                return; // it may still come
            }
            // The library has given its time to the picture before, and that one's is left.
            next = m_free.lower_bound(decoded - LongestWait / 3);
        }
        if (next == m_free.end() || *next > decoded + LongestWait) {
            picture->pts = decoded;
        } else {
            picture->pts = *next;
            m_free.erase(next);
        }
        if (picture->pts < decoded && picture != m_waiting.begin() && std::prev(picture)->pts == decoded) {
            std::swap(picture->pts, std::prev(picture)->pts);
        }
        --m_lacking;
    }
}

// What lacks a time is shown between the pictures beside it. Of those behind this time some may still come. Returns
// until when all have their time.
std::int64_t PictureTimes::GiveTimesBetween(std::int64_t certain) {
    const std::int64_t usual = av_rescale_q(1, av_inv_q(GetRate()), m_stream.time_base);
    const auto isKnown = [](const Picture& picture) { return picture.pts != AV_NOPTS_VALUE; };
    std::ranges::stable_sort(m_waiting, {}, &Waiting::order);
    auto first = std::ranges::find_if_not(m_waiting, isKnown);
    while (first != m_waiting.end()) {
        const Picture* const before = first != m_waiting.begin() ? &*std::prev(first)
                                      : !m_taken.empty()         ? &m_taken.back()
                                                                 : nullptr;
        const auto next = std::find_if(first, m_waiting.end(), isKnown);
        const bool isLast = next == m_waiting.end();
        if ((isLast && !before) || (certain != INT64_MAX && (isLast || next->pts >= certain))) {
            certain = before ? before->pts : INT64_MIN;
            break;
        }
        const std::int64_t count = next - first;
        const std::int64_t from = before ? before->pts : next->pts - usual * (count + 1);
        const std::int64_t to = isLast ? from + usual * (count + 1) : next->pts;
        for (std::int64_t i = 0; i < count; ++i) {
            first[i].pts = from + (to - from) * (i + 1) / (count + 1);
        }
        m_lacking -= static_cast<std::size_t>(count);
        first = std::find_if_not(next, m_waiting.end(), isKnown);
    }
    std::ranges::sort(m_waiting, {}, &Waiting::packet);
    return certain;
}

// Some containers stamp only one picture in several. The times at which packets are decoded are those at which pictures
// are shown, in another order: a picture that others are built on is shown later than it is decoded, at the next time
// that no other picture has.
void PictureTimes::GiveUnusedTimes() {
    std::multiset<std::int64_t> free;
    for (const std::int64_t time : m_decoded) {
        if (time != AV_NOPTS_VALUE) {
            free.insert(time);
        }
    }
    const std::int64_t last = free.empty() ? 0 : *free.rbegin();
    const std::int64_t step = free.empty() ? 1 : std::max<std::int64_t>((last - *free.begin()) / std::ssize(free), 1);
    const auto use = [&free](const Picture& picture) {
        if (const auto found = free.find(picture.pts); found != free.end()) {
            free.erase(found);
        }
    };
    std::ranges::for_each(m_taken, use);
    std::ranges::for_each(m_waiting, use);

    std::int64_t behind = last; // where the times of the packets end, pictures go on
    for (Picture& picture : m_waiting) {
        if (picture.pts == AV_NOPTS_VALUE) {
            const auto next = free.upper_bound(m_decoded[static_cast<std::size_t>(picture.packet)]);
            picture.pts = next == free.end() ? behind += step : *next;
            if (next != free.end()) {
                free.erase(next);
            }
        }
    }
}

// Where each packet has only the time at which it is decoded, the n-th picture shown has the n-th of these times. Those
// before the time that comes back are certain: pictures behind them may still follow.
std::int64_t PictureTimes::GiveTimesInOrder() {
    auto& pictures = m_waiting;
    std::vector<std::int64_t> times;
    for (const Picture& picture : pictures) {
        times.push_back(picture.pts);
    }
    std::ranges::sort(times);
    std::ranges::stable_sort(pictures, {}, &Waiting::order);
    for (std::size_t i = 0; i < times.size(); ++i) {
        pictures[i].pts = times[i];
    }
    return times.size() > MostWaiting ? times[times.size() - MostWaiting] : INT64_MIN;
}

// The same, where no packet has a time of showing. GiveTimesOf would give the same times, but only at the file's end.
std::int64_t PictureTimes::GiveLaterTimesInOrder() {
    std::ranges::stable_sort(m_waiting, {}, &Waiting::order);
    auto next = m_taken.size() + static_cast<std::size_t>(m_stream.codecpar->video_delay);
    for (Picture& picture : m_waiting) {
        picture.pts = next < m_decoded.size() ? m_decoded[next] : AV_NOPTS_VALUE;
        ++next;
    }
    return m_waiting[m_waiting.size() - MostWaiting].pts;
}

// Containers without such times leave the order to the decoder: it gets each packet's number, and gives it back with
// the picture.
PictureTimes::ShownOrder PictureTimes::DecodeOrder() {
    ShownOrder order;
    const std::unique_ptr<AVCodecContext, AvDelete> codec(
        avcodec_alloc_context3(avcodec_find_decoder(m_stream.codecpar->codec_id)));
    const std::unique_ptr<AVPacket, AvDelete> packet(av_packet_alloc());
    const std::unique_ptr<AVFrame, AvDelete> frame(av_frame_alloc());
    UnpackedPictures packets(m_stream);
    avcodec_parameters_to_context(codec.get(), &packets.GetCodec());
    codec->skip_idct = AVDISCARD_ALL; // only the order counts
    codec->skip_loop_filter = AVDISCARD_ALL;
    codec->thread_count = 4;
    m_input.Need(AvInput::WholePackets, m_stream);
    if (codec->codec && avcodec_open2(codec.get(), nullptr, nullptr) >= 0 && m_input.Rewind(m_stream)) {
        const auto receive = [&] {
            while (avcodec_receive_frame(codec.get(), frame.get()) >= 0) {
                order.packets.push_back(frame->pts);
            }
        };
        for (std::int64_t number = 0; m_input.ReadPacket(*packet, m_stream) == MediaResult::Done; ++number) {
            packets.Unpack(*packet);
            packet->pts = number;
            packet->dts = AV_NOPTS_VALUE;
            avcodec_send_packet(codec.get(), packet.get());
            av_packet_unref(packet.get());
            receive();
        }
        avcodec_send_packet(codec.get(), nullptr);
        receive();
    }
    order.delay = codec->has_b_frames;
    return order;
}

// The same, where the pictures have said it themselves.
PictureTimes::ShownOrder PictureTimes::SortByOrder() const {
    std::vector<Waiting> pictures = m_waiting;
    std::ranges::stable_sort(pictures, {}, &Waiting::order);
    ShownOrder order{{}, m_stream.codecpar->video_delay};
    for (const Picture& picture : m_taken) {
        order.packets.push_back(picture.packet);
    }
    for (const Picture& picture : pictures) {
        order.packets.push_back(picture.packet);
    }
    return order;
}

// Times are then those of the packets, in the order found.
void PictureTimes::GiveTimesOf(const ShownOrder& order) {
    const AVRational rate = GetRate();
    const std::int64_t start = m_stream.start_time != AV_NOPTS_VALUE ? m_stream.start_time : 0;
    std::vector<std::int64_t> times;
    for (const std::int64_t time : m_decoded) {
        const std::int64_t byRate = start + av_rescale_q(std::ssize(times), av_inv_q(rate), m_stream.time_base);
        times.push_back(time != AV_NOPTS_VALUE ? time : byRate);
    }
    for (Picture& picture : m_waiting) {
        picture.pts = times[static_cast<std::size_t>(picture.packet)];
    }
    // The n-th picture shown has the n-th time after those for which the decoder has waited: where packets are missing
    // at the start, all pictures come later.
    std::vector<std::int64_t> sorted = times;
    std::sort(sorted.begin(), sorted.end());
    const std::int64_t step =
        sorted.size() < 2 ? 1 : std::max<std::int64_t>((sorted.back() - sorted.front()) / (std::ssize(sorted) - 1), 1);
    const auto delay = std::min<std::ptrdiff_t>(order.delay, std::ssize(sorted));
    for (std::ptrdiff_t i = 0; i < delay; ++i) {
        sorted.push_back(sorted.back() + step);
    }
    sorted.erase(sorted.begin(), sorted.begin() + delay);
    std::map<std::int64_t, std::int64_t> timeOfPacket;
    for (std::size_t i = 0; i < std::min(order.packets.size(), sorted.size()); ++i) {
        timeOfPacket[order.packets[i]] = sorted[i];
    }
    for (Picture& picture : m_waiting) {
        if (const auto found = timeOfPacket.find(picture.packet); found != timeOfPacket.end()) {
            picture.pts = found->second;
        }
    }
}
