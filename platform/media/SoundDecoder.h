#pragma once

// Inside this folder: decodes the packets of a sound stream, one after the other. An installed decoder does it where
// the library has none, or a person prefers it.

#include "platform/media/AvInput.h"

#include <functional>

struct AVCodecParserContext;

// The rate of these samples in a sound that begins at another one. Only damaged data name one that nobody would join to
// it: a few bytes would become hours.
int GetRateOf(const AVFrame& frame, int firstRate);

class SoundDecoder {
public:
    // Null, and the library's error, on failure.
    static std::unique_ptr<SoundDecoder> Open(const AvInput& input, const AVStream& stream, int& error);
    ~SoundDecoder();

    // All that is in the packet. Damaged data gives nothing; the next packets may be good.
    void Decode(const AVPacket& packet, const std::function<void(const AVFrame&)>& take);
    // Behind the last packet: some codecs keep the end until they know that nothing follows.
    void Finish(const std::function<void(const AVFrame&)>& take);
    void Flush(bool isAtStart); // what comes next is from another place, or from the start of the stream
    bool IsInstalled() const { return m_installed != nullptr; }

private:
    explicit SoundDecoder(const AVStream& stream) : m_stream(stream) {}
    int OpenCodec(); // negative: the library's error
    void DecodePiece(const AVPacket* piece, const std::function<void(const AVFrame&)>& take); // null: the end
    void DecodeInstalled(const AVPacket& packet, const std::function<void(const AVFrame&)>& take);

    const AVStream& m_stream;
    std::unique_ptr<PacketDecoder> m_installed;
    DecoderRequest m_request; // for it
    std::unique_ptr<AVCodecContext, AvDelete> m_codec;
    std::unique_ptr<AVFrame, AvDelete> m_frame;
    bool m_isFirst = true; // the next packet, after a beginning or a jump
    // Telephones put several pieces into one packet, of which the decoder would take only the first.
    AVCodecParserContext* m_splitter = nullptr;
    std::unique_ptr<AVPacket, AvDelete> m_piece;
};
