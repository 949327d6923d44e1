#include "platform/media/DecodedPicture.h"

#include <array>
#include <libyuv.h>
#include <vector>

extern "C" {
#include <libavutil/frame.h>
#include <libavutil/imgutils.h>
#include <libavutil/pixdesc.h>
#include <libswscale/swscale.h>
}

namespace {

const libyuv::YuvConstants* ColoursOf(const AVFrame& frame) {
    const bool full = frame.color_range == AVCOL_RANGE_JPEG || frame.format == AV_PIX_FMT_YUVJ420P ||
                      frame.format == AV_PIX_FMT_YUVJ422P || frame.format == AV_PIX_FMT_YUVJ444P;
    switch (frame.colorspace) {
    case AVCOL_SPC_BT2020_NCL:
    case AVCOL_SPC_BT2020_CL:
        return full ? &libyuv::kYuvV2020Constants : &libyuv::kYuv2020Constants;
    case AVCOL_SPC_UNSPECIFIED: // files that don't say: large pictures are made for high definition
        if (frame.height < 720) {
            break;
        }
        [[fallthrough]];
    case AVCOL_SPC_BT709:
        return full ? &libyuv::kYuvF709Constants : &libyuv::kYuvH709Constants;
    default:
        break;
    }
    return full ? &libyuv::kYuvJPEGConstants : &libyuv::kYuvI601Constants;
}

// The common kinds of pictures, in their own size. False for others.
bool ConvertYuv(const AVFrame& f, uint8_t* out, int rowBytes, int height) {
    const libyuv::YuvConstants* const colours = ColoursOf(f);
    const auto* const* const p = f.data;
    const int* const s = f.linesize;
    switch (f.format) {
    case AV_PIX_FMT_YUV420P:
    case AV_PIX_FMT_YUVJ420P:
        return libyuv::I420ToARGBMatrix(p[0], s[0], p[1], s[1], p[2], s[2], out, rowBytes, colours, f.width, height) ==
               0;
    case AV_PIX_FMT_YUV422P:
    case AV_PIX_FMT_YUVJ422P:
        return libyuv::I422ToARGBMatrix(p[0], s[0], p[1], s[1], p[2], s[2], out, rowBytes, colours, f.width, height) ==
               0;
    case AV_PIX_FMT_YUV444P:
    case AV_PIX_FMT_YUVJ444P:
        return libyuv::I444ToARGBMatrix(p[0], s[0], p[1], s[1], p[2], s[2], out, rowBytes, colours, f.width, height) ==
               0;
    case AV_PIX_FMT_NV12:
        return libyuv::NV12ToARGBMatrix(p[0], s[0], p[1], s[1], out, rowBytes, colours, f.width, height) == 0;
    case AV_PIX_FMT_YUV420P10: {
        const auto plane = [&](int i) { return reinterpret_cast<const uint16_t*>(p[i]); };
        return libyuv::I010ToARGBMatrix(plane(0), s[0] / 2, plane(1), s[1] / 2, plane(2), s[2] / 2, out, rowBytes,
                                        colours, f.width, height) == 0;
    }
    default:
        return false;
    }
}

// Any kind and any size, slower.
bool ConvertAny(const AVFrame& frame, uint8_t* topRow, std::ptrdiff_t rowBytes, int bytesPerPixel, const CSize& size) {
    SwsContext* const context = sws_getContext(
        frame.width, frame.height, static_cast<AVPixelFormat>(frame.format), size.cx, size.cy,
        bytesPerPixel == 3 ? AV_PIX_FMT_BGR24 : AV_PIX_FMT_BGRA, SWS_BILINEAR, nullptr, nullptr, nullptr);
    if (!context) {
        return false;
    }
    std::array<uint8_t*, 4> planes{topRow};
    const std::array<int, 4> strides{static_cast<int>(rowBytes)};
    const int rows = sws_scale(context, frame.data, frame.linesize, 0, frame.height, planes.data(), strides.data());
    sws_freeContext(context);
    return rows == size.cy;
}

} // namespace

CSize DecodedPicture::GetSize() const {
    return {m_frame->width, m_frame->height};
}

std::size_t DecodedPicture::GetMemory() const {
    const int size =
        av_image_get_buffer_size(static_cast<AVPixelFormat>(m_frame->format), m_frame->width, m_frame->height, 32);
    return size < 0 ? 0 : static_cast<std::size_t>(size);
}

bool DecodedPicture::HasAlpha() const {
    const AVPixFmtDescriptor* const format = av_pix_fmt_desc_get(static_cast<AVPixelFormat>(m_frame->format));
    return format && (format->flags & AV_PIX_FMT_FLAG_ALPHA);
}

bool DecodedPicture::Write(BYTE* topRow, std::ptrdiff_t rowBytes, int bytesPerPixel, const CSize& size) const {
    const AVFrame& frame = *m_frame;
    if (size.cx <= 0 || size.cy <= 0) {
        return false;
    }
    if (bytesPerPixel == 4 && size == GetSize()) {
        // A negative height turns the picture upside down: then memory is written from its start.
        const bool upward = rowBytes < 0;
        BYTE* const first = upward ? topRow + rowBytes * (size.cy - 1) : topRow;
        const int stride = static_cast<int>(upward ? -rowBytes : rowBytes);
        if (ConvertYuv(frame, first, stride, upward ? -size.cy : size.cy)) {
            return true;
        }
    }
    return ConvertAny(frame, topRow, rowBytes, bytesPerPixel, size);
}
