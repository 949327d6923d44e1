#include "platform/media/DVFrame.h"

#include "platform/media/AvInput.h"

extern "C" {
#include <libavcodec/avcodec.h>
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
