#include "platform/media/SoundDecoder.h"

#include <algorithm>
#include <utility>

extern "C" {
#include <libavcodec/avcodec.h>
#include <libavformat/avformat.h>
}

int GetRateOf(const AVFrame& frame, int firstRate) {
    constexpr int Farthest = 64; // times as many
    const bool isPossible = frame.sample_rate > firstRate / Farthest && frame.sample_rate / Farthest < firstRate;
    return isPossible ? frame.sample_rate : firstRate;
}

std::unique_ptr<SoundDecoder> SoundDecoder::Open(const AvInput& input, const AVStream& stream, int& error) {
    std::unique_ptr<SoundDecoder> decoder(new SoundDecoder(stream));
    decoder->m_frame.reset(av_frame_alloc());
    decoder->m_request = input.DescribeForDecoder(stream);
    decoder->m_installed = FindPacketDecoder(decoder->m_request);
    if (decoder->m_installed) {
        return decoder;
    }
    error = decoder->OpenCodec();
    if (error < 0) {
        return nullptr;
    }
    if (const AVCodecID id = stream.codecpar->codec_id; id == AV_CODEC_ID_AMR_NB || id == AV_CODEC_ID_AMR_WB) {
        decoder->m_splitter = av_parser_init(id);
        decoder->m_piece.reset(av_packet_alloc());
    }
    return decoder;
}

int SoundDecoder::OpenCodec() {
    const AVCodec* const codec = avcodec_find_decoder(m_stream.codecpar->codec_id);
    if (!codec) {
        return AVERROR_DECODER_NOT_FOUND;
    }
    m_codec.reset(avcodec_alloc_context3(codec));
    m_codec->flags2 |= AV_CODEC_FLAG2_SKIP_MANUAL; // the index knows what to leave out
    const int error = avcodec_parameters_to_context(m_codec.get(), m_stream.codecpar);
    return error < 0 ? error : avcodec_open2(m_codec.get(), codec, nullptr);
}

SoundDecoder::~SoundDecoder() {
    av_parser_close(m_splitter);
}

// What comes out after a packet counts as its own: a delay is the same whenever the decoder runs.
void SoundDecoder::DecodeInstalled(const AVPacket& packet, const std::function<void(const AVFrame&)>& take) {
    m_installed->Send({packet.data, static_cast<std::size_t>(packet.size)}, 0, true);
    for (CMediaSample piece; m_installed->Receive(piece);) {
        m_frame->format = AV_SAMPLE_FMT_S16;
        m_frame->sample_rate = m_request.sampleRate;
        av_channel_layout_default(&m_frame->ch_layout, m_request.channelCount);
        m_frame->nb_samples = static_cast<int>(piece.bytes.size() / sizeof(std::int16_t)) / m_request.channelCount;
        m_frame->data[0] = piece.bytes.data();
        take(*m_frame);
    }
}

void SoundDecoder::DecodePiece(const AVPacket* piece, const std::function<void(const AVFrame&)>& take) {
    // Sound of Vorbis is the sum of two packets. Newer versions of the library give the half that the first one has.
    const bool isHalf = std::exchange(m_isFirst, false) && m_stream.codecpar->codec_id == AV_CODEC_ID_VORBIS;
    avcodec_send_packet(m_codec.get(), piece);
    while (avcodec_receive_frame(m_codec.get(), m_frame.get()) >= 0) {
        if (!isHalf) {
            take(*m_frame);
        }
    }
}

void SoundDecoder::Finish(const std::function<void(const AVFrame&)>& take) {
    if (!m_installed) {
        DecodePiece(nullptr, take);
    }
}

void SoundDecoder::Decode(const AVPacket& packet, const std::function<void(const AVFrame&)>& take) {
    if (m_installed) {
        return DecodeInstalled(packet, take);
    }
    if (m_stream.codecpar->codec_id == AV_CODEC_ID_PCM_S16LE) {
        m_codec->sample_rate = m_stream.codecpar->sample_rate; // that of a tape may have changed
    }
    if (!m_splitter) {
        return DecodePiece(&packet, take);
    }
    const std::uint8_t* data = packet.data;
    for (int left = packet.size; left >= 0;) { // at the end it gives the last piece
        const int used = av_parser_parse2(m_splitter, m_codec.get(), &m_piece->data, &m_piece->size, data, left,
                                          packet.pts, packet.dts, packet.pos);
        if (m_piece->size > 0) {
            DecodePiece(m_piece.get(), take);
        } else if (left == 0) {
            break;
        }
        data += used;
        left -= used;
    }
    m_piece->data = nullptr; // they were not its own
    m_piece->size = 0;
}

void SoundDecoder::Flush(bool isAtStart) {
    m_isFirst = true;
    // These remember what came before all the same, and others until the next packet, which is heard at the start.
    constexpr AVCodecID Keeping[] = {AV_CODEC_ID_SPEEX, AV_CODEC_ID_WMAV1, AV_CODEC_ID_WMAV2, AV_CODEC_ID_PCM_DVD};
    if (m_installed) {
        m_installed->Flush();
    } else if ((!isAtStart && std::ranges::count(Keeping, m_stream.codecpar->codec_id) == 0) || OpenCodec() < 0) {
        avcodec_flush_buffers(m_codec.get());
    }
}
