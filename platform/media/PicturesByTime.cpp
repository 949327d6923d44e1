#include "platform/media/PicturesByTime.h"

#include <utility>

extern "C" {
#include <libavcodec/avcodec.h>
#include <libavformat/avformat.h>
}

PicturesByTime::PicturesByTime(AvInput& input, const AVStream& stream, AVCodecContext& decoder)
    : m_input(input), m_stream(stream), m_decoder(decoder), m_packet(av_packet_alloc()) {}

MediaResult PicturesByTime::Read(std::int64_t before, std::shared_ptr<const DecodedPicture>& result) {
    constexpr int Nearby = 2, Farthest = 64; // seconds
    const std::int64_t second = av_rescale_q(1, {1, 1}, m_stream.time_base);
    MediaResult found = MediaResult::Done;
    if (!m_last || m_last->time >= before || m_last->time < before - Nearby * second) {
        m_last.reset();
    } else {
        found = DecodeTo(before);
    }
    for (int back = 1; !m_last && back <= Farthest && found != MediaResult::Stopped; back *= 2) {
        found = FindKey(before - back * second, before);
        if (found == MediaResult::Done) {
            found = DecodeTo(before);
        }
    }
    if (m_last) {
        result = m_last->picture;
        return MediaResult::Done;
    }
    return found == MediaResult::Done ? MediaResult::NothingThere : found;
}

// The first key between these times.
MediaResult PicturesByTime::FindKey(std::int64_t from, std::int64_t before) {
    m_last.reset();
    m_next.reset();
    m_packetWaits = false;
    avcodec_flush_buffers(&m_decoder);
    m_decoder.skip_frame = AVDISCARD_DEFAULT;
    if (!m_input.GoTo(m_stream, from)) {
        return MediaResult::NothingThere;
    }
    MediaResult read = MediaResult::Done;
    while ((read = m_input.ReadPacket(*m_packet, m_stream)) == MediaResult::Done) {
        const bool isKey = (m_packet->flags & AV_PKT_FLAG_KEY) != 0 && m_packet->pts != AV_NOPTS_VALUE;
        if (isKey && m_packet->pts < before) {
            m_packetWaits = true;
            return MediaResult::Done;
        }
        const bool isPast = m_packet->dts != AV_NOPTS_VALUE && m_packet->dts >= before;
        av_packet_unref(m_packet.get());
        if (isPast) {
            return MediaResult::NothingThere;
        }
    }
    return read;
}

// Until a picture has come out that is not before this time.
MediaResult PicturesByTime::DecodeTo(std::int64_t before) {
    MediaResult result = MediaResult::Done;
    while (result == MediaResult::Done && (!m_next || m_next->time < before)) {
        if (m_next) {
            m_last = std::exchange(m_next, std::nullopt);
        }
        Timed next;
        result = DecodeNext(next);
        if (result == MediaResult::Done) {
            m_next = std::move(next);
        }
    }
    return result;
}

MediaResult PicturesByTime::DecodeNext(Timed& next) {
    const std::shared_ptr<AVFrame> frame(av_frame_alloc(), AvDelete());
    int error = avcodec_receive_frame(&m_decoder, frame.get());
    while (error == AVERROR(EAGAIN)) {
        const MediaResult read =
            std::exchange(m_packetWaits, false) ? MediaResult::Done : m_input.ReadPacket(*m_packet, m_stream);
        if (read == MediaResult::Stopped || read == MediaResult::Unreadable) {
            return read;
        }
        avcodec_send_packet(&m_decoder, read == MediaResult::Done ? m_packet.get() : nullptr);
        av_packet_unref(m_packet.get());
        error = avcodec_receive_frame(&m_decoder, frame.get());
    }
    if (error < 0 || frame->best_effort_timestamp == AV_NOPTS_VALUE) {
        return MediaResult::NothingThere;
    }
    next = {frame->best_effort_timestamp, std::make_shared<DecodedPicture>(frame)};
    return MediaResult::Done;
}
