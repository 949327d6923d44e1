#include "platform/media/TiffImage.h"

#include "platform/base/File.h"
#include "platform/base/Path.h"
#include "platform/common/ReadWhole.h"
#include "platform/media/AvInput.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstring>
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

bool HasRealNumbers(TIFF& file) {
    return GetTag(file, TIFFTAG_SAMPLEFORMAT) == SAMPLEFORMAT_IEEEFP;
}

// Two kinds that the library's own way to pixels doesn't know, or only with 8 bits: for print, with 16 bits for each
// ink, and photos with a high range of light.
bool IsReadBySamples(TIFF& file) {
    const int bits = GetTag(file, TIFFTAG_BITSPERSAMPLE), colours = GetTag(file, TIFFTAG_PHOTOMETRIC),
              samples = GetTag(file, TIFFTAG_SAMPLESPERPIXEL);
    const bool isPrint = colours == PHOTOMETRIC_SEPARATED && bits == 16 && samples >= 4;
    const bool isPhoto = (colours == PHOTOMETRIC_RGB && samples >= 3) || colours == PHOTOMETRIC_MINISBLACK;
    const bool hasHighRange = bits == 32 || (HasRealNumbers(file) && (bits == 16 || bits == 64));
    return (isPrint || (isPhoto && hasHighRange)) && !TIFFIsTiled(&file) &&
           GetTag(file, TIFFTAG_PLANARCONFIG) == PLANARCONFIG_CONTIG;
}

bool IsReadWellByOthers(TIFF& file) {
    constexpr int WellKnown[] = {COMPRESSION_NONE,      COMPRESSION_CCITTRLE,      COMPRESSION_CCITTFAX3,
                                 COMPRESSION_CCITTFAX4, COMPRESSION_LZW,           COMPRESSION_PACKBITS,
                                 COMPRESSION_DEFLATE,   COMPRESSION_ADOBE_DEFLATE, COMPRESSION_LZMA};
    const int compression = GetTag(file, TIFFTAG_COMPRESSION), bits = GetTag(file, TIFFTAG_BITSPERSAMPLE),
              colours = GetTag(file, TIFFTAG_PHOTOMETRIC);
    const bool isKnown = std::ranges::count(WellKnown, compression) != 0;
    const bool hasKnownDepth =
        bits == 8 || (bits == 16 && colours != PHOTOMETRIC_SEPARATED) || (bits < 8 && colours != PHOTOMETRIC_RGB);
    return isKnown && !TIFFIsTiled(&file) && hasKnownDepth && !HasRealNumbers(file) && colours <= PHOTOMETRIC_YCBCR &&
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
    const bool isReadHere =
        file && !IsReadWellByOthers(*file) && (IsReadBySamples(*file) || TIFFRGBAImageOK(file.get(), reason));
    return isReadHere ? std::move(file) : nullptr;
}

int GetFirstExtraSample(TIFF& file) {
    std::uint16_t count = 0, *kinds = nullptr;
    TIFFGetFieldDefaulted(&file, TIFFTAG_EXTRASAMPLES, &count, &kinds);
    return count > 0 && kinds ? kinds[0] : EXTRASAMPLE_UNSPECIFIED;
}

TiffFacts Describe(TIFF& file) {
    std::uint32_t width = 0, height = 0;
    TIFFGetField(&file, TIFFTAG_IMAGEWIDTH, &width);
    TIFFGetField(&file, TIFFTAG_IMAGELENGTH, &height);
    return {{static_cast<int>(width), static_cast<int>(height)},
            std::clamp(GetTag(file, TIFFTAG_ORIENTATION), 1, 8),
            GetFirstExtraSample(file) != EXTRASAMPLE_UNSPECIFIED};
}

// The library's colours are already weighed by how opaque they are.
void UndoAlpha(std::uint8_t* pixel) {
    const int alpha = pixel[3];
    for (int i = 0; i < 3 && alpha > 0 && alpha < 255; ++i) {
        pixel[i] = static_cast<std::uint8_t>(std::min((pixel[i] * 255 + alpha / 2) / alpha, 255));
    }
}

