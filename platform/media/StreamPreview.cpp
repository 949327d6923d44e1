#include "platform/media/StreamPreview.h"

#include "platform/media/AvInput.h"

#include <algorithm>

extern "C" {
#include <libavcodec/avcodec.h>
#include <libavformat/avformat.h>
}

namespace {

constexpr std::size_t mostWaiting = 8 << 20; // two seconds of HDV

} // namespace

StreamPreview::StreamPreview() : m_thread([this] { Decode(); }) {}

StreamPreview::~StreamPreview() {
    {
        const std::lock_guard lock(m_lock);
        m_isEnding = true;
        m_hasData.notify_one();
    }
    m_thread.join();
}

void StreamPreview::Feed(std::span<const BYTE> packets) {
    const std::lock_guard lock(m_lock);
    if (m_waiting.size() > mostWaiting) {
        m_waiting.clear(); // the decoder finds its way again
    }
    m_waiting.insert(m_waiting.end(), packets.begin(), packets.end());
    m_hasData.notify_one();
}

std::shared_ptr<const DecodedPicture> StreamPreview::TakePicture(double& pixelAspect) {
    const std::lock_guard lock(m_lock);
    pixelAspect = m_pixelAspect;
    return std::exchange(m_picture, nullptr);
}

int StreamPreview::Read(void* self, unsigned char* data, int count) {
    return static_cast<StreamPreview*>(self)->Take({data, static_cast<std::size_t>(count)});
}

int StreamPreview::Take(std::span<BYTE> data) {
    std::unique_lock lock(m_lock);
    m_hasData.wait(lock, [this] { return !m_waiting.empty() || m_isEnding; });
    if (m_isEnding) {
        return AVERROR_EOF;
    }
    const std::size_t count = std::min(data.size(), m_waiting.size());
    std::copy_n(m_waiting.begin(), count, data.begin());
    m_waiting.erase(m_waiting.begin(), m_waiting.begin() + static_cast<std::ptrdiff_t>(count));
    return static_cast<int>(count);
}

void StreamPreview::Decode() {
    constexpr int bufferSize = 188 * 100;
    AVFormatContext* context = avformat_alloc_context();
    AVIOContext* io = avio_alloc_context(static_cast<unsigned char*>(av_malloc(bufferSize)), bufferSize, 0, this, Read,
                                         nullptr, nullptr);
    context->pb = io;
    context->probesize = 1 << 20;
    context->max_analyze_duration = AV_TIME_BASE / 2;
    const AVInputFormat* const format = av_find_input_format("mpegts");
    if (avformat_open_input(&context, nullptr, format, nullptr) >= 0) { // frees the context on failure
        avformat_find_stream_info(context, nullptr);
        const AVCodec* codec = nullptr;
        const int number = av_find_best_stream(context, AVMEDIA_TYPE_VIDEO, -1, -1, &codec, 0);
        const std::unique_ptr<AVCodecContext, AvDelete> decoder(avcodec_alloc_context3(codec));
        const std::unique_ptr<AVPacket, AvDelete> packet(av_packet_alloc());
        if (number >= 0 && avcodec_parameters_to_context(decoder.get(), context->streams[number]->codecpar) >= 0 &&
            avcodec_open2(decoder.get(), codec, nullptr) >= 0) {
            while (av_read_frame(context, packet.get()) >= 0) {
                if (packet->stream_index == number) {
                    avcodec_send_packet(decoder.get(), packet.get()); // a tape has damaged places
                }
                av_packet_unref(packet.get());
                std::shared_ptr<AVFrame> frame(av_frame_alloc(), AvDelete());
                if (avcodec_receive_frame(decoder.get(), frame.get()) >= 0) {
                    const AVRational aspect = frame->sample_aspect_ratio;
                    const std::lock_guard lock(m_lock);
                    m_pixelAspect = aspect.num > 0 ? av_q2d(aspect) : 1;
                    m_picture = std::make_shared<const DecodedPicture>(std::move(frame));
                }
            }
        }
        avformat_close_input(&context);
    }
    av_freep(&io->buffer);
    avio_context_free(&io);
}
