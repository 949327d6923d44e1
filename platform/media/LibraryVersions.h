#pragma once

// Inside this folder: what the media library calls otherwise in its newer versions. Debian 12 has 5.1, Debian 13 has
// 7.1.

#include <cstdint>
#include <span>

extern "C" {
#include <libavcodec/avcodec.h>
#include <libavformat/avformat.h>
}

struct FrameFields {
    bool isInterlaced;
    bool isTopFirst;
};
FrameFields GetFields(const AVFrame& frame);
void SetFields(AVFrame& frame, const FrameFields& fields);

// What a container knows of a stream besides its codec.
const std::uint8_t* FindNote(const AVStream& stream, AVPacketSideDataType kind);
void AddNote(AVStream& stream, AVPacketSideDataType kind, std::span<const std::uint8_t> data);

// What an encoder can take; none: anything.
std::span<const AVRational> GetFrameRates(const AVCodec& codec);
std::span<const int> GetSampleRates(const AVCodec& codec);
std::span<const AVSampleFormat> GetSampleFormats(const AVCodec& codec);
