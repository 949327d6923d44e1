#include "platform/media/DecodedPicture.h"

#include "platform/kernel/Processor.h"
#include "platform/media/AvInput.h"
#include "platform/media/HighRange.h"
#include "platform/media/LibraryVersions.h"
#include "platform/media/ScaledPicture.h"

#include <algorithm>
#include <array>
#include <libyuv.h>
#include <mutex>
#include <vector>

extern "C" {
#include <libavutil/buffer.h>
#include <libavutil/frame.h>
#include <libavutil/imgutils.h>
#include <libavutil/pixdesc.h>
#include <libswscale/swscale.h>
}

namespace {

bool HasFullRange(const AVFrame& frame) {
    return frame.color_range == AVCOL_RANGE_JPEG || frame.format == AV_PIX_FMT_YUVJ420P ||
           frame.format == AV_PIX_FMT_YUVJ422P || frame.format == AV_PIX_FMT_YUVJ444P;
}

// Where a row of colours is for two of brightness, and the picture has two fields, these are two of the same field.
bool HasColoursOfFields(const AVFrame& frame) {
    const AVPixFmtDescriptor* const kind = av_pix_fmt_desc_get(static_cast<AVPixelFormat>(frame.format));
    return GetFields(frame).isInterlaced && kind && kind->log2_chroma_h == 1 && frame.height % 4 == 0;
}

// Every so many rows of it, in the same memory. Its height stays that of the whole.
AVFrame TakeRows(const AVFrame& frame, int first, int step) {
    AVFrame taken = frame;
    for (int plane = 0; plane < 4 && taken.data[plane]; ++plane) {
        taken.data[plane] += std::ptrdiff_t{frame.linesize[plane]} * first;
        taken.linesize[plane] *= step;
    }
    return taken;
}

const libyuv::YuvConstants* ColoursOf(const AVFrame& frame) {
    const bool full = HasFullRange(frame);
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

// One value for two pixels.
PIXEL_LOOP void DoubleRow(const BYTE* half, int pairs, std::uint16_t* full) {
#pragma omp simd
    for (int x = 0; x < pairs; ++x) {
        full[x] = static_cast<std::uint16_t>(half[x] * 0x0101);
    }
}

// Blue from u, green from u and v, red from v, in 8192ths.
struct YuvParts {
    std::int16_t ub, ug, vg, vr;
};

// 16 bits are enough for every step, so that many pixels are made at once.
PIXEL_LOOP void MakePixels(const BYTE* luma, const BYTE* u, const BYTE* v, int width, const YuvParts& parts,
                           std::uint16_t* halves) {
    const auto [ub, ug, vg, vr] = parts;
    const auto part = [](int value, std::int16_t of) { // in 32nds
        return static_cast<std::int16_t>((static_cast<std::int16_t>(value * 256) * of) >> 16);
    };
    const auto limit = [](std::int16_t value) {
        const auto whole = static_cast<std::int16_t>((value + 16) >> 5);
        return static_cast<std::uint16_t>(whole < 0 ? 0 : whole > 255 ? 255 : whole);
    };
#pragma omp simd
    for (int x = 0; x < width; ++x) {
        const auto y = static_cast<std::int16_t>((static_cast<std::int16_t>((luma[x] - 16) * 128) * 19077) >> 16);
        const int blueness = u[x] - 128, redness = v[x] - 128;
        const std::uint16_t blue = limit(static_cast<std::int16_t>(y + part(blueness, ub)));
        const std::uint16_t green = limit(static_cast<std::int16_t>(y - part(blueness, ug) - part(redness, vg)));
        const std::uint16_t red = limit(static_cast<std::int16_t>(y + part(redness, vr)));
        halves[2 * x] = static_cast<std::uint16_t>(green << 8 | blue);
        halves[2 * x + 1] = static_cast<std::uint16_t>(0xFF00 | red);
    }
}

// Ten bits become eight.
PIXEL_LOOP void NarrowRow(const std::uint16_t* deep, int width, BYTE* narrow) {
#pragma omp simd
    for (int x = 0; x < width; ++x) {
        const int value = (deep[x] + 2) >> 2;
        narrow[x] = static_cast<BYTE>(value > 255 ? 255 : value);
    }
}

// Null when libyuv does it as well, or sooner.
const YuvParts* GetPartsFor(const libyuv::YuvConstants* colours, bool isDeep) {
    static constexpr YuvParts Standard{16525, 3209, 6660, 13074}, HighDef{17305, 1747, 4366, 14686},
        UltraHighDef{17545, 1535, 5329, 13751};
    return colours == &libyuv::kYuvH709Constants             ? &HighDef
           : colours == &libyuv::kYuv2020Constants           ? &UltraHighDef
           : colours == &libyuv::kYuvI601Constants && isDeep ? &Standard
                                                             : nullptr;
}

// Pictures of high definition, and of ten bits. libyuv has no numbers large enough for their blue, which it makes up to
// 12 too dark. False for kinds that this cannot convert.
bool ConvertHighDef(const AVFrame& f, uint8_t* out, int rowBytes, int height, const libyuv::YuvConstants* colours) {
    constexpr int Kinds[] = {AV_PIX_FMT_YUV420P,   AV_PIX_FMT_YUV422P,   AV_PIX_FMT_YUV444P,
                             AV_PIX_FMT_YUV420P10, AV_PIX_FMT_YUV422P10, AV_PIX_FMT_YUV444P10};
    if (std::ranges::count(Kinds, f.format) == 0) {
        return false;
    }
    const AVPixFmtDescriptor& kind = *av_pix_fmt_desc_get(static_cast<AVPixelFormat>(f.format));
    const bool isDeep = kind.comp[0].depth > 8, isHalf = kind.log2_chroma_w > 0;
    const YuvParts* const parts = GetPartsFor(colours, isDeep);
    if (!parts) {
        return false;
    }
    const int rows = std::abs(height), colourWidth = isHalf ? (f.width + 1) / 2 : f.width;
    std::array<std::vector<BYTE>, 3> narrow;
    std::array<std::vector<std::uint16_t>, 3> doubled;
    const auto getRow = [&](std::size_t plane, int y, int width) {
        const BYTE* row = f.data[plane] + std::ptrdiff_t{f.linesize[plane]} * y;
        if (isDeep) {
            narrow[plane].resize(static_cast<std::size_t>(width));
            NarrowRow(reinterpret_cast<const std::uint16_t*>(row), width, narrow[plane].data());
            row = narrow[plane].data();
        }
        if (isHalf && plane > 0) {
            doubled[plane].resize(static_cast<std::size_t>(width));
            DoubleRow(row, width, doubled[plane].data());
            row = reinterpret_cast<const BYTE*>(doubled[plane].data());
        }
        return row;
    };
    for (int y = 0; y < rows; ++y) {
        const BYTE* const luma = getRow(0, y, f.width);
        const BYTE* const blueness = getRow(1, y >> kind.log2_chroma_h, colourWidth);
        const BYTE* const redness = getRow(2, y >> kind.log2_chroma_h, colourWidth);
        uint8_t* const row = out + std::ptrdiff_t{rowBytes} * (height < 0 ? rows - 1 - y : y);
        MakePixels(luma, blueness, redness, f.width, *parts, reinterpret_cast<std::uint16_t*>(row));
    }
    return true;
}

// So many of its rows. False for kinds that are rare.
bool ConvertRows(const AVFrame& f, uint8_t* out, int rowBytes, int height) {
    if (HasHighRange(f) && ConvertHighRange(f, out, rowBytes, height)) {
        return true;
    }
    if (f.format == AV_PIX_FMT_YUVA420P) {
        AVFrame opaque = f; // refers to the same memory
        opaque.format = AV_PIX_FMT_YUV420P;
        return ConvertRows(opaque, out, rowBytes, height) &&
               libyuv::ARGBCopyYToAlpha(f.data[3], f.linesize[3], out, rowBytes, f.width, height) == 0;
    }
    const libyuv::YuvConstants* const colours = ColoursOf(f);
    if (ConvertHighDef(f, out, rowBytes, height, colours)) {
        return true;
    }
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
    case AV_PIX_FMT_RGB24: // photos
        return libyuv::RAWToARGB(p[0], s[0], out, rowBytes, f.width, height) == 0;
    case AV_PIX_FMT_BGRA:
        return libyuv::ARGBCopy(p[0], s[0], out, rowBytes, f.width, height) == 0;
    case AV_PIX_FMT_RGBA:
        return libyuv::ABGRToARGB(p[0], s[0], out, rowBytes, f.width, height) == 0;
    case AV_PIX_FMT_RGB0: {
        const std::vector<uint8_t> opaque(static_cast<std::size_t>(f.width), 255);
        return libyuv::ABGRToARGB(p[0], s[0], out, rowBytes, f.width, height) == 0 &&
               libyuv::ARGBCopyYToAlpha(opaque.data(), 0, out, rowBytes, f.width, height) == 0;
    }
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

// So many rows of a picture, from an even one on.
bool WritePart(const AVFrame& frame, int begin, int count, BYTE* topRow, std::ptrdiff_t rowBytes, int bytesPerPixel) {
    AVFrame part = frame; // refers to the same memory
    const AVPixFmtDescriptor* const kind = av_pix_fmt_desc_get(static_cast<AVPixelFormat>(frame.format));
    for (int plane = 0; plane < 4 && kind && part.data[plane]; ++plane) {
        const bool isOfColour = plane == 1 || plane == 2;
        part.data[plane] += std::ptrdiff_t{frame.linesize[plane]} * (isOfColour ? begin >> kind->log2_chroma_h : begin);
    }
    // A negative height turns the picture upside down: then memory is written from its start.
    const bool upward = rowBytes < 0;
    BYTE* const first = topRow + rowBytes * (upward ? begin + count - 1 : begin);
    const int stride = static_cast<int>(upward ? -rowBytes : rowBytes), height = upward ? -count : count;
    if (bytesPerPixel == 4) {
        return ConvertRows(part, first, stride, height);
    }
    const int widened = frame.width * 4;
    const auto pixels = std::make_unique_for_overwrite<BYTE[]>(static_cast<std::size_t>(widened * count));
    return ConvertRows(part, pixels.get(), widened, height) &&
           libyuv::ARGBToRGB24(pixels.get(), widened, first, stride, frame.width, count) == 0;
}

// The common kinds of pictures, in their own size. Each part stays in a processor's cache, and all processors share the
// large ones. False for others.
bool WriteInParts(const AVFrame& frame, BYTE* topRow, std::ptrdiff_t rowBytes, int bytesPerPixel) {
    constexpr int Rows = 16, Large = 1'088;
    const int fields = HasColoursOfFields(frame) ? 2 : 1;
    const auto write = [&](int begin) {
        const int count = std::min(Rows, frame.height - begin);
        bool isWritten = true;
        for (int field = 0; field < fields && isWritten; ++field) {
            isWritten = WritePart(TakeRows(frame, field, fields), begin / fields, count / fields,
                                  topRow + rowBytes * field, rowBytes * fields, bytesPerPixel);
        }
        return isWritten;
    };
    const bool isCommon = bytesPerPixel >= 3 && write(0);
    std::atomic<bool> isDone = isCommon;
#pragma omp parallel for if (isCommon && frame.height > Large)
    for (int begin = Rows; begin < frame.height; begin += Rows) {
        if (isDone && !write(begin)) {
            isDone = false;
        }
    }
    return isDone;
}

// The scaler takes the matrix of standard definition unless it is told another.
void SetColours(SwsContext* context, const AVFrame& frame) {
    const libyuv::YuvConstants* const colours = ColoursOf(frame);
    const bool isHighDef = colours == &libyuv::kYuvH709Constants || colours == &libyuv::kYuvF709Constants;
    const bool isWide = colours == &libyuv::kYuv2020Constants || colours == &libyuv::kYuvV2020Constants;
    int *from = nullptr, *to = nullptr, fromFull = 0, toFull = 0, brightness = 0, contrast = 0, saturation = 0;
    if (sws_getColorspaceDetails(context, &from, &fromFull, &to, &toFull, &brightness, &contrast, &saturation) >= 0) {
        sws_setColorspaceDetails(context,
                                 sws_getCoefficients(isWide      ? SWS_CS_BT2020
                                                     : isHighDef ? SWS_CS_ITU709
                                                                 : SWS_CS_ITU601),
                                 fromFull || HasFullRange(frame), to, toFull, brightness, contrast, saturation);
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
    if (const AVPixFmtDescriptor* const kind = av_pix_fmt_desc_get(static_cast<AVPixelFormat>(frame.format));
        kind && kind->nb_components >= 3 && !(kind->flags & AV_PIX_FMT_FLAG_RGB)) {
        SetColours(context, frame);
    }
    // It writes whole groups of 16 pixels, and so beyond the end of a row that has no room there.
    const std::ptrdiff_t used = std::ptrdiff_t{size.cx} * bytesPerPixel;
    const std::ptrdiff_t wanted = (std::ptrdiff_t{size.cx} + 15) / 16 * 16 * bytesPerPixel / 64 * 64 + 64;
    const bool isNarrow = std::abs(rowBytes) < wanted;
    std::vector<uint8_t> wide(isNarrow ? static_cast<std::size_t>(wanted * size.cy) : 0);
    const std::array<uint8_t*, 4> planes{isNarrow ? wide.data() : topRow};
    const std::array<int, 4> strides{static_cast<int>(isNarrow ? wanted : rowBytes)};
    const int rows = sws_scale(context, frame.data, frame.linesize, 0, frame.height, planes.data(), strides.data());
    sws_freeContext(context);
    for (int y = 0; isNarrow && y < size.cy; ++y) {
        std::copy_n(wide.data() + wanted * y, used, topRow + rowBytes * y);
    }
    return rows == size.cy;
}

// Parts of blue, green and red in 256ths. Those of u and v come to nothing, so that grey stays grey.
struct YuvWeights {
    std::int16_t y[3], u[3], v[3];
};
constexpr YuvWeights StandardWeights{{25, 129, 66}, {112, -74, -38}, {-18, -94, 112}};
constexpr YuvWeights HighDefWeights{{16, 157, 47}, {112, -86, -26}, {-10, -102, 112}};

// Pixels are read as two halves: green and blue, alpha and red.
PIXEL_LOOP void MakeLuma(const std::uint16_t* halves, int width, const YuvWeights& w, BYTE* luma) {
    const auto blue = static_cast<std::uint16_t>(w.y[0]), green = static_cast<std::uint16_t>(w.y[1]),
               red = static_cast<std::uint16_t>(w.y[2]);
#pragma omp simd
    for (int x = 0; x < width; ++x) {
        const std::uint16_t low = halves[2 * x], high = halves[2 * x + 1];
        const auto sum = static_cast<std::uint16_t>((low & 255) * blue + (low >> 8) * green + (high & 255) * red);
        luma[x] = static_cast<BYTE>(static_cast<std::uint16_t>(sum + (16 << 8) + 128) >> 8);
    }
}

// One sample of colour for four pixels.
PIXEL_LOOP void MakeChroma(const std::uint16_t* upper, const std::uint16_t* lower, int pairs, const YuvWeights& w,
                           BYTE* u, BYTE* v) {
    const std::int16_t ub = w.u[0], ug = w.u[1], ur = w.u[2], vb = w.v[0], vg = w.v[1], vr = w.v[2];
#pragma omp simd
    for (int x = 0; x < pairs; ++x) {
        const std::uint16_t a = upper[4 * x], b = upper[4 * x + 2], c = lower[4 * x], d = lower[4 * x + 2];
        const auto blue = static_cast<std::int16_t>(((a & 255) + (b & 255) + (c & 255) + (d & 255) + 2) >> 2);
        const auto green = static_cast<std::int16_t>(((a >> 8) + (b >> 8) + (c >> 8) + (d >> 8) + 2) >> 2);
        const auto red = static_cast<std::int16_t>(((upper[4 * x + 1] & 255) + (upper[4 * x + 3] & 255) +
                                                    (lower[4 * x + 1] & 255) + (lower[4 * x + 3] & 255) + 2) >>
                                                   2);
        const auto blueness = static_cast<std::int16_t>(blue * ub + green * ug + red * ur + 128);
        const auto redness = static_cast<std::int16_t>(blue * vb + green * vg + red * vr + 128);
        u[x] = static_cast<BYTE>((blueness >> 8) + 128);
        v[x] = static_cast<BYTE>((redness >> 8) + 128);
    }
}

// Pixels of an even size as the usual pictures of encoders.
void MakeYuv420(const BYTE* topRow, std::ptrdiff_t rowBytes, int bytesPerPixel, const YuvWeights& weights,
                AVFrame& out) {
    std::vector<std::uint16_t> widened[2];
    for (int y = 0; y < out.height; y += 2) {
        const std::uint16_t* rows[2];
        for (int i = 0; i < 2; ++i) {
            const BYTE* const row = topRow + rowBytes * (y + i);
            rows[i] = reinterpret_cast<const std::uint16_t*>(row);
            if (bytesPerPixel == 3) {
                widened[i].resize(2 * static_cast<std::size_t>(out.width));
                libyuv::RGB24ToARGB(row, 0, reinterpret_cast<BYTE*>(widened[i].data()), 0, out.width, 1);
                rows[i] = widened[i].data();
            }
            MakeLuma(rows[i], out.width, weights, out.data[0] + std::ptrdiff_t{out.linesize[0]} * (y + i));
        }
        MakeChroma(rows[0], rows[1], out.width / 2, weights, out.data[1] + std::ptrdiff_t{out.linesize[1]} * (y / 2),
                   out.data[2] + std::ptrdiff_t{out.linesize[2]} * (y / 2));
    }
}

// Any kind of picture in any size, slower.
bool MakeAny(const BYTE* topRow, std::ptrdiff_t rowBytes, int bytesPerPixel, const CSize& size, bool isHighDef,
             AVFrame& out) {
    SwsContext* const context = sws_getContext(
        size.cx, size.cy, bytesPerPixel == 3 ? AV_PIX_FMT_BGR24 : AV_PIX_FMT_BGRA, out.width, out.height,
        static_cast<AVPixelFormat>(out.format), SWS_BICUBIC | SWS_ACCURATE_RND, nullptr, nullptr, nullptr);
    if (!context) {
        return false;
    }
    const int* const colours = sws_getCoefficients(isHighDef ? SWS_CS_ITU709 : SWS_CS_ITU601);
    const int one = 1 << 16;
    sws_setColorspaceDetails(context, colours, 1, colours, HasFullRange(out), 0, one, one);
    const std::array<const uint8_t*, 4> planes{topRow};
    const std::array<int, 4> strides{static_cast<int>(rowBytes)};
    const int rows = sws_scale(context, planes.data(), strides.data(), 0, size.cy, out.data, out.linesize);
    sws_freeContext(context);
    return rows == out.height;
}

// Memory of pictures is used again: fresh memory costs more than filling it.
AVBufferRef* GetMemoryFor(int size) {
    static std::mutex lock;
    static AVBufferPool* pool = nullptr;
    static int pooled = 0;
    const std::lock_guard guard(lock);
    if (size != pooled) {
        av_buffer_pool_uninit(&pool); // what is in use stays until it is let go
        pool = av_buffer_pool_init(static_cast<std::size_t>(size), nullptr);
        pooled = size;
    }
    return av_buffer_pool_get(pool);
}

std::shared_ptr<AVFrame> MakeFrame(const PictureFormat& format) {
    constexpr int Alignment = 64;
    std::shared_ptr<AVFrame> frame(av_frame_alloc(), AvDelete());
    const auto kind = static_cast<AVPixelFormat>(format.kind);
    const int size = av_image_get_buffer_size(kind, format.size.cx, format.size.cy, Alignment);
    frame->buf[0] = size > 0 ? GetMemoryFor(size + Alignment) : nullptr; // encoders read a little beyond
    if (!frame->buf[0]) {
        return nullptr;
    }
    av_image_fill_arrays(frame->data, frame->linesize, frame->buf[0]->data, kind, format.size.cx, format.size.cy,
                         Alignment);
    frame->format = format.kind;
    frame->width = format.size.cx;
    frame->height = format.size.cy;
    frame->colorspace = format.isHighDef ? AVCOL_SPC_BT709 : AVCOL_SPC_SMPTE170M;
    SetFields(*frame, {format.hasFields, format.hasFields});
    return frame;
}

// Of a picture without fields that goes among others with them: the colours move to where those of a field lie.
void GiveColoursToFields(AVFrame& frame) {
    for (int plane = 1; plane < 3; ++plane) {
        const int stride = frame.linesize[plane];
        for (int y = 0; y < frame.height / 2; y += 2) {
            uint8_t* const upper = frame.data[plane] + std::ptrdiff_t{stride} * y;
            uint8_t* const lower = upper + stride;
#pragma omp simd
            for (int x = 0; x < frame.width / 2; ++x) {
                const int a = upper[x], b = lower[x];
                upper[x] = static_cast<uint8_t>((3 * a + b + 2) >> 2);
                lower[x] = static_cast<uint8_t>((a + 3 * b + 2) >> 2);
            }
        }
    }
}

void MirrorRow(const uint8_t* row, int bytes, int pixelBytes, uint8_t* mirrored) {
    if (pixelBytes == 1) {
        libyuv::MirrorPlane(row, bytes, mirrored, bytes, bytes, 1);
    } else if (pixelBytes == 2) {
        std::reverse_copy(reinterpret_cast<const std::uint16_t*>(row),
                          reinterpret_cast<const std::uint16_t*>(row + bytes),
                          reinterpret_cast<std::uint16_t*>(mirrored));
    } else {
        for (int at = 0; at < bytes; at += pixelBytes) {
            std::copy_n(row + at, pixelBytes, mirrored + bytes - pixelBytes - at);
        }
    }
}

} // namespace

std::shared_ptr<const DecodedPicture> DecodedPicture::FromPixels(const BYTE* topRow, std::ptrdiff_t rowBytes,
                                                                 int bytesPerPixel, const CSize& size,
                                                                 const PictureFormat& format) {
    const std::shared_ptr<AVFrame> frame = MakeFrame(format);
    if (!frame || size.cx <= 0 || size.cy <= 0) {
        return nullptr;
    }
    const int fields = HasColoursOfFields(*frame) ? 2 : 1;
    const CSize ofField(size.cx, size.cy / fields);
    for (int field = 0; field < fields; ++field) {
        AVFrame out = TakeRows(*frame, field, fields);
        out.height /= fields;
        const BYTE* const top = topRow + rowBytes * field;
        if (format.kind == AV_PIX_FMT_YUV420P && size == format.size && size.cx % 2 == 0 && size.cy % 2 == 0) {
            MakeYuv420(top, rowBytes * fields, bytesPerPixel, format.isHighDef ? HighDefWeights : StandardWeights, out);
        } else if (!MakeAny(top, rowBytes * fields, bytesPerPixel, ofField, format.isHighDef, out)) {
            return nullptr;
        }
    }
    return std::make_shared<DecodedPicture>(frame);
}

std::shared_ptr<const DecodedPicture> DecodedPicture::FromYuv(const YuvPlanes& planes) {
    const std::shared_ptr<AVFrame> frame =
        MakeFrame({planes.size, AV_PIX_FMT_YUV420P, planes.isHighDef, planes.hasFields});
    if (!frame) {
        return nullptr;
    }
    frame->color_range = planes.hasFullRange ? AVCOL_RANGE_JPEG : AVCOL_RANGE_MPEG;
    const auto* const* const from = planes.rows;
    uint8_t* const* const to = frame->data;
    libyuv::I420Copy(from[0], planes.rowBytes[0], from[1], planes.rowBytes[1], from[2], planes.rowBytes[2], to[0],
                     frame->linesize[0], to[1], frame->linesize[1], to[2], frame->linesize[2], frame->width,
                     frame->height);
    return std::make_shared<DecodedPicture>(frame);
}

bool DecodedPicture::Fits(const PictureFormat& format) const {
    const bool isHighDef = m_frame->colorspace == AVCOL_SPC_BT709 ||
                           (m_frame->colorspace == AVCOL_SPC_UNSPECIFIED && m_frame->height >= 720);
    return m_frame->format == format.kind && GetSize() == format.size && isHighDef == format.isHighDef &&
           HasColoursOfFields(*m_frame) == format.hasFields &&
           HasFullRange(*m_frame) == (format.kind == AV_PIX_FMT_YUVJ420P || format.kind == AV_PIX_FMT_YUVJ422P);
}

std::shared_ptr<const DecodedPicture> ScalePicture(const DecodedPicture& picture, const PictureFormat& format,
                                                   int filterSize) {
    const bool hadFields = HasColoursOfFields(*picture.Frame());
    const bool isPossible =
        format.kind == AV_PIX_FMT_YUV420P &&
        picture.Fits({picture.GetSize(), format.kind, format.isHighDef, hadFields}) &&
        (!hadFields || (format.hasFields && picture.GetSize().cy == format.size.cy)); // their rows must not mix
    const std::shared_ptr<AVFrame> scaled = isPossible ? MakeFrame(format) : nullptr;
    if (!scaled) {
        return nullptr;
    }
    constexpr double Cubic[] = {0, 0.5}, Sinc[] = {3, SWS_PARAM_DEFAULT}; // the curves by which all else is scaled
    const int filter = filterSize <= 2 ? SWS_BILINEAR : filterSize <= 4 ? SWS_BICUBIC : SWS_LANCZOS;
    const AVFrame& from = *picture.Frame();
    SwsContext* const context =
        sws_getContext(from.width, from.height, AV_PIX_FMT_YUV420P, scaled->width, scaled->height, AV_PIX_FMT_YUV420P,
                       filter | SWS_ACCURATE_RND, nullptr, nullptr, filter == SWS_LANCZOS ? Sinc : Cubic);
    const int rows =
        context ? sws_scale(context, from.data, from.linesize, 0, from.height, scaled->data, scaled->linesize) : 0;
    sws_freeContext(context);
    if (format.hasFields && !hadFields) {
        GiveColoursToFields(*scaled);
    }
    return rows == scaled->height ? std::make_shared<DecodedPicture>(scaled) : nullptr;
}

CSize DecodedPicture::GetSize() const {
    return {m_frame->width, m_frame->height};
}

std::size_t DecodedPicture::GetMemory() const {
    const int size =
        av_image_get_buffer_size(static_cast<AVPixelFormat>(m_frame->format), m_frame->width, m_frame->height, 32);
    return size < 0 ? 0 : static_cast<std::size_t>(size);
}

std::shared_ptr<const DecodedPicture> DecodedPicture::GetMirrored() const {
    const auto kind = static_cast<AVPixelFormat>(m_frame->format);
    const AVPixFmtDescriptor* const format = av_pix_fmt_desc_get(kind);
    constexpr int Rare = AV_PIX_FMT_FLAG_PAL | AV_PIX_FMT_FLAG_BITSTREAM | AV_PIX_FMT_FLAG_HWACCEL;
    const std::shared_ptr<AVFrame> mirrored =
        format && !(format->flags & Rare) ? MakeFrame({GetSize(), m_frame->format}) : nullptr;
    if (!mirrored) {
        return nullptr;
    }
    av_frame_copy_props(mirrored.get(), m_frame.get());
    int pixelBytes[4], ignored[4];
    av_image_fill_max_pixsteps(pixelBytes, ignored, format);
    for (int plane = 0; plane < av_pix_fmt_count_planes(kind); ++plane) {
        const bool isColour = plane == 1 || plane == 2;
        const int height = isColour ? AV_CEIL_RSHIFT(m_frame->height, format->log2_chroma_h) : m_frame->height;
        for (int y = 0; y < height; ++y) {
            MirrorRow(m_frame->data[plane] + std::ptrdiff_t{m_frame->linesize[plane]} * y,
                      av_image_get_linesize(kind, m_frame->width, plane), pixelBytes[plane],
                      mirrored->data[plane] + std::ptrdiff_t{mirrored->linesize[plane]} * y);
        }
    }
    return std::make_shared<DecodedPicture>(mirrored);
}

std::shared_ptr<const DecodedPicture> DecodedPicture::GetOneMoment() const {
    const std::shared_ptr<AVFrame> field(av_frame_clone(m_frame.get()), AvDelete());
    if (!field || !GetFields(*m_frame).isInterlaced || m_frame->height % 4 != 0) {
        return std::make_shared<DecodedPicture>(m_frame);
    }
    for (int& rowBytes : field->linesize) {
        rowBytes *= 2;
    }
    field->height /= 2;
    if (field->colorspace == AVCOL_SPC_UNSPECIFIED && m_frame->height >= 720) {
        field->colorspace = AVCOL_SPC_BT709;
    }
    SetFields(*field, {});
    return std::make_shared<DecodedPicture>(field);
}

bool DecodedPicture::Write(BYTE* topRow, std::ptrdiff_t rowBytes, int bytesPerPixel, const CSize& size) const {
    const AVFrame& frame = *m_frame;
    if (size.cx <= 0 || size.cy <= 0) {
        return false;
    }
    if (size == GetSize() && WriteInParts(frame, topRow, rowBytes, bytesPerPixel)) {
        return true;
    }
    return ConvertAny(frame, topRow, rowBytes, bytesPerPixel, size);
}
