#include "platform/media/TiffImage.h"

#include "platform/base/File.h"
#include "platform/base/Path.h"
#include "platform/common/ReadWhole.h"
#include "platform/media/AvInput.h"

#include <algorithm>
#include <array>
#include <filesystem>
#include <tiffio.h>

extern "C" {
#include <libavutil/frame.h>
#include <libavutil/imgutils.h>
}

namespace {

// Damaged files are reported by our own messages.
[[maybe_unused]] const bool isQuiet = (TIFFSetErrorHandler(nullptr), TIFFSetWarningHandler(nullptr), true);

struct TiffClose {
    void operator()(TIFF* file) const { TIFFClose(file); }
};
using OpenTiff = std::unique_ptr<TIFF, TiffClose>;

int GetTag(TIFF& file, std::uint32_t tag) {
    std::uint16_t value = 0;
    TIFFGetFieldDefaulted(&file, tag, &value);
    return value;
}

bool IsReadWellByOthers(TIFF& file) {
    constexpr int wellKnown[] = {COMPRESSION_NONE,      COMPRESSION_CCITTRLE,      COMPRESSION_CCITTFAX3,
                                 COMPRESSION_CCITTFAX4, COMPRESSION_LZW,           COMPRESSION_PACKBITS,
                                 COMPRESSION_DEFLATE,   COMPRESSION_ADOBE_DEFLATE, COMPRESSION_LZMA};
    const int compression = GetTag(file, TIFFTAG_COMPRESSION), bits = GetTag(file, TIFFTAG_BITSPERSAMPLE),
              colours = GetTag(file, TIFFTAG_PHOTOMETRIC);
    const bool isKnown = std::ranges::count(wellKnown, compression) != 0;
    const bool hasKnownDepth =
        bits == 8 || (bits == 16 && colours != PHOTOMETRIC_SEPARATED) || (bits < 8 && colours != PHOTOMETRIC_RGB);
    return isKnown && !TIFFIsTiled(&file) && hasKnownDepth && colours <= PHOTOMETRIC_YCBCR &&
           GetTag(file, TIFFTAG_PLANARCONFIG) == PLANARCONFIG_CONTIG;
}

// Null for files that are read otherwise.
OpenTiff Open(const CString& path) {
    std::array<char, 4> start{};
    std::error_code error;
    CFile bytes;
    if (!std::filesystem::is_regular_file(ToNative(path), error) || !bytes.Open(path, CFile::modeRead) ||
        !ReadWhole(bytes, start.data(), start.size())) {
        return nullptr;
    }
    const std::string_view mark(start.data(), start.size());
    if (mark != std::string_view("II*\0", 4) && mark != std::string_view("MM\0*", 4)) {
        return nullptr;
    }
    // Read, not mapped: a mapped file ends the program where its drive gives an error.
    OpenTiff file(TIFFOpen(ToNative(path).c_str(), "rm"));
    char reason[1024];
    return file && !IsReadWellByOthers(*file) && TIFFRGBAImageOK(file.get(), reason) ? std::move(file) : nullptr;
}

TiffFacts Describe(TIFF& file) {
    std::uint32_t width = 0, height = 0;
    TIFFGetField(&file, TIFFTAG_IMAGEWIDTH, &width);
    TIFFGetField(&file, TIFFTAG_IMAGELENGTH, &height);
    std::uint16_t count = 0, *kinds = nullptr;
    TIFFGetFieldDefaulted(&file, TIFFTAG_EXTRASAMPLES, &count, &kinds);
    const bool hasAlpha =
        count > 0 && kinds && (kinds[0] == EXTRASAMPLE_ASSOCALPHA || kinds[0] == EXTRASAMPLE_UNASSALPHA);
    return {{static_cast<int>(width), static_cast<int>(height)},
            std::clamp(GetTag(file, TIFFTAG_ORIENTATION), 1, 8),
            hasAlpha};
}

// The library's colours are already weighed by how opaque they are.
void UndoAlpha(std::uint8_t* pixel) {
    const int alpha = pixel[3];
    for (int i = 0; i < 3 && alpha > 0 && alpha < 255; ++i) {
        pixel[i] = static_cast<std::uint8_t>(std::min((pixel[i] * 255 + alpha / 2) / alpha, 255));
    }
}

// For print, with 16 bits for each ink: the library's own way to pixels knows only 8.
bool HasFineInks(TIFF& file) {
    return GetTag(file, TIFFTAG_PHOTOMETRIC) == PHOTOMETRIC_SEPARATED && GetTag(file, TIFFTAG_BITSPERSAMPLE) == 16 &&
           GetTag(file, TIFFTAG_SAMPLESPERPIXEL) >= 4 && !TIFFIsTiled(&file) &&
           GetTag(file, TIFFTAG_PLANARCONFIG) == PLANARCONFIG_CONTIG;
}

bool ReadFineInks(TIFF& file, const CSize& size, std::uint8_t* pixels) {
    constexpr int full = 65'535;
    const int samples = GetTag(file, TIFFTAG_SAMPLESPERPIXEL); // behind the inks there may be alpha
    std::vector<std::uint16_t> row(static_cast<std::size_t>(TIFFScanlineSize(&file)) / 2 + 1);
    for (int y = 0; y < size.cy; ++y) {
        if (TIFFReadScanline(&file, row.data(), static_cast<std::uint32_t>(y)) < 0) {
            return false;
        }
        const std::uint16_t* inks = row.data();
        for (int x = 0; x < size.cx; ++x, inks += samples, pixels += 4) {
            for (int i = 0; i < 3; ++i) {
                pixels[i] = static_cast<std::uint8_t>(std::int64_t{full - inks[i]} * (full - inks[3]) / full >> 8);
            }
            pixels[3] = samples > 4 ? static_cast<std::uint8_t>(inks[4] >> 8) : 255;
        }
    }
    return true;
}

} // namespace

