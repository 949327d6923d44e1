#include "platform/media/DecodedPicture.h"

#include "platform/media/VideoReader.h"
#include "platform/media/tests/TestMedia.h"

namespace {

const std::atomic<bool> goOn = false;

std::shared_ptr<const DecodedPicture> ReadFirst(const std::string& name, const std::string& arguments) {
    CString reason;
    const auto reader = VideoReader::Open(MakeMedia(name, arguments), 0, goOn, reason);
    std::shared_ptr<const DecodedPicture> picture;
    EXPECT_TRUE(reader && reader->Read(0, picture) == MediaResult::Done) << name;
    return picture;
}

} // namespace

// Four stripes in every kind of pixels that cameras and editors write.
TEST(DecodedPicture, ColoursAreThoseOfTheFile) {
    struct Kind {
        const char *name, *size, *matrix, *range, *pixels, *codec;
    };
    constexpr Kind Kinds[] = {
        {"film", "320x720", "bt709", "tv", "yuv420p", "libx264 -qp 1"},
        {"prores", "320x720", "bt709", "tv", "yuv422p10le", "prores_ks"},
        {"deep", "320x720", "bt709", "tv", "yuv444p10le", "libx264 -qp 1"},
        {"transparent", "320x720", "bt709", "tv", "yuva444p10le", "prores_ks -profile:v 4"},
        {"full", "320x720", "bt709", "pc", "yuv422p10le", "libx264 -qp 1"},
        {"telephone", "320x720", "bt709", "tv", "yuv420p10le", "libx265 -x265-params log-level=none:qp=1"},
        {"standard", "180x576", "smpte170m", "tv", "yuv422p10le", "prores_ks"},
        {"tape", "180x576", "smpte170m", "tv", "yuv411p", "ffv1"}};
    constexpr unsigned Colours[] = {0x00C000, 0xFF0000, 0x0000FF, 0x808080};
    for (const Kind& kind : Kinds) {
        char arguments[600];
        std::snprintf(
            arguments, sizeof arguments,
            "-f lavfi -i \"color=0x%06X:s=%s[a];color=0x%06X:s=%s[b];color=0x%06X:s=%s[c];color=0x%06X:s=%s[d];"
            "[a][b][c][d]hstack=4\" -frames:v 1 -vf scale=out_color_matrix=%s:out_range=%s,format=%s "
            "-colorspace %s -color_range %s -c:v %s",
            Colours[0], kind.size, Colours[1], kind.size, Colours[2], kind.size, Colours[3], kind.size, kind.matrix,
            kind.range, kind.pixels, kind.matrix, kind.range, kind.codec);
        const auto picture = ReadFirst(std::string("colours-") + kind.name + ".mkv", arguments);
        const CSize size = picture->GetSize();
        for (const int bytes : {3, 4}) {
            std::vector<BYTE> pixels(static_cast<std::size_t>(size.cx * size.cy * bytes));
            ASSERT_TRUE(picture->Write(pixels.data(), size.cx * bytes, bytes, size));
            for (int stripe = 0; stripe < 4; ++stripe) {
                const BYTE* const middle = &pixels[static_cast<std::size_t>((2 * stripe + 1) * size.cx / 8 * bytes)];
                for (int channel = 0; channel < 3; ++channel) {
                    EXPECT_NEAR(middle[channel], Colours[stripe] >> (8 * channel) & 255, 3)
                        << kind.name << ' ' << bytes << ' ' << stripe;
                }
            }
        }
    }
}

// A grey card and white paper, as the curves of very bright films store them, look as in any other film.
TEST(DecodedPicture, BrightFilmsOfTelephonesAreNotDull) {
    struct Kind {
        const char* curve;
        int card, paper; // their numbers in the file
    };
    for (const Kind& kind : {Kind{"arib-std-b67", 397, 721}, Kind{"smpte2084", 397, 573}}) {
        char arguments[400];
        std::snprintf(arguments, sizeof arguments,
                      "-f lavfi -i \"color=s=64x64,format=yuv420p10le,geq=lum='if(lt(X,32),%d,%d)':cb=512:cr=512,"
                      "setparams=colorspace=bt2020nc:color_trc=%s:range=tv\" "
                      "-frames:v 1 -colorspace bt2020nc -color_trc %s -color_range tv -c:v ffv1",
                      kind.card, kind.paper, kind.curve, kind.curve);
        const auto picture = ReadFirst(std::string(kind.curve) + ".mkv", arguments);
        std::vector<BYTE> pixels(64 * 64 * 4);
        ASSERT_TRUE(picture->Write(pixels.data(), 64 * 4, 4, {64, 64}));
        for (std::size_t channel = 0; channel < 3; ++channel) {
            EXPECT_NEAR(pixels[16 * 4 + channel], 108, 12) << kind.curve;
            EXPECT_NEAR(pixels[48 * 4 + channel], 229, 8) << kind.curve;
        }
    }
}

// Bitmaps have no room between their rows, nor behind the last one.
TEST(DecodedPicture, NothingIsWrittenBesideTheRows) {
    constexpr BYTE Untouched = 0x5A;
    for (const int width : {426, 854, 1002}) {
        const auto picture = ReadFirst("width" + std::to_string(width) + ".mkv",
                                       "-f lavfi -i color=white:r=25:d=0.04:s=" + std::to_string(width) +
                                           "x64 -pix_fmt yuva422p10le -c:v ffv1");
        for (const int bytes : {3, 4}) {
            constexpr int Height = 64, Around = 64;
            const int row = width * bytes;
            std::vector<BYTE> pixels(static_cast<std::size_t>(row * Height + 2 * Around), Untouched);
            BYTE* const first = pixels.data() + Around;
            ASSERT_TRUE(picture->Write(first + row * (Height - 1), -row, bytes, {width, Height}));
            EXPECT_EQ(std::count(pixels.begin(), pixels.begin() + Around, Untouched), Around) << width;
            EXPECT_EQ(std::count(pixels.end() - Around, pixels.end(), Untouched), Around) << width;
            EXPECT_EQ(std::count_if(first, first + row * Height, [](BYTE value) { return value < 250; }), 0) << width;
        }
    }
}
