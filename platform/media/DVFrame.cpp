#include "platform/media/DVFrame.h"

#include "platform/media/AvInput.h"

extern "C" {
#include <libavcodec/avcodec.h>
#include <libavformat/avformat.h>
}

std::shared_ptr<const DecodedPicture> DecodeDVFrame(std::span<const BYTE> frame) {
    const AVCodec* const codec = avcodec_find_decoder(AV_CODEC_ID_DVVIDEO);
    const std::unique_ptr<AVCodecContext, AvDelete> decoder(avcodec_alloc_context3(codec));
    const std::unique_ptr<AVPacket, AvDelete> packet(av_packet_alloc());
    std::shared_ptr<AVFrame> picture(av_frame_alloc(), AvDelete());
    if (avcodec_open2(decoder.get(), codec, nullptr) < 0 || av_new_packet(packet.get(), int(frame.size())) < 0) {
        return nullptr;
    }
    std::copy(frame.begin(), frame.end(), packet->data);
    const bool isDecoded = avcodec_send_packet(decoder.get(), packet.get()) >= 0 &&
                           avcodec_receive_frame(decoder.get(), picture.get()) >= 0;
    return isDecoded ? std::make_shared<const DecodedPicture>(std::move(picture)) : nullptr;
}

struct DVFileReader::Input {
    const std::atomic<bool> goOn = false;
    std::unique_ptr<AvInput> file;
    AVStream* stream = nullptr;
    std::unique_ptr<AVPacket, AvDelete> packet{av_packet_alloc()};
};

DVFileReader::~DVFileReader() = default;

std::unique_ptr<DVFileReader> DVFileReader::Open(const CString& path, CString& reason) {
    std::unique_ptr<DVFileReader> reader(new DVFileReader);
    reader->m_input = std::make_unique<Input>();
    Input& input = *reader->m_input;
    input.file = AvInput::Open(path, input.goOn, reason);
    input.stream = input.file ? input.file->FindStream(0) : nullptr;
    if (!input.stream || input.stream->codecpar->codec_id != AV_CODEC_ID_DVVIDEO) {
        reason = input.file ? AvErrorText(AVERROR_STREAM_NOT_FOUND) : reason;
        return nullptr;
    }
    input.file->KeepOnly(*input.stream);
    return reader;
}

bool DVFileReader::Read(std::vector<BYTE>& frame) {
    if (!m_input->file->ReadPacket(*m_input->packet, *m_input->stream)) {
        return false;
    }
    frame.assign(m_input->packet->data, m_input->packet->data + m_input->packet->size);
    av_packet_unref(m_input->packet.get());
    return true;
}
