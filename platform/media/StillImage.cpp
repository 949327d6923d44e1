#include "platform/media/StillImage.h"

#include "platform/base/File.h"
#include "platform/base/Path.h"
#include "platform/media/AvInput.h"
#include "platform/media/HeifImage.h"
#include "platform/media/Orientation.h"
#include "platform/media/PsdImage.h"
#include "platform/media/TiffImage.h"

#include <algorithm>
#include <filesystem>
#include <libyuv.h>
#include <string>
#include <string_view>

extern "C" {
#include <libavcodec/avcodec.h>
#include <libavformat/avformat.h>
}

namespace {

std::shared_ptr<AVFrame> NewPixels(const CSize& size) {
    std::shared_ptr<AVFrame> frame(av_frame_alloc(), AvDelete());
    frame->format = AV_PIX_FMT_BGRA;
    frame->width = size.cx;
    frame->height = size.cy;
    return av_frame_get_buffer(frame.get(), 0) >= 0 ? frame : nullptr;
}

// Photos of cameras and telephones, and films: as they are, they take far less memory than as pixels.
std::shared_ptr<const DecodedPicture> TurnPlanes(const AVFrame& from, libyuv::RotationMode turn) {
    const std::shared_ptr<AVFrame> to(av_frame_alloc(), AvDelete());
    av_frame_copy_props(to.get(), &from);
    const bool isHalfTurn = turn == libyuv::kRotate0 || turn == libyuv::kRotate180;
    to->format = from.format;
    to->width = isHalfTurn ? from.width : from.height;
    to->height = isHalfTurn ? from.height : from.width;
    if (av_frame_get_buffer(to.get(), 0) < 0) {
        return nullptr;
    }
    libyuv::I420Rotate(from.data[0], from.linesize[0], from.data[1], from.linesize[1], from.data[2], from.linesize[2],
                       to->data[0], to->linesize[0], to->data[1], to->linesize[1], to->data[2], to->linesize[2],
                       from.width, from.height, turn);
    return std::make_shared<DecodedPicture>(to);
}

// Mirrored first, then turned. Null when there is no memory.
std::shared_ptr<const DecodedPicture> Upright(const DecodedPicture& picture, int orientation) {
    constexpr libyuv::RotationMode Turns[] = {libyuv::kRotate0,   libyuv::kRotate0,   libyuv::kRotate180,
                                              libyuv::kRotate180, libyuv::kRotate270, libyuv::kRotate90,
                                              libyuv::kRotate90,  libyuv::kRotate270};
    const CSize size = picture.GetSize();
    const bool isMirrored = orientation == 2 || orientation == 4 || orientation == 5 || orientation == 7;
    const int format = picture.Frame()->format;
    if (!isMirrored && (format == AV_PIX_FMT_YUV420P || format == AV_PIX_FMT_YUVJ420P)) {
        return TurnPlanes(*picture.Frame(), Turns[orientation - 1]);
    }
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
                           Turns[orientation - 1]);
    } else {
        libyuv::ARGBRotate(from->data[0], from->linesize[0], to->data[0], to->linesize[0], size.cx, size.cy,
                           Turns[orientation - 1]);
    }
    return std::make_shared<DecodedPicture>(to);
}

// Of a WebP picture that moves, the first one as a file of its own. Others stay as they are.
void KeepFirstPicture(AVPacket& packet) {
    constexpr std::string_view FrameName = "ANMF", AlphaName = "ALPH";
    constexpr std::size_t ChunkHead = 8, FrameHead = 16; // in which width and height follow two numbers of 3 bytes
    const std::string_view file(reinterpret_cast<const char*>(packet.data), static_cast<std::size_t>(packet.size));
    const std::size_t frame = file.substr(0, 4) == "RIFF" ? file.find(FrameName) : file.npos;
    if (frame == file.npos || frame + ChunkHead + FrameHead > file.size()) {
        return;
    }
    const auto number = [](std::size_t value) {
        std::string bytes;
        for (int shift = 0; shift < 32; shift += 8) {
            bytes += static_cast<char>(value >> shift);
        }
        return bytes;
    };
    std::size_t size = 0;
    for (std::size_t i = 4; i-- > 0;) {
        size = size << 8 | static_cast<unsigned char>(file[frame + 4 + i]);
    }
    const std::string_view picture = file.substr(frame + ChunkHead + FrameHead, std::max(size, FrameHead) - FrameHead);
    std::string content = "WEBP";
    if (picture.starts_with(AlphaName)) {
        content += "VP8X" + number(10) + number(0x10) + std::string(file.substr(frame + ChunkHead + 6, 6));
    }
    content += picture;
    const std::string whole = "RIFF" + number(content.size()) + content;
    av_packet_unref(&packet);
    if (av_new_packet(&packet, static_cast<int>(whole.size())) >= 0) {
        std::ranges::copy(whole, packet.data);
    }
}

