#include "platform/media/MediaWriter.h"

#include "platform/base/File.h"
#include "platform/media/AvInput.h"

#include <cmath>

extern "C" {
#include <libavcodec/avcodec.h>
#include <libavformat/avformat.h>
#include <libavutil/opt.h>
#include <libswresample/swresample.h>
}

namespace {

// The rates of television are a thousandth below a whole number.
AVRational RateOf(double rate) {
    const double whole = std::round(rate * 1.001);
    if (std::abs(rate - whole / 1.001) < 0.005) {
        return {static_cast<int>(whole) * 1000, 1001};
    }
    return av_d2q(rate, 100'000);
}

AVPixelFormat KindFor(const AVCodec& codec, const CSize& size) {
    if (codec.id == AV_CODEC_ID_RAWVIDEO) {
        return AV_PIX_FMT_BGR24;
    }
    if (codec.id == AV_CODEC_ID_DVVIDEO) {
        return size.cy == 480 ? AV_PIX_FMT_YUV411P : AV_PIX_FMT_YUV420P;
    }
    return codec.pix_fmts ? codec.pix_fmts[0] : AV_PIX_FMT_YUV420P;
}

} // namespace

// The file, as the library writes it: with steps back to what it could not know before.
class MediaWriter::Output {
public:
    ~Output() {
        if (context) {
            if (context->pb) {
                av_freep(&context->pb->buffer);
                avio_context_free(&context->pb);
            }
            avformat_free_context(context);
        }
    }

    int Open(const CString& path, const std::string& container) {
        CFileException error;
        if (!m_file.Open(path, CFile::modeCreate | CFile::modeReadWrite, &error)) {
            return Keep(error);
        }
        const int result = avformat_alloc_output_context2(&context, nullptr, container.c_str(), nullptr);
        if (result < 0) {
            return result;
        }
        constexpr int bufferSize = 1 << 20;
        auto* const buffer = static_cast<unsigned char*>(av_malloc(bufferSize));
        context->pb = avio_alloc_context(buffer, bufferSize, 1, this, nullptr, Write, Seek);
        context->flags |= AVFMT_FLAG_CUSTOM_IO | AVFMT_FLAG_BITEXACT; // no name of the library in the file
        if (container == "vob" || container == "dvd" || container == "svcd") {
            context->max_delay = 700'000; // or players run out of data
            av_opt_set_int(context, "preload", 500'000, AV_OPT_SEARCH_CHILDREN);
        }
        return 0;
    }

    int Close() {
        try {
            m_file.Close();
            return 0;
        } catch (const CFileException& error) {
            return Keep(error);
        }
    }

    AVFormatContext* context = nullptr;
    CString reason; // why the file failed

private:
    int Keep(const CFileException& error) {
        error.GetErrorMessage(reason);
        return AVERROR(EIO);
    }
    static int Write(void* self, unsigned char* data, int count) {
        auto& output = *static_cast<Output*>(self);
        try {
            output.m_file.Write(data, static_cast<UINT>(count));
            return count;
        } catch (const CFileException& error) {
            return output.Keep(error);
        }
    }
    static std::int64_t Seek(void* self, std::int64_t offset, int from) {
        auto& output = *static_cast<Output*>(self);
        try {
            if (from == AVSEEK_SIZE) {
                return static_cast<std::int64_t>(output.m_file.GetLength());
            }
            return static_cast<std::int64_t>(output.m_file.Seek(offset, static_cast<UINT>(from)));
        } catch (const CFileException& error) {
            return output.Keep(error);
        }
    }

    CReplaceFile m_file;
};

// An encoder, and where its packets go.
class MediaWriter::Stream {
public:
    Stream(AVFormatContext& output, const AVCodec& codec) : m_output(output), m_codec(avcodec_alloc_context3(&codec)) {
        if (output.oformat->flags & AVFMT_GLOBALHEADER) {
            m_codec->flags |= AV_CODEC_FLAG_GLOBAL_HEADER;
        }
    }

    int Open(const std::vector<PictureEncoding::Option>& options) {
        AVDictionary* dictionary = nullptr;
        for (const auto& [name, value] : options) {
            av_dict_set(&dictionary, name.c_str(), value.c_str(), 0);
        }
        int result = avcodec_open2(m_codec.get(), nullptr, &dictionary);
        av_dict_free(&dictionary);
        if (result < 0) {
            return result;
        }
        m_stream = avformat_new_stream(&m_output, nullptr);
        m_stream->time_base = m_codec->time_base;
        result = avcodec_parameters_from_context(m_stream->codecpar, m_codec.get());
        for (int i = 0; i < m_codec->nb_coded_side_data && result >= 0; ++i) { // containers ask for the buffer's size
            const AVPacketSideData& data = m_codec->coded_side_data[i];
            std::uint8_t* const copy = av_stream_new_side_data(m_stream, data.type, data.size);
            result = copy ? 0 : AVERROR(ENOMEM);
            std::copy_n(data.data, copy ? data.size : 0, copy);
        }
        return result;
    }

