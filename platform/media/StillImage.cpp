#include "platform/media/StillImage.h"

#include "platform/media/AvInput.h"

#include <libyuv.h>

extern "C" {
#include <libavcodec/avcodec.h>
#include <libavformat/avformat.h>
}

namespace {

// How a camera was held, 1 to 8: turned, and mirrored for the even ones below 5 and the odd ones from there.
int OrientationOf(const AVFrame& frame) {
    const AVDictionaryEntry* const entry = av_dict_get(frame.metadata, "Orientation", nullptr, 0);
    const int orientation = entry ? std::atoi(entry->value) : 1;
    return orientation >= 1 && orientation <= 8 ? orientation : 1;
}

std::shared_ptr<AVFrame> NewPixels(const CSize& size) {
    std::shared_ptr<AVFrame> frame(av_frame_alloc(), AvDelete());
    frame->format = AV_PIX_FMT_BGRA;
    frame->width = size.cx;
    frame->height = size.cy;
    return av_frame_get_buffer(frame.get(), 0) >= 0 ? frame : nullptr;
}

std::shared_ptr<const DecodedPicture> Upright(const DecodedPicture& picture, int orientation) {
    constexpr libyuv::RotationMode turns[] = {libyuv::kRotate0,   libyuv::kRotate0,  libyuv::kRotate180,
                                              libyuv::kRotate180, libyuv::kRotate90, libyuv::kRotate90,
                                              libyuv::kRotate270, libyuv::kRotate270};
    const CSize size = picture.GetSize();
    const bool isMirrored = orientation == 2 || orientation == 4 || orientation == 5 || orientation == 7;
    const std::shared_ptr<AVFrame> from = NewPixels(size);
    const std::shared_ptr<AVFrame> to = NewPixels(orientation > 4 ? CSize(size.cy, size.cx) : size);
    if (!from || !to || !picture.Write(from->data[0], from->linesize[0], 4, size)) {
        return nullptr;
    }
    if (isMirrored) { // a negative width reads each row from its end
        const std::shared_ptr<AVFrame> mirrored = NewPixels(size);
        if (!mirrored) {
            return nullptr;
        }
        libyuv::ARGBMirror(from->data[0], from->linesize[0], mirrored->data[0], mirrored->linesize[0], size.cx,
                           size.cy);
        libyuv::ARGBRotate(mirrored->data[0], mirrored->linesize[0], to->data[0], to->linesize[0], size.cx, size.cy,
                           turns[orientation - 1]);
    } else {
        libyuv::ARGBRotate(from->data[0], from->linesize[0], to->data[0], to->linesize[0], size.cx, size.cy,
                           turns[orientation - 1]);
    }
    return std::make_shared<DecodedPicture>(to);
}

// Shortens a JPEG picture to what stands before its pixels. It still decodes, in no time, to an empty picture with the
// right size and notes.
void CutPixels(AVPacket& packet) {
    constexpr std::uint8_t startOfPixels = 0xDA;
    int at = 2;
    while (at + 4 <= packet.size && packet.data[at] == 0xFF) {
        const std::uint8_t marker = packet.data[at + 1];
        at += 2 + (packet.data[at + 2] << 8 | packet.data[at + 3]);
        if (marker == startOfPixels && at < packet.size) {
            av_shrink_packet(&packet, at);
        }
    }
}

enum class Wanted { Picture, Notes };

std::shared_ptr<AVFrame> Decode(AvInput& input, const AVStream& stream, Wanted wanted, CString& reason) {
    const AVCodec* const codec = avcodec_find_decoder(stream.codecpar->codec_id);
    const std::unique_ptr<AVCodecContext, AvDelete> decoder(avcodec_alloc_context3(codec));
    const std::unique_ptr<AVPacket, AvDelete> packet(av_packet_alloc());
    std::shared_ptr<AVFrame> frame(av_frame_alloc(), AvDelete());
    int error = codec ? avcodec_parameters_to_context(decoder.get(), stream.codecpar) : AVERROR_DECODER_NOT_FOUND;
    if (error >= 0) {
        error = avcodec_open2(decoder.get(), codec, nullptr);
    }
    if (error >= 0 && !input.ReadPacket(*packet, stream)) {
        error = AVERROR_EOF;
    }
    if (error >= 0) {
        if (wanted == Wanted::Notes && stream.codecpar->codec_id == AV_CODEC_ID_MJPEG) {
            CutPixels(*packet);
        }
        error = avcodec_send_packet(decoder.get(), packet.get());
        avcodec_send_packet(decoder.get(), nullptr);
    }
    if (error >= 0) {
        error = avcodec_receive_frame(decoder.get(), frame.get());
    }
    if (error < 0) {
        reason = AvErrorText(error);
        return nullptr;
    }
    return frame;
}

} // namespace

std::shared_ptr<const DecodedPicture> ReadStillImage(const CString& path, const std::atomic<bool>& stop,
                                                     CString& reason) {
    const std::unique_ptr<AvInput> input = AvInput::Open(path, stop, reason);
    const AVStream* const stream = input ? input->FindStream(0) : nullptr;
    std::shared_ptr<AVFrame> frame = stream ? Decode(*input, *stream, Wanted::Picture, reason) : nullptr;
    if (!frame) {
        return nullptr;
    }
    const int orientation = OrientationOf(*frame);
    const auto picture = std::make_shared<const DecodedPicture>(std::move(frame));
    return orientation == 1 ? picture : Upright(*picture, orientation);
}

bool LiesOnItsSide(AvInput& input, const AVStream& stream) {
    const AVCodecID codec = stream.codecpar->codec_id;
    CString reason;
    const auto notes = codec == AV_CODEC_ID_MJPEG || codec == AV_CODEC_ID_WEBP // no others say how they were held
                           ? Decode(input, stream, Wanted::Notes, reason)
                           : nullptr;
    return notes && OrientationOf(*notes) > 4;
}
