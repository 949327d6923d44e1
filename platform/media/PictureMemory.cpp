#include "platform/media/PictureMemory.h"

#include <cstring>

extern "C" {
#include <libavcodec/avcodec.h>
#include <libavutil/imgutils.h>
#include <libavutil/pixdesc.h>
}

namespace {

constexpr int RowAlignment = 64;
constexpr std::size_t BehindPlane = 128; // decoders read a little beyond

using Block = std::shared_ptr<std::byte>;

bool HasPlainPlanes(const AVCodecContext& decoder, AVPixelFormat kind) {
    const AVPixFmtDescriptor* const format = av_pix_fmt_desc_get(kind);
    return (decoder.codec->capabilities & AV_CODEC_CAP_DR1) && format &&
           !(format->flags & (AV_PIX_FMT_FLAG_PAL | AV_PIX_FMT_FLAG_HWACCEL));
}

// All planes lie in one block.
int TakeBuffer(AVCodecContext* decoder, AVFrame* frame, int flags, PictureMemory memory) {
    const auto kind = static_cast<AVPixelFormat>(frame->format);
    if (!memory || !HasPlainPlanes(*decoder, kind)) {
        return avcodec_default_get_buffer2(decoder, frame, flags);
    }
    int width = frame->width, height = frame->height, ignored[AV_NUM_DATA_POINTERS];
    avcodec_align_dimensions2(decoder, &width, &height, ignored);
    // Encoders of MPEG copy a picture unless it is of whole blocks, in rows as long as their own, which have margins.
    constexpr int BlockSize = 16, Margins = 32;
    width += decoder->width % BlockSize == 0 && decoder->height % BlockSize == 0 ? Margins : 0;
    // The width is raised, not each row: decoders count on rows of colour being an exact part of the others.
    width = FFALIGN(width, RowAlignment << av_pix_fmt_desc_get(kind)->log2_chroma_w);
    if (const int error = av_image_fill_linesizes(frame->linesize, kind, width); error < 0) {
        return error;
    }
    const std::ptrdiff_t rows[4] = {frame->linesize[0], frame->linesize[1], frame->linesize[2], frame->linesize[3]};
    std::size_t planes[4];
    if (const int error = av_image_fill_plane_sizes(planes, kind, height, rows); error < 0) {
        return error;
    }
    const std::size_t bytes = planes[0] + planes[1] + planes[2] + planes[3] + 4 * BehindPlane;
    auto block = std::make_unique<Block>(memory(bytes));
    auto* data = reinterpret_cast<std::uint8_t*>(block->get());
    const auto release = [](void* held, std::uint8_t*) { delete static_cast<Block*>(held); };
    frame->buf[0] = data ? av_buffer_create(data, bytes, release, block.get(), 0) : nullptr;
    if (!frame->buf[0]) {
        return AVERROR(ENOMEM);
    }
    block.release();
    for (int plane = 0; plane < 4 && planes[plane] > 0; ++plane) {
        frame->data[plane] = data;
        data += planes[plane] + BehindPlane;
    }
    frame->extended_data = frame->data;
    return 0;
}

// Where colours are stored as differences from grey, as in JPEG, zeros would be bright green.
void Clear(const AVFrame& frame) {
    constexpr int Grey = 128;
    const AVPixFmtDescriptor& format = *av_pix_fmt_desc_get(static_cast<AVPixelFormat>(frame.format));
    const bool isOther = format.flags & (AV_PIX_FMT_FLAG_RGB | AV_PIX_FMT_FLAG_PAL | AV_PIX_FMT_FLAG_ALPHA);
    for (const AVBufferRef* const block : frame.buf) {
        if (block) {
            std::memset(block->data, isOther || format.comp[0].depth != 8 ? 0 : Grey, block->size);
        }
    }
}

int GetBuffer(AVCodecContext* decoder, AVFrame* frame, int flags) {
    auto& source = *static_cast<PictureSource*>(decoder->opaque);
    const int error = TakeBuffer(decoder, frame, flags, source.memory);
    if (error == AVERROR(ENOMEM)) {
        source.isExhausted = true;
    } else if (error >= 0 && source.isForPhoto) {
        Clear(*frame);
    }
    return error;
}

} // namespace

void UsePictureMemory(AVCodecContext& decoder, PictureSource& source) {
    decoder.opaque = &source;
    decoder.get_buffer2 = GetBuffer;
#if FF_API_THREAD_SAFE_CALLBACKS // unless it is told so, the decoder's threads wait for the caller's to get memory
#pragma GCC diagnostic ignored "-Wdeprecated-declarations"
    decoder.thread_safe_callbacks = 1;
#endif
}