template<class T>
T Load(const std::uint8_t* bytes) {
    T value;
    std::memcpy(&value, bytes, sizeof value);
    return value;
}

double LoadHalf(const std::uint8_t* bytes) {
    const int bits = Load<std::uint16_t>(bytes), exponent = bits >> 10 & 31, fraction = bits & 1023;
    const double size = exponent == 0    ? std::ldexp(fraction, -24)
                        : exponent == 31 ? INFINITY
                                         : std::ldexp(fraction + 1024, exponent - 25);
    return bits >> 15 ? -size : size;
}

constexpr int Full = 65'535;

// From 0 to full. What is brighter than white is white.
int LoadSample(const std::uint8_t* bytes, int bits, bool isReal) {
    if (!isReal) {
        return bits == 16 ? Load<std::uint16_t>(bytes) : static_cast<int>(Load<std::uint32_t>(bytes) >> 16);
    }
    const double value = bits == 16 ? LoadHalf(bytes) : bits == 32 ? Load<float>(bytes) : Load<double>(bytes);
    return value > 0 ? static_cast<int>(std::min(value, 1.0) * Full + 0.5) : 0; // also what is no number
}

// Programs that join several exposures store the light itself, and say so in the colour profile: twice the number is
// twice the light.
bool StoresLight(TIFF& file) {
    constexpr std::size_t TagTable = 128, TagSize = 12, CurveHead = 8;
    std::uint32_t size = 0;
    const char* data = nullptr;
    if (!TIFFGetField(&file, TIFFTAG_ICCPROFILE, &size, &data) || !data) {
        return false;
    }
    const std::string_view profile(data, size);
    const auto number = [&](std::size_t at) { // their highest byte comes first
        std::uint32_t value = 0;
        for (const char byte : profile.substr(std::min(at, profile.size()), 4)) {
            value = value << 8 | static_cast<std::uint8_t>(byte);
        }
        return value;
    };
    for (std::size_t tag = TagTable + 4; tag + TagSize <= profile.size() && tag < 2'000; tag += TagSize) {
        const std::string_view name = profile.substr(tag, 4);
        if (name != "rTRC" && name != "kTRC") {
            continue;
        }
        const std::size_t curve = number(tag + 4);
        const std::string_view kind = profile.substr(std::min(curve, profile.size()), 4);
        const std::uint32_t first = number(curve + CurveHead), second = number(curve + CurveHead + 4);
        return kind == "curv" ? first == 0 || (first == 1 && second >> 16 == 0x100)
                              : kind == "para" && first == 0 && second == 0x10000;
    }
    return false;
}

// What each sample is on a screen.
std::vector<std::uint8_t> MakeTones(bool isLight) {
    std::vector<std::uint8_t> tones(Full + 1);
    for (int i = 0; i <= Full; ++i) {
        const double value = static_cast<double>(i) / Full;
        const double seen = !isLight             ? value
                            : value <= 0.0031308 ? 12.92 * value
                                                 : 1.055 * std::pow(value, 1 / 2.4) - 0.055;
        tones[static_cast<std::size_t>(i)] = static_cast<std::uint8_t>(std::lround(seen * 255));
    }
    return tones;
}

