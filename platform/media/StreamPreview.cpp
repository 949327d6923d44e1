#include "platform/media/StreamPreview.h"

#include "platform/media/AvInput.h"

#include <algorithm>

extern "C" {
#include <libavcodec/avcodec.h>
#include <libavformat/avformat.h>
#include <libswresample/swresample.h>
}

namespace {

constexpr std::size_t MostWaiting = 8 << 20; // two seconds of tape

} // namespace

// Of one of the two streams that count.
struct StreamPreview::Decoder {
    Decoder(AVFormatContext* file, AVMediaType type) {
        const AVCodec* found = nullptr;
        number = av_find_best_stream(file, type, -1, -1, &found, 0);
        if (number >= 0) {
            codec.reset(avcodec_alloc_context3(found));
            if (avcodec_parameters_to_context(codec.get(), file->streams[number]->codecpar) < 0 ||
                avcodec_open2(codec.get(), found, nullptr) < 0) {
                number = -1;
            }
        }
        sampleRate = number >= 0 ? file->streams[number]->codecpar->sample_rate : 0;
    }

    // The sound of a tape may begin late, or go on at another rate.
    bool Suits(const AVFormatContext* file, const AVPacket& packet) const {
        const AVCodecParameters& format = *file->streams[packet.stream_index]->codecpar;
        return format.codec_type != AVMEDIA_TYPE_AUDIO ||
               (number >= 0 && (packet.stream_index != number || format.sample_rate == sampleRate));
    }

    template<class Take>
    void Decode(const AVPacket& packet, const Take& take) const {
        if (packet.stream_index != number) {
            return;
        }
        avcodec_send_packet(codec.get(), &packet); // a tape has damaged places
        for (;;) {
            std::shared_ptr<AVFrame> frame(av_frame_alloc(), AvDelete());
            if (avcodec_receive_frame(codec.get(), frame.get()) < 0) {
                return;
            }
            take(std::move(frame));
        }
    }

    int number; // below 0: there is none
    int sampleRate;
    std::unique_ptr<AVCodecContext, AvDelete> codec;
};

StreamPreview::StreamPreview(Kind kind, Listener listener)
    : m_kind(kind), m_listener(std::move(listener)), m_thread([this] { Decode(); }) {}

StreamPreview::~StreamPreview() {
    {
        const std::lock_guard lock(m_lock);
        m_isEnding = true;
        m_hasData.notify_one();
    }
    m_thread.join();
}

void StreamPreview::Feed(std::span<const BYTE> data) {
    const std::lock_guard lock(m_lock);
    m_waiting.erase(m_waiting.begin(), m_waiting.begin() + static_cast<std::ptrdiff_t>(std::exchange(m_taken, 0)));
    if (m_waiting.size() > MostWaiting) {
        m_waiting.clear(); // the decoder finds its way again
    }
    m_waiting.insert(m_waiting.end(), data.begin(), data.end());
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
    m_hasData.wait(lock, [this] { return m_taken < m_waiting.size() || m_isEnding; });
    if (m_isEnding) {
        return AVERROR_EOF;
    }
    const std::size_t count = std::min(data.size(), m_waiting.size() - m_taken);
    std::copy_n(m_waiting.begin() + static_cast<std::ptrdiff_t>(m_taken), count, data.begin());
    m_taken += count;
    return static_cast<int>(count);
}

// Where a tape goes on with another system, or after a hole, the library begins anew.
void StreamPreview::Decode() {
    constexpr int BufferSize = 188 * 100;
    const auto isEnding = [this] {
        const std::lock_guard lock(m_lock);
        return m_isEnding;
    };
    while (!isEnding()) {
        AVFormatContext* stream = avformat_alloc_context();
        AVIOContext* io = avio_alloc_context(static_cast<unsigned char*>(av_malloc(BufferSize)), BufferSize, 0, this,
                                             Read, nullptr, nullptr);
        stream->pb = io;
        stream->probesize = 1 << 20;
        stream->max_analyze_duration = AV_TIME_BASE / 2;
        const AVInputFormat* const format = av_find_input_format(m_kind == DvFrames ? "dv" : "mpegts");
        if (avformat_open_input(&stream, nullptr, format, nullptr) >= 0) { // frees the context on failure
            avformat_find_stream_info(stream, nullptr);
            Decode(stream);
            avformat_close_input(&stream);
        }
        av_freep(&io->buffer);
        avio_context_free(&io);
    }
}

void StreamPreview::Decode(AVFormatContext* stream) {
    const Decoder pictures(stream, AVMEDIA_TYPE_VIDEO);
    Decoder sound(stream, AVMEDIA_TYPE_AUDIO);
    SwrContext* mixer = swr_alloc();
    const std::unique_ptr<AVPacket, AvDelete> packet(av_packet_alloc());
    while (av_read_frame(stream, packet.get()) >= 0) {
        pictures.Decode(*packet, [this](std::shared_ptr<AVFrame> frame) {
            const AVRational aspect = frame->sample_aspect_ratio;
            const std::lock_guard lock(m_lock);
            m_pixelAspect = aspect.num > 0 ? av_q2d(aspect) : 1;
            m_picture = std::make_shared<const DecodedPicture>(std::move(frame));
        });
        if (!sound.Suits(stream, *packet)) {
            sound = Decoder(stream, AVMEDIA_TYPE_AUDIO);
        }
        sound.Decode(*packet, [&](const std::shared_ptr<AVFrame>& frame) {
            const std::unique_ptr<AVFrame, AvDelete> mixed(av_frame_alloc());
            mixed->ch_layout = AV_CHANNEL_LAYOUT_STEREO;
            mixed->format = AV_SAMPLE_FMT_S16;
            mixed->sample_rate = frame->sample_rate;
            if (swr_convert_frame(mixer, mixed.get(), frame.get()) < 0) {
                swr_close(mixer); // it is of another form than before, and is taken from the next one on
            } else if (m_listener) {
                m_listener({reinterpret_cast<const std::int16_t*>(mixed->data[0]),
                            static_cast<std::size_t>(mixed->nb_samples) * 2},
                           mixed->sample_rate);
            }
        });
        av_packet_unref(packet.get());
    }
    swr_free(&mixer);
}
