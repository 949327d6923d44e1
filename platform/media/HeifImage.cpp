#include "platform/media/HeifImage.h"

#include "platform/base/Path.h"
#include "platform/common/ReadWhole.h"
#include "platform/media/AvInput.h"

#include <algorithm>
#include <array>
#include <filesystem>
#include <fstream>
#include <libheif/heif.h>
#include <string>

extern "C" {
#include <libavutil/frame.h>
#include <libavutil/imgutils.h>
}

namespace {

struct HeifDelete {
    void operator()(heif_context* context) const { heif_context_free(context); }
    void operator()(heif_image_handle* handle) const { heif_image_handle_release(handle); }
    void operator()(heif_image* image) const { heif_image_release(image); }
    void operator()(heif_decoding_options* options) const { heif_decoding_options_free(options); }
};
template<class T>
using Owned = std::unique_ptr<T, HeifDelete>;

struct Opened {
    Owned<heif_context> context{heif_context_alloc()};
    Owned<heif_image_handle> picture; // null: it cannot be read

    Opened(const CString& path, CString& reason) {
        heif_error error = heif_context_read_from_file(context.get(), ToNative(path).c_str(), nullptr);
        heif_image_handle* found = nullptr;
        if (error.code == heif_error_Ok) {
            error = heif_context_get_primary_image_handle(context.get(), &found);
        }
        picture.reset(found);
        if (!found) {
            reason = CString::FromUtf8(error.message);
        }
    }
};

// Two notes say how the picture is to be turned, and then mirrored.
int FindOrientation(const CString& path) {
    std::string start(64 << 10, '\0');
    std::ifstream file(ToNative(path), std::ios::binary);
    file.read(start.data(), std::ssize(start));
    start.resize(static_cast<std::size_t>(file.gcount()));
    const auto findNote = [&](std::string_view name) {
        const std::size_t found = start.find(std::string("\0\0\0\x09", 4) + std::string(name));
        return found == start.npos || found + 8 >= start.size() ? -1 : start[found + 8] & 3;
    };
    constexpr int Turned[] = {1, 8, 3, 6}, Mirrored[2][4] = {{4, 5, 2, 7}, {2, 7, 4, 5}};
    const int turns = std::max(findNote("irot"), 0), axis = findNote("imir");
    return axis < 0 ? Turned[turns] : Mirrored[axis & 1][turns];
}

} // namespace

bool IsHeifImage(const CString& path) {
    std::array<std::uint8_t, 32> start{};
    CFile file;
    std::error_code error; // what gives its bytes only once is left to the other readers
    if (!std::filesystem::is_regular_file(ToNative(path), error) || !file.Open(path, CFile::modeRead) ||
        !ReadWhole(file, start.data(), start.size())) {
        return false;
    }
    const heif_filetype_result type = heif_check_filetype(start.data(), static_cast<int>(start.size()));
    CString reason; // many telephones begin with a brand that other kinds of files have too
    return type == heif_filetype_yes_supported || (type == heif_filetype_maybe && Opened(path, reason).picture);
}

std::optional<HeifFacts> DescribeHeifImage(const CString& path, CString& reason) {
    const Opened file(path, reason);
    const heif_image_handle* const picture = file.picture.get();
    return picture
               ? std::optional(HeifFacts{{heif_image_handle_get_width(picture), heif_image_handle_get_height(picture)},
                                         heif_image_handle_has_alpha_channel(picture) != 0})
               : std::nullopt;
}

std::shared_ptr<const DecodedPicture> ReadHeifImage(const CString& path, int& orientation, CString& reason) {
    orientation = 1;
    const Opened file(path, reason);
    if (!file.picture) {
        return nullptr;
    }
    const bool hasAlpha = heif_image_handle_has_alpha_channel(file.picture.get()) != 0;
    const Owned<heif_decoding_options> options(heif_decoding_options_alloc());
    options->convert_hdr_to_8bit = 1;
    heif_image* decoded = nullptr;
    const auto decode = [&] {
        return heif_decode_image(file.picture.get(), &decoded, heif_colorspace_RGB, heif_chroma_interleaved_RGBA,
                                 options.get());
    };
    heif_error error = decode();
    if (error.code != heif_error_Ok) { // the library mirrors only pictures of 8 bits
        orientation = FindOrientation(path);
        options->ignore_transformations = 1;
        error = decode();
    }
    Owned<heif_image> image(decoded);
    if (error.code != heif_error_Ok) {
        reason =
            error.code == heif_error_Memory_allocation_error ? GetReasonOfMemory() : CString::FromUtf8(error.message);
        return nullptr;
    }
    int rowBytes = 0;
    std::uint8_t* const pixels = heif_image_get_plane(decoded, heif_channel_interleaved, &rowBytes);
    const std::shared_ptr<AVFrame> frame(av_frame_alloc(), AvDelete());
    frame->format = hasAlpha ? AV_PIX_FMT_RGBA : AV_PIX_FMT_RGB0;
    frame->width = heif_image_get_width(decoded, heif_channel_interleaved);
    frame->height = heif_image_get_height(decoded, heif_channel_interleaved);
    // They stay where they are: a photo of a telephone takes 200 MB.
    const auto release = [](void* held, std::uint8_t*) { heif_image_release(static_cast<heif_image*>(held)); };
    frame->data[0] = pixels;
    frame->linesize[0] = rowBytes;
    frame->buf[0] = av_buffer_create(pixels, static_cast<std::size_t>(rowBytes) * frame->height, release, decoded,
                                     AV_BUFFER_FLAG_READONLY);
    if (!frame->buf[0]) {
        return nullptr;
    }
    image.release();
    return std::make_shared<DecodedPicture>(frame);
}
