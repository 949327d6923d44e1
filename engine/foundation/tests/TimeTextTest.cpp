#include "engine/foundation/TimeText.h"

#include <gtest/gtest.h>

#include <cmath>

using namespace OrvanAV;
using namespace OrvanAV::UI;

namespace {

CTDur FrameOf(double rate) {
    CTDur frame(1);
    frame.SetToStandardRate(rate);
    return frame;
}

TEST(TimeText, ReadsWhatPeopleType) {
    const struct {
        const char16_t* text;
        double seconds;
    } cases[] = {{u"0:01:02.500", 62.5}, {u" 1:30 ", 90},         {u"5", 5},
                 {u"2.5s", 2.5},         {u"2,5", 2.5},           {u"-0:00:01.25", -1.25},
                 {u".5", 0.5},           {u"100:00:00", 360'000}, {u"", 0},
                 {u"soon", 0},           {u"0:90:00", 5'400},     {u"1:2:3", 3'723}};
    for (const auto& [text, seconds] : cases) {
        EXPECT_EQ(UnformatTime(text), CTPos(Seconds(seconds))) << CString(text).ToUtf8();
    }
    bool understood = true;
    EXPECT_EQ(StringToTPos(u"never", understood), 0);
    EXPECT_FALSE(understood);
    EXPECT_EQ(StringToTPos(u"99999999999999999999:99:99", understood), StringToTPos(u"500000000", understood));
}

TEST(TimeText, FramesOfEachSecondAtEveryRate) {
    const struct {
        double rate;
        int frame;
        const char* text;
    } cases[] = {{25, 0, "0:00:00/00"},          {25, 1'562, "0:01:02/12"},      {29.97, 29, "0:00:00/29"},
                 {29.97, 30, "0:00:01/00"},      {29.97, 59, "0:00:01/29"},      {29.97, 60, "0:00:02/00"},
                 {29.97, 107'892, "0:59:59/29"}, {29.97, 107'893, "1:00:00/00"}, {25, -30, "-0:00:01/05"},
                 {0.2, 1, "0:00:05/00"}};
    for (const auto& [rate, frame, text] : cases) {
        const CTDur length = FrameOf(rate);
        EXPECT_EQ(FormatTimeAndFrames(frame * length.GetSamples(), length).ToUtf8(), text);
    }
}

TEST(TimeText, EveryTextReadsBack) {
    for (const double rate : {0.5, 12.5, 23.976, 25.0, 29.97, 59.94, 120.0, 44'100.0}) {
        const CTDur frame = FrameOf(rate);
        for (std::int64_t i = 0; i < 4'000'000; i = i * 9 / 8 + 7) {
            const CTPos position = (i % 2 ? -i : i) * frame.GetSamples();
            ASSERT_EQ(UnformatTimeAndFrames(FormatTimeAndFrames(position, frame), frame), position) << rate << " " << i;
            ASSERT_EQ(UnformatFrames(FormatFrames(position, frame), frame), position);
            const CTPos time = i * 8'820'000;
            ASSERT_EQ(UnformatTime(FormatTime(time)), time);
        }
    }
    const CTDur frame = FrameOf(25);
    for (const auto& [typed, frames] : {std::pair(u"4.4", 110), {u"-1,2", -30}, {u"4/5", 105}, {u"1:4:5", 3845 * 25}}) {
        EXPECT_EQ(UnformatTimeAndFrames(typed, frame), frames * frame.GetSamples()) << frames;
    }
    const CTPos between = frame.GetSamples() * 8 - 1;
    EXPECT_EQ(FormatFrames(between, frame), u"7");
    EXPECT_EQ(FormatFrames(between, frame, true), u"8");
}

} // namespace
