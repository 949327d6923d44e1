#include "engine/foundation/StreamInfo.h"
#include "platform/base/File.h"
#include "platform/media/MediaTypes.h"

#include <gtest/gtest.h>

using namespace OrvanAV;

namespace {

TEST(StreamInfo, LengthsInTicksAndMediaUnits) {
    CVideoStreamInfo video;
    EXPECT_TRUE(video.IsVariableRate());
    EXPECT_TRUE(video.GetScaleMedia2Std().IsIdentity());
    video.SetDuration(77);
    EXPECT_EQ(video.GetDuration(), 77);
    video.SetSampleCount(250);
    video.SetFrameRate(25);
    EXPECT_EQ(video.GetDuration(), CTDur(Seconds(10)));
    EXPECT_EQ(video.GetMediaEnd(), 250);
    video.SetFrameRate(CVideoStreamInfo::StillPicture);
    EXPECT_EQ(video.GetDuration(), 0);

    CAudioStreamInfo audio;
    audio.SetSampleCount(44'100);
    EXPECT_EQ(audio.GetDuration(), CTDur(Seconds(1)));
}

TEST(StreamInfo, ComparesByKindThenByField) {
    CVideoStreamInfo video, faster;
    faster.SetFrameRate(50);
    CAudioStreamInfo audio;
    const CMediaStreamInfo &a = audio, &v = video;
    EXPECT_FALSE(a == v);
    EXPECT_TRUE(a < v && !(v < a));
    EXPECT_TRUE(video < faster && video != faster);
    CPCMFormat other = audio.GetPCMFormat();
    other.SetSampleRate(8'000);
    EXPECT_FALSE(audio.GetPCMFormat().CopyReadOnlyAttributes(other)); // a user may choose the rate
}

TEST(StreamInfo, ARateIsTakenOverWhereTheFileIsReadBetterAndNotFromTheUser) {
    constexpr struct {
        int count;
        double rate, expected;
    } Known[] = {{1'250, 29.97, 23.976}, {1'000, 25, 25}, {1'003, 25, 25}, {1'000, 23.976, 23.976}};
    CVideoStreamInfo file;
    file.SetSampleCount(1'000);
    file.SetFrameRate(23.976);
    for (const auto& [count, rate, expected] : Known) {
        CVideoStreamInfo stored;
        stored.SetSampleCount(count);
        stored.SetFrameRate(rate);
        stored.CopyReadOnlyAttributes(file);
        EXPECT_EQ(stored.GetFrameRate(), expected) << count;
        EXPECT_EQ(stored.GetSampleCount(), 1'000);
    }
}

TEST(StreamInfo, PlainFormats) {
    WAVEFORMATEX wave;
    CPCMFormat(48'000, 24, 6).FillWaveFormatEx(wave);
    EXPECT_EQ(wave.nBlockAlign, 18);
    EXPECT_EQ(wave.nAvgBytesPerSec, 864'000u);
    CDIBFormat format(CSize(720, 576));
    format.SetBottomUp(false);
    BITMAPINFOHEADER header;
    format.FillBitmapInfoHeader(header);
    EXPECT_EQ(header.biHeight, -576);
}

TEST(StreamInfo, StoredThroughItsBase) {
    CVideoStreamInfo video;
    video.SetFrameRate(29.97);
    video.SetSampleCount(300);
    video.SetMinerType(MinerType_Mpeg);
    video.SetRotation(5);
    video.GetDIBFormat().SetFrameSize({720, 480});
    CSharedFile file;
    {
        CArchive archive(&file, CArchive::store);
        archive.WriteObject(&video);
        archive.Close();
    }
    file.SeekToBegin();
    CArchive archive(&file, CArchive::load);
    CVideoStreamInfo* read = nullptr;
    archive >> read;
    const std::unique_ptr<CVideoStreamInfo> owner(read);
    EXPECT_TRUE(*read == video);
    EXPECT_EQ(read->GetRotation(), 1);
    // schema and name of the class in front, then 15 numbers of fixed width
    EXPECT_EQ(file.GetLength(), 2u + 2 + 2 + 16 + 4 + 32 + 8 + 1 + 22 + 12 + 4);
}

} // namespace
