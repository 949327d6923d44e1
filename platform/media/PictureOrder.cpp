#include "platform/media/PictureOrder.h"

#include <algorithm>

extern "C" {
#include <libavcodec/avcodec.h>
#include <libavformat/avformat.h>
}

PictureOrder::PictureOrder(const AVStream& stream) {
    const AVCodecID codec = stream.codecpar->codec_id;
    if (codec == AV_CODEC_ID_H264 || codec == AV_CODEC_ID_HEVC) {
        m_parser = av_parser_init(codec);
        m_codec.reset(avcodec_alloc_context3(nullptr));
        avcodec_parameters_to_context(m_codec.get(), stream.codecpar);
    }
    if (m_parser) {
        m_parser->flags |= PARSER_FLAG_COMPLETE_FRAMES;
    }
}

PictureOrder::~PictureOrder() {
    av_parser_close(m_parser);
}

std::int64_t PictureOrder::GetNext(const AVPacket& packet) {
    if (!m_parser) {
        return 0;
    }
    std::uint8_t* same = nullptr;
    int size = 0;
    av_parser_parse2(m_parser, m_codec.get(), &same, &size, packet.data, packet.size, packet.pts, packet.dts,
                     packet.pos);
    std::int64_t number = m_begin + m_parser->output_picture_number;
    if ((packet.flags & AV_PKT_FLAG_KEY) && number <= m_highest) {
        m_begin = m_highest + 1;
        number = m_begin + std::max(m_parser->output_picture_number, 0);
    }
    m_isMixed = m_isMixed || number < m_highest;
    m_highest = std::max(m_highest, number);
    return number;
}
