#include "engine/foundation/MediaFileStreams.h"

#include <gtest/gtest.h>

using namespace OrvanAV;

namespace {

TEST(MediaFileStreams, FirstStreamsAreKnownOnceThoseBeforeAre) {
    CVideoStreamInfo full, half;
    full.SetFrameRate(25);
    half.SetFrameRate(12.5);
    CVideoStreamInfoArray video;
    video.AddFormat(full);
    video.AddFormat(half);
    CAudioStreamInfo sound;
    sound.SetSampleCount(1);
    CAudioStreamInfoArray audio;
    audio.AddFormat(sound);

    CMediaFileStreamsInfo file;
    int index = 7;
    EXPECT_TRUE(file.SetStream(1, video));
    EXPECT_FALSE(file.GetPrimaryVideo(&index));
    EXPECT_EQ(index, -1);
    EXPECT_TRUE(file.SetStream(0, audio));
    EXPECT_TRUE(*file.GetPrimaryVideo(&index) == full);
    EXPECT_EQ(index, 1);
    EXPECT_TRUE(file.GetPrimaryAudio(&index));
    EXPECT_EQ(index, 0);
    EXPECT_TRUE(file.IsComplete());
    EXPECT_FALSE(file.GetVideoStream(0));

    const Kernel::CPtr<CMediaFileStreamsInfo> copy = file.Clone();
    file.SetFilePath(u"/clips/other.mp4");
    EXPECT_EQ(file.GetHeldStreamCount(), 0);
    EXPECT_TRUE(copy->GetVideoStream(1)->GetVideoFormat(1)->GetFrameRate() == 12.5);
}

TEST(MediaFileStreams, SoundsThatAreOnlyAnnouncedAreNotTheFirst) {
    CMediaFileStreamsInfo file;
    int index = -1;
    for (const int samples : {0, 2, 3}) {
        CAudioStreamInfo sound;
        sound.SetSampleCount(samples);
        CAudioStreamInfoArray stream;
        stream.AddFormat(sound);
        file.SetStream(++index, stream);
    }
    EXPECT_TRUE(file.GetPrimaryAudio(&index));
    EXPECT_EQ(index, 1);
}

TEST(MediaFileStreams, CompleteWithoutPictureOrSound) {
    CMediaFileStreamsInfo file;
    EXPECT_FALSE(file.IsComplete());
    file.SetFileStreamCount(0);
    EXPECT_TRUE(file.IsComplete());
    file.SetFileStreamCount(2);
    EXPECT_FALSE(file.SetStream(2, CVideoStreamInfoArray()));
    EXPECT_TRUE(file.SetStream(1, CAudioStreamInfoArray()));
    EXPECT_EQ(file.GetMaxHeldStream(), 1);
    EXPECT_FALSE(file.IsComplete());
    EXPECT_TRUE(file.SetStream(0, CAudioStreamInfoArray()));
    EXPECT_TRUE(file.IsComplete());
}

} // namespace
