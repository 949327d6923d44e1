#pragma once

// Inside this folder: turns the samples of one stream into packets of the media library. Results are the library's:
// negative when something failed. One thread at a time uses an encoder.

#include "platform/media/AvInput.h"
#include "platform/media/CodecSettings.h"
#include "platform/media/GraphFilter.h"

#include <functional>

class Encoder {
public:
    using Sink = std::function<int(AVPacket&)>; // its times are those of the codec

    static bool IsInstalled(const std::string& codec);
    // Why it could not encode that, fit to show. When there is nothing against it, the pin is told what it will need.
    static CString Examine(const CMediaType& input, const EncoderSettings& settings, InputPin& pin);

    // Of what has been examined. The notes are a path where two passes may keep files.
    static std::unique_ptr<Encoder> Create(const CMediaType& input, const EncoderSettings& settings, Sink sink,
                                           const std::string& notes = {});
    virtual ~Encoder() = default;

    virtual int Open(const ContainerNeeds& needs);
    virtual int Write(const CMediaSample& sample) = 0;
    virtual int Finish() { return Encode(nullptr); }
    const AVCodecContext& GetCodec() const { return *m_codec; }

    static CString DescribeFailure(const CString& codecName, int error);

protected:
    Encoder(const std::string& codec, Sink sink);
    int Encode(const AVFrame* frame); // null: the last packets

    const std::unique_ptr<AVCodecContext, AvDelete> m_codec;
    const std::unique_ptr<AVPacket, AvDelete> m_packet;
    const Sink m_sink;
    std::vector<std::pair<std::string, std::string>> m_options; // of the codec's own
    std::int64_t m_count = 0;                                   // pictures or samples so far
};
