#pragma once

// Inside this folder: in which order pictures are shown, by what they say themselves. Some programs write files that
// only tell when each is decoded.

#include "platform/media/AvInput.h"

struct AVCodecParserContext;

class PictureOrder {
public:
    explicit PictureOrder(const AVStream& stream);
    ~PictureOrder();

    bool IsToldByPictures() const { return m_parser != nullptr; }
    // Numbers that grow in the order of showing, for the stream's packets one after the other. Always 0 for other
    // codecs.
    std::int64_t GetNext(const AVPacket& packet);
    bool IsThatOfDecoding() const { return !m_isMixed; } // so far

private:
    AVCodecParserContext* m_parser = nullptr;
    std::unique_ptr<AVCodecContext, AvDelete> m_codec;
    std::int64_t m_begin = 0; // of the pictures since the last that began anew: each of those counts from 0
    std::int64_t m_highest = -1;
    bool m_isMixed = false;
};