// Null, and a reason, when the picture cannot be decoded.
std::shared_ptr<AVFrame> Decode(const AVPacket& packet, const AVStream& stream, CString& reason, PictureMemory memory) {
    PictureSource source{memory, true};
    const AVCodec* const codec = avcodec_find_decoder(stream.codecpar->codec_id);
    const std::unique_ptr<AVCodecContext, AvDelete> decoder(avcodec_alloc_context3(codec));
    std::shared_ptr<AVFrame> frame(av_frame_alloc(), AvDelete());
    int error = codec ? avcodec_parameters_to_context(decoder.get(), stream.codecpar) : AVERROR_DECODER_NOT_FOUND;
    if (error >= 0) {
        UsePictureMemory(*decoder, source);
        error = avcodec_open2(decoder.get(), codec, nullptr);
    }
    if (error >= 0) {
        error = avcodec_send_packet(decoder.get(), &packet);
        avcodec_send_packet(decoder.get(), nullptr);
    }
    if (error >= 0) {
        error = avcodec_receive_frame(decoder.get(), frame.get());
    }
    if (error < 0 || source.isExhausted) {
        reason = source.isExhausted ? GetReasonOfMemory() : AvErrorText(error);
        return nullptr;
    }
    return frame;
}

} // namespace

// The libraries for photos take an error of the drive for the end of the file, and show what is before it.
bool IsOnWorkingDrive(const CString& path) {
    constexpr UINT AtOnce = 1 << 20;
    std::vector<BYTE> bytes(AtOnce);
    if (std::error_code error; !std::filesystem::is_regular_file(ToNative(path), error)) {
        return true; // what gives its bytes only once is left to them
    }
    try {
        CFile file(path, CFile::modeRead);
        while (file.Read(bytes.data(), AtOnce) == AtOnce) {
        }
        return true;
    } catch (CFileException* const thrown) {
        const std::unique_ptr<CFileException> error(thrown);
        return error->m_cause != CFileException::hardIO;
    }
}

std::shared_ptr<const DecodedPicture> ReadStillImage(const CString& path, const std::atomic<bool>& stop,
                                                     CString& reason, PictureMemory memory) {
    if (!IsOnWorkingDrive(path)) {
        reason = GetReasonOfDrive();
        return nullptr;
    }
    const auto upright = [&reason](const DecodedPicture& picture, int orientation) {
        const auto turned = Upright(picture, orientation);
        reason = turned ? reason : GetReasonOfMemory();
        return turned;
    };
    if (IsHeifImage(path)) {
        int orientation = 1;
        const auto picture = ReadHeifImage(path, orientation, reason);
        return picture && orientation > 1 ? upright(*picture, orientation) : picture;
    }
    if (const std::optional<TiffFacts> tiff = DescribeTiffImage(path)) {
        if (const auto picture = ReadTiffImage(path)) {
            return tiff->orientation > 1 ? upright(*picture, tiff->orientation) : picture;
        }
    }
    const std::unique_ptr<AvInput> input = AvInput::Open(path, stop, reason, AvInput::ForPictures);
    const AVStream* const stream = input ? input->FindStream(0) : nullptr;
    const std::unique_ptr<AVPacket, AvDelete> packet(av_packet_alloc());
    if (!stream || input->ReadPacket(*packet, *stream) != MediaResult::Done) {
        return nullptr;
    }
    const int orientation = GetOrientation({packet->data, static_cast<std::size_t>(packet->size)});
    if (stream->codecpar->codec_id == AV_CODEC_ID_WEBP) {
        KeepFirstPicture(*packet);
    } else if (stream->codecpar->codec_id == AV_CODEC_ID_PSD) {
        KeepJoinedPicture(*packet);
    }
    std::shared_ptr<AVFrame> frame = Decode(*packet, *stream, reason, memory);
    if (!frame) {
        return nullptr;
    }
    const auto picture = std::make_shared<const DecodedPicture>(std::move(frame));
    return orientation == 1 ? picture : upright(*picture, orientation);
}

std::shared_ptr<const DecodedPicture> Turn(const DecodedPicture& picture, int quarterTurns) {
    constexpr int Orientations[] = {1, 6, 3, 8};
    return Upright(picture, Orientations[quarterTurns]);
}
