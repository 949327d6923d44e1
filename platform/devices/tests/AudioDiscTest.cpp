#include "platform/devices/AudioDisc.h"

#include "platform/devices/tests/DiscImage.h"

#include <algorithm>
#include <gtest/gtest.h>

namespace {

TEST(AudioDisc, TellsWhatIsOnItAndReadsIt) {
    constexpr int Sector = AudioDisc::SectorSamples * AudioDisc::ChannelCount;
    EXPECT_FALSE(AudioDisc::Open(u"missing.cue"));
    const std::unique_ptr<AudioDisc> disc = AudioDisc::Open(CString::FromUtf8(MakeDiscImage(".").string()));
    ASSERT_TRUE(disc);
    EXPECT_EQ(disc->GetTitle(), u"Songs");
    ASSERT_EQ(disc->GetTracks().size(), 3u);
    const AudioDisc::Track &first = disc->GetTracks()[0], &second = disc->GetTracks()[1];
    EXPECT_EQ(first.title, u"First/Song");
    EXPECT_EQ(first.artist, u"Somebody");
    EXPECT_EQ(first.length, 3 * 75);
    EXPECT_EQ(second.start, 3 * 75);
    EXPECT_EQ(second.title, u"");
    EXPECT_TRUE(second.isAudio);
    EXPECT_FALSE(disc->GetTracks()[2].isAudio);

    const std::vector<std::int16_t> song = MakeSong(3);
    std::vector<std::int16_t> read(10 * Sector), careful(Sector);
    ASSERT_TRUE(disc->Read(100, 10, read.data()));
    EXPECT_TRUE(std::equal(read.begin(), read.end(), song.begin() + 100 * Sector));
    for (const int place : {50, 51, 200}) {
        ASSERT_TRUE(disc->ReadCarefully(place, careful.data()));
        EXPECT_TRUE(std::equal(careful.begin(), careful.end(), song.begin() + place * Sector)) << place;
    }
}

} // namespace
