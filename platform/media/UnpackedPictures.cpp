#include "platform/media/UnpackedPictures.h"

extern "C" {
#include <libavcodec/avcodec.h>
#include <libavcodec/bsf.h>
#include <libavformat/avformat.h>
}

UnpackedPictures::UnpackedPictures(const AVStream& stream) : m_stream(stream) {
    if (stream.codecpar->codec_id != AV_CODEC_ID_MPEG4 ||
        av_bsf_alloc(av_bsf_get_by_name("mpeg4_unpack_bframes"), &m_filter) < 0) {
        return;
    }
    avcodec_parameters_copy(m_filter->par_in, stream.codecpar);
    m_filter->time_base_in = stream.time_base;
    if (av_bsf_init(m_filter) < 0) {
        av_bsf_free(&m_filter);
    }
}

UnpackedPictures::~UnpackedPictures() {
    av_bsf_free(&m_filter);
}

const AVCodecParameters& UnpackedPictures::GetCodec() const {
    return m_filter ? *m_filter->par_out : *m_stream.codecpar;
}

void UnpackedPictures::Unpack(AVPacket& packet) {
    if (m_filter && packet.size > 0 && av_bsf_send_packet(m_filter, &packet) >= 0) {
        av_bsf_receive_packet(m_filter, &packet); // one for each
    }
}

void UnpackedPictures::Flush() {
    if (m_filter) {
        av_bsf_flush(m_filter);
    }
}
