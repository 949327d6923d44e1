#include "platform/media/DVFrame.h"

#include "platform/media/AvInput.h"

#include <algorithm>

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

PictureFormat GetDVPictureFormat(bool isPal) {
    return isPal ? PictureFormat{.size = {720, 576}, .kind = AV_PIX_FMT_YUV420P, .hasFields = true}
                 : PictureFormat{.size = {720, 480}, .kind = AV_PIX_FMT_YUV411P};
}

// Of a frame's blocks, each sixteenth holds sound, behind six for other things at the start of a sequence.
void RemoveDVSound(std::span<BYTE> frame) {
    constexpr std::size_t BlockSize = 80, HeadSize = 3, Sequence = 150, FirstSound = 6, Distance = 16;
    for (std::size_t block = 0; (block + 1) * BlockSize <= frame.size(); ++block) {
        if (block % Sequence >= FirstSound && (block % Sequence - FirstSound) % Distance == 0) {
            std::ranges::fill(frame.subspan(block * BlockSize + HeadSize, BlockSize - HeadSize), BYTE{0xFF});
        }
    }
}

std::vector<BYTE> EncodeDVFrame(const DecodedPicture& picture) {
    const AVCodec* const codec = avcodec_find_encoder(AV_CODEC_ID_DVVIDEO);
    const std::unique_ptr<AVCodecContext, AvDelete> encoder(avcodec_alloc_context3(codec));
    const std::unique_ptr<AVPacket, AvDelete> packet(av_packet_alloc());
    const AVFrame& frame = *picture.Frame();
    encoder->width = frame.width;
    encoder->height = frame.height;
    encoder->pix_fmt = static_cast<AVPixelFormat>(frame.format);
    encoder->time_base = frame.height == 576 ? AVRational{1, 25} : AVRational{1'001, 30'000};
    encoder->flags |= AV_CODEC_FLAG_INTERLACED_DCT;
    const bool isEncoded = avcodec_open2(encoder.get(), codec, nullptr) >= 0 &&
                           avcodec_send_frame(encoder.get(), &frame) >= 0 &&
                           avcodec_receive_packet(encoder.get(), packet.get()) >= 0;
    return isEncoded ? std::vector<BYTE>(packet->data, packet->data + packet->size) : std::vector<BYTE>();
}
