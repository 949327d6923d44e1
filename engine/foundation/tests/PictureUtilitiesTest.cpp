#include "engine/foundation/PictureUtilities.h"
#include "engine/foundation/MediaUtilities.h"
#include "engine/foundation/StreamInfo.h"
#include "engine/foundation/TimeText.h"
#include "platform/base/File.h"

#include <gtest/gtest.h>

using namespace OrvanAV;

namespace {

TEST(QuantizeToFrames, PutsPositionsOnFramesAndCentres) {
    struct Case {
        double frames;
        double expected[8]; // by type
    };
    for (const double rate : {25.0, 29.97, 23.976, 60.0}) {
        const auto at = [rate](double frames) {
            const auto whole = static_cast<std::int64_t>(std::floor(frames));
            const CTPos start = FrameStart(whole, rate);
            const auto length = static_cast<double>((FrameStart(whole + 1, rate) - start).GetSamples());
            return start + CTDur(static_cast<std::int64_t>((frames - static_cast<double>(whole)) * length));
        };
        for (const Case& test : {Case{1.5, {1.5, 1.5, 1.5, 1, 2, 2, 1, 1}}, Case{1.2, {1.5, 0.5, 1.5, 1, 2, 1, 1, 0}},
                                 Case{100, {100.5, 99.5, 100.5, 100, 100, 100, 100, 99}},
                                 Case{-0.2, {0.5, -0.5, -0.5, -1, 0, 0, 0, -1}}}) {
            for (int type = 0; type < 8; ++type) {
                CTPos position = at(test.frames);
                QuantizeToFrames(position, rate, static_cast<QuantizeType>(type));
                EXPECT_EQ(position, at(test.expected[type])) << test.frames << " at " << rate << ", type " << type;
            }
        }
    }
}

TEST(PictureUtilities, KnowTheShapesOfFrames) {
    EXPECT_EQ(LookupPAR(1.0935), 59.0 / 54);
    EXPECT_EQ(LookupPAR(1.2), 1.2);
    EXPECT_EQ(GetFrameAspectRatio(59.0 / 54, {720, 576}), Aspect_4x3);
    EXPECT_EQ(GetFrameAspectRatio(118.0 / 81, {720, 576}), Aspect_16x9);
    EXPECT_EQ(GetFrameAspectRatio(1, {1920, 1080}), Aspect_16x9);
    EXPECT_EQ(GetFrameAspectRatio(1, {640, 640}), Aspect_Square);
    EXPECT_EQ(GetFrameAspectRatio(1, {640, 0}), Aspect_Other);
}

TEST(PictureUtilities, ScaleTitlesForOtherFrames) {
    const CDIBFormat wide(CSize(1280, 720)), narrow(CSize(960, 720));
    EXPECT_EQ(GetScaleForVideoFormat(wide, narrow), 1);
    EXPECT_EQ(GetScaleForVideoFormat(narrow, wide), 1);
    EXPECT_EQ(GetScaleForExport(wide, narrow), 0.75);
    EXPECT_EQ(GetScaleForExport(narrow, wide), 1);
}

TEST(PictureUtilities, FitPicturesIntoRectangles) {
    CRect picture;
    EXPECT_TRUE(GetMovieRect(16.0 / 9, CRect(0, 0, 720, 576), picture));
    EXPECT_EQ(picture, CRect(0, 85, 720, 490));
    EXPECT_TRUE(GetMovieRect(1, CRect(10, 0, 110, 50), picture));
    EXPECT_EQ(picture, CRect(35, 0, 85, 50));
    EXPECT_FALSE(GetFrameMovieRect(1, {5, 0}, CRect(1, 2, 3, 4), picture));
    EXPECT_EQ(picture, CRect(1, 2, 3, 4));

    struct Case {
        SizeMode mode;
        O2DDblRect destination, source; // of a wide frame and a square picture
    };
    const O2DDblRect wide(0, 0, 200, 100), square(0, 0, 50, 50);
    for (const Case& test :
         {Case{SizeMode_Auto, {50, 0, 150, 100}, square}, Case{SizeMode_Fit, {50, 0, 150, 100}, square},
          Case{SizeMode_Fill, wide, {0, 12.5, 50, 37.5}}, Case{SizeMode_Centre, {75, 25, 125, 75}, square},
          Case{SizeMode_Stretch, wide, square}}) {
        O2DDblRect destination = wide, source = square;
        AdjustRectsForSizeMode(destination, source, test.mode);
        EXPECT_EQ(destination, test.destination) << test.mode;
        EXPECT_EQ(source, test.source) << test.mode;
    }
    O2DDblRect destination(0, 0, 102, 50), source(0, 0, 100, 50);
    AdjustRectsForSizeMode(destination, source, SizeMode_Auto);
    EXPECT_EQ(destination, O2DDblRect(0, 0, 102, 50)) << "no thin bars";
}

TEST(TimeText, RoundsOnceForAllItsParts) {
    const auto text = [](double seconds, int decimals) {
        return FormatTPos(CTPos(Seconds(seconds)), decimals).ToUtf8();
    };
    EXPECT_EQ(text(3723.456, 2), "1:02:03.46");
    EXPECT_EQ(text(5, 0), "0:00:05");
    EXPECT_EQ(text(-1.5, 1), "-0:00:01.5");
    EXPECT_EQ(text(59.996, 2), "0:01:00.00");
    EXPECT_EQ(text(12.5, -1), "0:00:12.5");
    EXPECT_EQ(text(43200, 2), "12:00:00.00");
}

TEST(MediaUtilities, ReadAudioFormatStrings) {
    int a = 0, b = 0, c = 0, d = 0;
    UnpackAudioFormatString(PackAudioFormatString(128000, 44100, 16, 2), a, b, c, d);
    EXPECT_TRUE(a == 128000 && b == 44100 && c == 16 && d == 2);
    UnpackAudioFormatString(u"44100,16", a, b, c, d);
    EXPECT_TRUE(a == 44100 && b == 0 && c == 0 && d == 0);
}

TEST(MediaUtilities, RecognisesDVInOneStream) {
    std::string header(200, '\0');
    const auto put = [&header](std::size_t place, std::string_view text) { header.replace(place, text.size(), text); };
    put(0, "RIFF");
    put(8, "AVI ");
    put(24, "avih");
    put(56, "\1");
    put(100, "strh");
    put(108, "iavsdvsd");
    for (const bool one : {true, false}) {
        CFile file(u"test.avi", CFile::modeCreate | CFile::modeWrite);
        file.Write(header.data(), static_cast<UINT>(header.size()));
        file.Close();
        EXPECT_EQ(IsFileDVType1(u"test.avi"), one);
        put(56, "\2");
    }
    EXPECT_FALSE(IsFileDVType1(u"missing.avi"));
}

} // namespace