    // Null: the last packets.
    int Encode(const AVFrame* frame) {
        int result = avcodec_send_frame(m_codec.get(), frame);
        while (result >= 0) {
            result = avcodec_receive_packet(m_codec.get(), m_packet.get());
            if (result == AVERROR(EAGAIN) || result == AVERROR_EOF) {
                return 0;
            }
            if (result >= 0) {
                if (m_packet->duration == 0 && m_codec->codec_type == AVMEDIA_TYPE_VIDEO) {
                    m_packet->duration = 1; // or the last picture is not shown
                }
                m_packet->stream_index = m_stream->index;
                av_packet_rescale_ts(m_packet.get(), m_codec->time_base, m_stream->time_base);
                result = av_interleaved_write_frame(&m_output, m_packet.get());
            }
        }
        return result;
    }

protected:
    AVFormatContext& m_output;
    std::unique_ptr<AVCodecContext, AvDelete> m_codec;
    AVStream* m_stream = nullptr;
    std::unique_ptr<AVPacket, AvDelete> m_packet{av_packet_alloc()};
};

class MediaWriter::PictureStream : public Stream {
public:
    PictureStream(AVFormatContext& output, const AVCodec& codec, const PictureEncoding& settings)
        : Stream(output, codec), m_format(GetPictureFormat(settings)) {
        AVCodecContext& c = *m_codec;
        c.width = settings.size.cx;
        c.height = settings.size.cy;
        c.framerate = RateOf(settings.frameRate);
        c.time_base = av_inv_q(c.framerate);
        c.sample_aspect_ratio = av_d2q(settings.pixelAspect, 1'000);
        c.pix_fmt = static_cast<AVPixelFormat>(m_format.kind);
        const bool isHighDef = m_format.isHighDef;
        c.colorspace = isHighDef ? AVCOL_SPC_BT709 : AVCOL_SPC_SMPTE170M;
        c.color_primaries = isHighDef ? AVCOL_PRI_BT709 : AVCOL_PRI_SMPTE170M;
        c.color_trc = AVCOL_TRC_BT709;
        c.thread_count = 4; // more only cost memory
        c.bit_rate = settings.bitRate;
        c.rc_max_rate = settings.maxBitRate;
        c.rc_buffer_size = settings.bufferBits;
        if (settings.bitRate == 0) {
            constexpr double best = 2, worst = 31; // how coarse they quantise
            c.flags |= AV_CODEC_FLAG_QSCALE;
            c.global_quality = static_cast<int>(FF_QP2LAMBDA * (worst + (best - worst) * settings.quality));
        }
        if (settings.keyFrameDistance > 0) {
            c.gop_size = settings.keyFrameDistance;
        }
        if (settings.betweenFrames >= 0) {
            c.max_b_frames = settings.betweenFrames;
        }
        if (settings.fields != PictureEncoding::Fields::None) {
            c.flags |= AV_CODEC_FLAG_INTERLACED_DCT | AV_CODEC_FLAG_INTERLACED_ME;
            c.field_order = settings.fields == PictureEncoding::Fields::TopFirst ? AV_FIELD_TT : AV_FIELD_BB;
        }
    }

    int Open(std::vector<PictureEncoding::Option> options) {
        if (m_codec->codec_id == AV_CODEC_ID_H264 && m_codec->field_order == AV_FIELD_BB) {
            options.emplace_back("x264-params", "bff=1"); // it would learn that after the file's header is written
        }
        const int result = Stream::Open(options);
        if (result >= 0) {
            m_stream->avg_frame_rate = m_codec->framerate;
            m_stream->sample_aspect_ratio = m_codec->sample_aspect_ratio;
        }
        return result;
    }

    int Write(const DecodedPicture& picture) {
        if (!picture.Fits(m_format)) {
            return AVERROR(EINVAL);
        }
        const std::unique_ptr<AVFrame, AvDelete> frame(av_frame_clone(picture.Frame()));
        frame->pts = m_count++;
        frame->pkt_dts = AV_NOPTS_VALUE;
        frame->pict_type = AV_PICTURE_TYPE_NONE; // not what it was in the file that it comes from
        frame->interlaced_frame = m_codec->field_order > AV_FIELD_PROGRESSIVE;
        frame->top_field_first = m_codec->field_order == AV_FIELD_TT;
        return Encode(frame.get());
    }

private:
    const PictureFormat m_format;
    std::int64_t m_count = 0;
};

class MediaWriter::SoundStream : public Stream {
public:
    SoundStream(AVFormatContext& output, const AVCodec& codec, const SoundEncoding& settings) : Stream(output, codec) {
        m_codec->sample_rate = settings.sampleRate;
        m_codec->time_base = {1, settings.sampleRate};
        m_codec->sample_fmt = codec.sample_fmts[0];
        m_codec->bit_rate = settings.bitRate;
        av_channel_layout_default(&m_codec->ch_layout, settings.channelCount);
    }
    ~SoundStream() { swr_free(&m_converter); }

