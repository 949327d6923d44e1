#include "engine/foundation/Bitmap.h"
#include "engine/foundation/ColourSpaceConverter.h"
#include "engine/foundation/DVPacks.h"

#include <gtest/gtest.h>

using namespace OrvanAV;

namespace {

DWORD GetPixel(const CBitmap& bitmap, int x, int y) {
    return *reinterpret_cast<const DWORD*>(bitmap.GetBits(CPoint(x, y)));
}

TEST(ColourSpace, ColoursOfStandardDefinition) {
    const struct {
        DWORD luma, cb, cr, colour;
    } cases[] = {
        {16, 128, 128, 0x000000}, {235, 128, 128, 0xFEFEFE}, {81, 90, 240, 0xFE0000}, {255, 255, 255, 0xFF7DFF}};
    for (const auto& [luma, cb, cr, colour] : cases) {
        CBitmap from, to;
        from.Create(9, 2, 32);
        to.Create(9, 2, 32, 1, Kernel::BitmapOrigin::BottomUp);
        from.Clear(cr | cb << 8 | luma << 16 | 0x40000000);
        CColourSpaceConverter::Convert(from, to);
        EXPECT_EQ(GetPixel(to, 8, 1), colour | 0x40000000) << luma;
    }
}

TEST(ColourSpace, EveryOtherRowAndPixel) {
    CBitmap from, to;
    from.Create(8, 10, 32);
    for (int y = 0; y < 10; ++y) {
        for (int x = 0; x < 8; ++x) { // alpha tells where a pixel comes from
            from.Clear(static_cast<DWORD>(y * 16 + x) << 24, CRect(CPoint(x, y), CSize(1, 1)));
        }
    }
    const struct {
        int step;
        CColourSpaceConverter::Rows rows;
        std::vector<DWORD> sources; // of the third column
    } cases[] = {
        {1, CColourSpaceConverter::AllRows, {0x02, 0x12, 0x22, 0x32, 0x42}},
        {2, CColourSpaceConverter::AllRows, {0x04, 0x24, 0x44, 0x64, 0x84}},
        {1, CColourSpaceConverter::EvenRows, {0x02, 0x02, 0x22, 0x22, 0x42}},
        {1, CColourSpaceConverter::OddRows, {0x12, 0x12, 0x32, 0x32, 0x42}},
    };
    for (const auto& [step, rows, sources] : cases) {
        to.Create(4, 5, 32);
        CColourSpaceConverter::Convert(from, to, step, rows);
        for (int y = 0; y < 5; ++y) {
            EXPECT_EQ(GetPixel(to, 2, y) >> 24, sources[static_cast<std::size_t>(y)]) << step << " " << rows;
        }
    }
}

TEST(DVPacks, WrittenFramesDescribeThemselves) {
    for (const bool lines625 : {false, true}) {
        for (const int rate : {48'000, 44'100, 32'000}) {
            std::vector<BYTE> frame(GetDVFrameSize(lines625), 0xFF);
            EXPECT_FALSE(DVHasVAUX(frame.data()));
            DVWriteVAUX(frame.data(), lines625, true);
            DVWriteAAUX(frame.data(), lines625, CPCMFormat(rate, 16, 2), 1'602);
            EXPECT_TRUE(DVHasVAUX(frame.data()));
            EXPECT_EQ((std::vector{frame[5], frame[6], frame[7]}),
                      (std::vector<BYTE>{0x7F, 0x7F, 0xFF})); // what counts
            EXPECT_EQ(DVIs50Field(frame.data()), lines625);
            EXPECT_DOUBLE_EQ(DVGetPixelAspectRatio(frame.data()), lines625 ? 118.0 / 81 : 40.0 / 33);
            EXPECT_EQ(DVGetInterlace(frame.data()), Interlace_BottomFirst);
            CPCMFormat format;
            double samples = 0;
            ASSERT_TRUE(DVGetAudioFormat(frame.data(), format, samples));
            EXPECT_EQ(format, CPCMFormat(rate, 16, 2));
            EXPECT_NEAR(samples, rate / (lines625 ? 25 : 29.97), 0.06);
            if (rate == 48'000 && !lines625) {
                EXPECT_EQ(frame[4'324], 0xD6);
                EXPECT_EQ(frame[12'000 * 9 + 484], 0xD6);
            }
        }
    }
}

TEST(DVPacks, FormatsOfStreams) {
    CVideoStreamInfo video;
    video.SetFrameRate(25);
    video.GetDIBFormat().SetPixelAspectRatio(118.0 / 81);
    DVINFO info;
    CPCMFormat format;
    DVMakeDVInfo(info, CPCMFormat(32'000, 16, 2), video);
    EXPECT_TRUE(DVIs50Field(info));
    EXPECT_DOUBLE_EQ(DVGetPixelAspectRatio(info), 118.0 / 81);
    EXPECT_TRUE(DVGetAudioFormat(info, format));
    EXPECT_EQ(format.GetSampleRate(), 32'000);
    EXPECT_EQ(DVGetSamplesPerFrame(info), 1'280);

    video.SetFrameRate(29.97);
    DVMakeDVInfo(info, CPCMFormat(22'050, 16, 2), video);
    EXPECT_DOUBLE_EQ(DVGetPixelAspectRatio(info), 10.0 / 11);
    EXPECT_FALSE(DVGetAudioFormat(info, format));
    EXPECT_EQ(DVGetSamplesPerFrame(info), 0);
}

TEST(DVPacks, ShapesOfPixels) {
    const struct {
        int display, system;
        double pal, ntsc;
    } cases[] = {{1, 0, 59.0 / 54, 10.0 / 11},  {2, 0, 118.0 / 81, 40.0 / 33}, {6, 1, 413.0 / 324, 35.0 / 33},
                 {7, 1, 118.0 / 81, 40.0 / 33}, {2, 1, 59.0 / 54, 10.0 / 11},  {7, 2, 59.0 / 54, 10.0 / 11}};
    for (const auto& [display, system, pal, ntsc] : cases) {
        const DVPack control{0, static_cast<BYTE>(display), static_cast<BYTE>(system), 0};
        EXPECT_DOUBLE_EQ(DVGetPixelAspectRatio({0, 0, 0x20, 0}, control), pal) << display;
        EXPECT_DOUBLE_EQ(DVGetPixelAspectRatio({}, control), ntsc) << display;
    }
}

} // namespace