std::optional<TiffFacts> DescribeTiffImage(const CString& path) {
    const OpenTiff file = Open(path);
    return file ? std::optional(Describe(*file)) : std::nullopt;
}

std::shared_ptr<const DecodedPicture> ReadTiffImage(const CString& path) {
    const OpenTiff file = Open(path);
    const TiffFacts facts = file ? Describe(*file) : TiffFacts();
    if (!file || av_image_check_size(static_cast<unsigned>(facts.size.cx), static_cast<unsigned>(facts.size.cy), 0,
                                     nullptr) < 0) {
        return nullptr;
    }
    const std::shared_ptr<AVFrame> frame(av_frame_alloc(), AvDelete());
    frame->format = facts.hasAlpha ? AV_PIX_FMT_RGBA : AV_PIX_FMT_RGB0;
    frame->width = facts.size.cx;
    frame->height = facts.size.cy;
    std::vector<std::uint32_t> pixels(static_cast<std::size_t>(facts.size.cx) * facts.size.cy);
    auto* const bytes = reinterpret_cast<std::uint8_t*>(pixels.data());
    const bool hasFineInks = HasFineInks(*file);
    const bool isRead = hasFineInks ? ReadFineInks(*file, facts.size, bytes)
                                    : TIFFReadRGBAImageOriented(file.get(), static_cast<std::uint32_t>(facts.size.cx),
                                                                static_cast<std::uint32_t>(facts.size.cy),
                                                                pixels.data(), facts.orientation, 0);
    if (!isRead || av_frame_get_buffer(frame.get(), 0) < 0) {
        return nullptr;
    }
    for (std::size_t i = 0; facts.hasAlpha && !hasFineInks && i < pixels.size(); ++i) {
        UndoAlpha(bytes + 4 * i);
    }
    av_image_copy_plane(frame->data[0], frame->linesize[0], bytes, 4 * facts.size.cx, 4 * facts.size.cx, facts.size.cy);
    return std::make_shared<DecodedPicture>(frame);
}