    int Open() {
        const int result = Stream::Open({});
        if (result < 0) {
            return result;
        }
        m_block = m_codec->frame_size > 0 ? m_codec->frame_size : 4'096;
        AVChannelLayout& layout = m_codec->ch_layout;
        const int error = swr_alloc_set_opts2(&m_converter, &layout, m_codec->sample_fmt, m_codec->sample_rate, &layout,
                                              AV_SAMPLE_FMT_S16, m_codec->sample_rate, 0, nullptr);
        return error < 0 ? error : swr_init(m_converter);
    }

    int Write(const std::int16_t* samples, int count) {
        const auto channels = static_cast<std::size_t>(m_codec->ch_layout.nb_channels);
        m_waiting.insert(m_waiting.end(), samples, samples + static_cast<std::size_t>(count) * channels);
        const std::size_t block = static_cast<std::size_t>(m_block) * channels;
        std::size_t done = 0;
        int result = 0;
        for (; result >= 0 && m_waiting.size() - done >= block; done += block) {
            result = EncodeBlock(m_waiting.data() + done, m_block);
        }
        m_waiting.erase(m_waiting.begin(), m_waiting.begin() + static_cast<std::ptrdiff_t>(done));
        return result;
    }

    int Finish() {
        const int count = static_cast<int>(m_waiting.size()) / m_codec->ch_layout.nb_channels;
        const int result = count > 0 ? EncodeBlock(m_waiting.data(), count) : 0;
        return result < 0 ? result : Encode(nullptr);
    }

private:
    int EncodeBlock(const std::int16_t* samples, int count) {
        const std::unique_ptr<AVFrame, AvDelete> frame(av_frame_alloc());
        frame->format = m_codec->sample_fmt;
        frame->sample_rate = m_codec->sample_rate;
        frame->nb_samples = count;
        av_channel_layout_copy(&frame->ch_layout, &m_codec->ch_layout);
        int result = av_frame_get_buffer(frame.get(), 0);
        if (result >= 0) {
            const auto* input = reinterpret_cast<const std::uint8_t*>(samples);
            result = swr_convert(m_converter, frame->extended_data, count, &input, count);
        }
        frame->pts = m_count;
        m_count += count;
        return result < 0 ? result : Encode(frame.get());
    }

    SwrContext* m_converter = nullptr;
    int m_block = 0;                     // samples that the encoder takes at once
    std::vector<std::int16_t> m_waiting; // for a whole block
    std::int64_t m_count = 0;
};

MediaWriter::MediaWriter() : m_output(std::make_unique<Output>()) {}
MediaWriter::~MediaWriter() = default;

std::unique_ptr<MediaWriter> MediaWriter::Create(const CString& path, const std::string& container,
                                                 const PictureEncoding* pictures, const SoundEncoding* sound,
                                                 CString& reason) {
    std::unique_ptr<MediaWriter> writer(new MediaWriter);
    if (!writer->Open(path, container, pictures, sound)) {
        reason = writer->m_reason;
        return nullptr;
    }
    return writer;
}

bool MediaWriter::Open(const CString& path, const std::string& container, const PictureEncoding* pictures,
                       const SoundEncoding* sound) {
    int result = m_output->Open(path, container);
    if (pictures && result >= 0) {
        const AVCodec* const codec = avcodec_find_encoder_by_name(pictures->encoder.c_str());
        if (!codec) {
            return Refuse(AVERROR_ENCODER_NOT_FOUND);
        }
        m_pictures = std::make_unique<PictureStream>(*m_output->context, *codec, *pictures);
        result = m_pictures->Open(pictures->options);
    }
    if (sound && result >= 0) {
        const AVCodec* const codec = avcodec_find_encoder_by_name(sound->encoder.c_str());
        if (!codec) {
            return Refuse(AVERROR_ENCODER_NOT_FOUND);
        }
        m_sound = std::make_unique<SoundStream>(*m_output->context, *codec, *sound);
        result = m_sound->Open();
    }
    if (result >= 0) {
        result = avformat_write_header(m_output->context, nullptr);
    }
    return result >= 0 || Refuse(result);
}

bool MediaWriter::Refuse(int error) {
    if (m_reason.IsEmpty()) {
        m_reason = m_output->reason.IsEmpty() ? AvErrorText(error) : m_output->reason;
    }
    return false;
}

PictureFormat MediaWriter::GetPictureFormat(const PictureEncoding& encoding) {
    const AVCodec* const codec = avcodec_find_encoder_by_name(encoding.encoder.c_str());
    return codec ? PictureFormat{encoding.size, KindFor(*codec, encoding.size), encoding.size.cy >= 720}
                 : PictureFormat();
}

bool MediaWriter::WritePicture(const DecodedPicture& picture) {
    const int result = m_pictures->Write(picture);
    return result >= 0 || Refuse(result);
}

bool MediaWriter::WriteSound(const std::int16_t* samples, int count) {
    const int result = m_sound->Write(samples, count);
    return result >= 0 || Refuse(result);
}

bool MediaWriter::Finish() {
    int result = m_pictures ? m_pictures->Encode(nullptr) : 0;
    if (m_sound && result >= 0) {
        result = m_sound->Finish();
    }
    if (result >= 0) {
        result = av_write_trailer(m_output->context);
    }
    if (result >= 0) {
        result = m_output->Close();
    }
    return result >= 0 || Refuse(result);
}