bool ReadSamples(TIFF& file, const CSize& size, std::uint8_t* pixels) {
    const int count = GetTag(file, TIFFTAG_SAMPLESPERPIXEL), bits = GetTag(file, TIFFTAG_BITSPERSAMPLE),
              colours = GetTag(file, TIFFTAG_PHOTOMETRIC), extra = GetFirstExtraSample(file);
    const int inks = colours == PHOTOMETRIC_SEPARATED ? 4 : colours == PHOTOMETRIC_RGB ? 3 : 1;
    const bool isReal = HasRealNumbers(file), hasAlpha = count > inks && extra != EXTRASAMPLE_UNSPECIFIED;
    constexpr tmsize_t LongestRow = 256 << 20; // in bytes; a damaged file claims more than there is memory for
    const tmsize_t length = TIFFScanlineSize(&file);
    if (length <= 0 || length > LongestRow) {
        return false;
    }
    const std::vector<std::uint8_t> tones = MakeTones(StoresLight(file));
    std::vector<std::uint8_t> row(static_cast<std::size_t>(length) + sizeof(double));
    for (int y = 0; y < size.cy; ++y) {
        if (TIFFReadScanline(&file, row.data(), static_cast<std::uint32_t>(y)) < 0) {
            return false;
        }
        const std::uint8_t* bytes = row.data();
        for (int x = 0; x < size.cx; ++x, bytes += count * bits / 8, pixels += 4) {
            const auto sample = [&](int i) { return LoadSample(bytes + i * bits / 8, bits, isReal); };
            const int paper = inks == 4 ? Full - sample(3) : Full;
            for (int i = 0; i < 3; ++i) {
                const int level = inks == 4 ? static_cast<int>(std::int64_t{Full - sample(i)} * paper / Full)
                                            : sample(inks == 3 ? i : 0);
                pixels[i] = tones[static_cast<std::size_t>(level)];
            }
            pixels[3] = hasAlpha ? static_cast<std::uint8_t>(sample(inks) >> 8) : 255;
            if (hasAlpha && extra == EXTRASAMPLE_ASSOCALPHA) {
                UndoAlpha(pixels);
            }
        }
    }
    return true;
}

} // namespace

std::optional<TiffFacts> DescribeTiffImage(const CString& path) {
    const OpenTiff file = Open(path);
    return file ? std::optional(Describe(*file)) : std::nullopt;
}

bool ClaimsTooManyPixels(const CString& path) {
    constexpr double MostPacked = 65'536; // bytes in one, by whatever means
    const OpenTiff file(TIFFOpen(ToNative(path).c_str(), "rm"));
    std::error_code error;
    const auto size = static_cast<double>(std::filesystem::file_size(ToNative(path), error));
    return file && static_cast<double>(TIFFScanlineSize64(file.get())) * Describe(*file).size.cy > size * MostPacked;
}

std::shared_ptr<const DecodedPicture> ReadTiffImage(const CString& path) {
    const OpenTiff file = Open(path);
    const TiffFacts facts = file ? Describe(*file) : TiffFacts();
    if (!file || ClaimsTooManyPixels(path) ||
        av_image_check_size(static_cast<unsigned>(facts.size.cx), static_cast<unsigned>(facts.size.cy), 0, nullptr) <
            0) {
        return nullptr;
    }
    const std::shared_ptr<AVFrame> frame(av_frame_alloc(), AvDelete());
    frame->format = facts.hasAlpha ? AV_PIX_FMT_RGBA : AV_PIX_FMT_RGB0;
    frame->width = facts.size.cx;
    frame->height = facts.size.cy;
    std::vector<std::uint32_t> pixels(static_cast<std::size_t>(facts.size.cx) * facts.size.cy);
    auto* const bytes = reinterpret_cast<std::uint8_t*>(pixels.data());
    const bool isBySamples = IsReadBySamples(*file);
    const bool isRead = isBySamples ? ReadSamples(*file, facts.size, bytes)
                                    : TIFFReadRGBAImageOriented(file.get(), static_cast<std::uint32_t>(facts.size.cx),
                                                                static_cast<std::uint32_t>(facts.size.cy),
                                                                pixels.data(), facts.orientation, 0);
    if (!isRead || av_frame_get_buffer(frame.get(), 0) < 0) {
        return nullptr;
    }
    for (std::size_t i = 0; facts.hasAlpha && !isBySamples && i < pixels.size(); ++i) {
        UndoAlpha(bytes + 4 * i);
    }
    av_image_copy_plane(frame->data[0], frame->linesize[0], bytes, 4 * facts.size.cx, 4 * facts.size.cx, facts.size.cy);
    return std::make_shared<DecodedPicture>(frame);
}
