#include "platform/media/LibraryVersions.h"

#include <algorithm>
#include <cstring>

#if LIBAVCODEC_VERSION_INT >= AV_VERSION_INT(61, 13, 100)

FrameFields GetFields(const AVFrame& frame) {
    return {(frame.flags & AV_FRAME_FLAG_INTERLACED) != 0, (frame.flags & AV_FRAME_FLAG_TOP_FIELD_FIRST) != 0};
}
void SetFields(AVFrame& frame, const FrameFields& fields) {
    frame.flags &= ~(AV_FRAME_FLAG_INTERLACED | AV_FRAME_FLAG_TOP_FIELD_FIRST);
    frame.flags |=
        (fields.isInterlaced ? AV_FRAME_FLAG_INTERLACED : 0) | (fields.isTopFirst ? AV_FRAME_FLAG_TOP_FIELD_FIRST : 0);
}

const std::uint8_t* FindNote(const AVStream& stream, AVPacketSideDataType kind) {
    const AVCodecParameters& codec = *stream.codecpar;
    const AVPacketSideData* const found =
        av_packet_side_data_get(codec.coded_side_data, codec.nb_coded_side_data, kind);
    return found ? found->data : nullptr;
}
static std::uint8_t* MakeNote(AVStream& stream, AVPacketSideDataType kind, std::size_t size) {
    AVCodecParameters& codec = *stream.codecpar;
    AVPacketSideData* const made =
        av_packet_side_data_new(&codec.coded_side_data, &codec.nb_coded_side_data, kind, size, 0);
    return made ? made->data : nullptr;
}

template<class T>
static std::span<const T> GetConfig(const AVCodec& codec, AVCodecConfig kind) {
    const void* known = nullptr;
    int count = 0;
    avcodec_get_supported_config(nullptr, &codec, kind, 0, &known, &count);
    return {static_cast<const T*>(known), static_cast<std::size_t>(known ? count : 0)};
}
std::span<const AVRational> GetFrameRates(const AVCodec& codec) {
    return GetConfig<AVRational>(codec, AV_CODEC_CONFIG_FRAME_RATE);
}
std::span<const int> GetSampleRates(const AVCodec& codec) {
    return GetConfig<int>(codec, AV_CODEC_CONFIG_SAMPLE_RATE);
}
std::span<const AVSampleFormat> GetSampleFormats(const AVCodec& codec) {
    return GetConfig<AVSampleFormat>(codec, AV_CODEC_CONFIG_SAMPLE_FORMAT);
}

#else

FrameFields GetFields(const AVFrame& frame) {
    return {frame.interlaced_frame != 0, frame.top_field_first != 0};
}
void SetFields(AVFrame& frame, const FrameFields& fields) {
    frame.interlaced_frame = fields.isInterlaced;
    frame.top_field_first = fields.isTopFirst;
}

const std::uint8_t* FindNote(const AVStream& stream, AVPacketSideDataType kind) {
    return av_stream_get_side_data(&stream, kind, nullptr);
}
static std::uint8_t* MakeNote(AVStream& stream, AVPacketSideDataType kind, std::size_t size) {
    return av_stream_new_side_data(&stream, kind, size);
}

template<class T, class IsEnd>
static std::span<const T> UpTo(IsEnd isEnd, const T* list) {
    const T* end = list;
    while (end && !isEnd(*end)) {
        ++end;
    }
    return {list, end};
}
std::span<const AVRational> GetFrameRates(const AVCodec& codec) {
    return UpTo([](AVRational rate) { return rate.num == 0; }, codec.supported_framerates);
}
std::span<const int> GetSampleRates(const AVCodec& codec) {
    return UpTo([](int rate) { return rate == 0; }, codec.supported_samplerates);
}
std::span<const AVSampleFormat> GetSampleFormats(const AVCodec& codec) {
    return UpTo([](AVSampleFormat format) { return format == AV_SAMPLE_FMT_NONE; }, codec.sample_fmts);
}

#endif

void AddNote(AVStream& stream, AVPacketSideDataType kind, std::span<const std::uint8_t> data) {
    if (std::uint8_t* const copy = MakeNote(stream, kind, data.size())) {
        std::ranges::copy(data, copy);
    }
}
