#include "platform/media/VideoReader.h"

#include "platform/media/MediaFile.h"
#include "platform/media/tests/TestMedia.h"

#include <array>
#include <random>

namespace {

const std::atomic<bool> goOn = false;

int NumberIn(const DecodedPicture& picture) {
    std::array<BYTE, 256 * 64 * 4> pixels{};
    EXPECT_TRUE(picture.Write(pixels.data(), 256 * 4, 4, CSize(256, 64)));
    int number = 0;
    for (int bit = 0; bit < 8; ++bit) {
        number |= (pixels[static_cast<std::size_t>((32 * 256 + bit * 32 + 16) * 4)] > 128) << bit;
    }
    return number;
}

struct Container {
    const char* file;
    const char* rate;
    const char* options;
};
std::ostream& operator<<(std::ostream& out, const Container& container) {
    return out << container.file;
}

class EveryContainer : public testing::TestWithParam<Container> {};

TEST_P(EveryContainer, GivesTheExactPicture) {
    const Container& container = GetParam();
    constexpr int Count = 600; // behind the first ones, the index reads less of some files
    const CString path = MakeMedia(container.file, NumberedPictures(Count, container.rate) + container.options);
    CString reason;
    const auto first = VideoReader::Open(path, 0, goOn, reason);
    ASSERT_TRUE(first) << reason.ToUtf8();
    PacketIndex& index = first->GetIndex();
    EXPECT_NEAR(index.GetFrameRate(goOn), std::atof(container.rate) > 100 ? 29.97 : std::atof(container.rate), 0.001);
    EXPECT_EQ(index.CountFrames(goOn), Count);

    std::mt19937 random(7);
    std::unique_ptr<VideoReader> reader;
    std::shared_ptr<const DecodedPicture> picture;
    const auto expectPicture = [&](int frame) {
        ASSERT_EQ(reader->Read(index.PictureOfFrame(frame, goOn), picture), MediaResult::Done) << frame;
        ASSERT_EQ(NumberIn(*picture), frame % 256);
    };
    for (int i = 0; i < 100; ++i) {
        if (i % 10 == 0) {
            reader = VideoReader::Open(path, 0, goOn, reason);
        }
        expectPicture(static_cast<int>(random() % Count));
    }
    for (int frame = 130; frame > 60; --frame) { // backwards, with what a waiting thread does between
        expectPicture(frame);
        reader->ReadAhead();
    }
    expectPicture(Count - 1);
    expectPicture(0);
}

INSTANTIATE_TEST_SUITE_P(
    Media, EveryContainer,
    testing::Values(Container{"h264.mp4", "25", "-c:v libx264 -g 50 -bf 3"},
                    Container{"open-groups.mkv", "30000/1001", "-c:v libx264 -g 30 -bf 3 -x264-params open-gop=1"},
                    Container{"in-parts.mp4", "25", "-c:v libx264 -movflags frag_keyframe+empty_moov"},
                    Container{"short-last-group.mp4", "25",
                              "-c:v libx264 -g 62 -keyint_min 62 -bf 3 -x264-params open-gop=1:scenecut=0"},
                    Container{"late.ts", "25", "-c:v mpeg2video -g 12 -bf 2 -q:v 2 -muxdelay 3"},
                    Container{"disc.mpg", "25", "-c:v mpeg2video -g 12 -bf 2 -q:v 2 -f vob"},
                    Container{"some-times.mpg", "25", "-vf noise=alls=30:allf=t -c:v libx264 -b:v 2M -f mpeg"},
                    Container{"few-times.mpg", "25", "-c:v libx264 -f mpeg"},
                    Container{"order.avi", "25", "-c:v mpeg4 -g 40 -bf 2 -q:v 2"},
                    Container{"disc-copy.mkv", "25", "-c:v mpeg2video -q:v 2"},
                    Container{"camera.mxf", "25", "-c:v mpeg2video -g 12 -bf 2 -q:v 2"},
                    Container{"with-sound.mxf", "25", "-f lavfi -i sine=r=48000:d=24 -c:v mpeg2video -q:v 2"},
                    Container{"camera.m2ts", "25", "-c:v libx264 -g 25 -flags +ildct"},
                    Container{"tape.dv", "25", "-s 720x576 -pix_fmt yuv420p"},
                    Container{"phone.mov", "30", "-c:v libx265 -x265-params keyint=30:log-level=none"},
                    Container{"web.webm", "25", "-c:v libvpx-vp9 -g 40 -deadline realtime"},
                    Container{"download.mp4", "25", "-c:v libvpx-vp9 -g 40 -deadline realtime"},
                    Container{"video-cd.mp4", "25", "-c:v mpeg1video -bf 2 -q:v 2"},
                    Container{"animation.avi", "25", "-c:v png"}, Container{"animation.mkv", "25", "-c:v png"},
                    Container{"bare.h264", "25", "-c:v libx264 -g 50 -bf 3"}, Container{"moving.gif", "25", ""},
                    Container{"old.wmv", "25", "-c:v wmv2 -q:v 2"}, Container{"film.mov", "24", "-c:v mjpeg -q:v 3"},
                    Container{"strips.mp4", "25", "-c:v libx264 -x264-params intra-refresh=1:keyint=50"},
                    Container{"strips-between.ts", "25",
                              "-c:v libx264 -x264-params intra-refresh=1:keyint=50:bframes=2"},
                    Container{"call.avi", "25", "-s 352x288 -c:v h261 -q:v 2"},
                    Container{"call.mkv", "25", "-s 352x288 -c:v h263 -q:v 2"},
                    Container{"long-call.mkv", "25", "-c:v h263p -q:v 2"}));

// Each would be changed when the next frame begins, and fade into the next.
TEST(PacketIndex, SlidesHaveNoRate) {
    const CString path = MakeMedia("slides.mp4", "-f lavfi -i \"color=black:s=64x64:r=1/3\" -frames:v 3 "
                                                 "-fps_mode passthrough -video_track_timescale 90000 -c:v libx264");
    CString reason;
    const auto reader = VideoReader::Open(path, 0, goOn, reason);
    ASSERT_TRUE(reader) << reason.ToUtf8();
    EXPECT_EQ(reader->GetIndex().GetFrameRate(goOn), 0);
    EXPECT_EQ(reader->GetIndex().PictureAt(2.9, goOn), 0);
    EXPECT_EQ(reader->GetIndex().PictureAt(3.1, goOn), 1);
}

// Its table of places stands at the end, and there is only one picture from which decoding can begin.
TEST(VideoReader, ACopyThatBrokeOffShowsWhatThereIs) {
    MakeMedia("whole.mkv", NumberedPictures(250, "25") + "-c:v libx264 -g 250");
    std::filesystem::copy_file("whole.mkv", "broken.mkv", std::filesystem::copy_options::overwrite_existing);
    std::filesystem::resize_file("broken.mkv", std::filesystem::file_size("whole.mkv") * 2 / 3);
    CString reason;
    const auto reader = VideoReader::Open(u"broken.mkv", 0, goOn, reason);
    ASSERT_TRUE(reader) << reason.ToUtf8();
    std::shared_ptr<const DecodedPicture> picture;
    for (const int frame : {40, 0, 20}) {
        ASSERT_EQ(reader->Read(reader->GetIndex().PictureOfFrame(frame, goOn), picture), MediaResult::Done) << frame;
        EXPECT_EQ(NumberIn(*picture), frame);
    }
}

// Telephones do not change the pictures, but note how they are to be shown.
// Some programs give a copy its whole size at once.
TEST(VideoReader, WhereTheFirstPicturesAreDamagedTheNextOneIsSeenAndSoughtOnce) {
    const CString path = MakeMedia("damaged-start.mp4", NumberedPictures(100, "25") + "-c:v libx264 -g 50 -qp 10");
    CString reason;
    auto reader = VideoReader::Open(path, 0, goOn, reason);
    ASSERT_TRUE(reader) << reason.ToUtf8();
    PacketIndex::Packet key;
    ASSERT_TRUE(reader->GetIndex().GetPacket(0, key, goOn));
    {
        std::fstream file(path.ToUtf8(), std::ios::in | std::ios::out | std::ios::binary);
        file.seekp(key.position + 4);
        file << std::string(static_cast<std::size_t>(key.size) - 4, '\0');
    }
    reader = VideoReader::Open(path, 0, goOn, reason);
    std::shared_ptr<const DecodedPicture> first, picture;
    EXPECT_EQ(reader->Read(10, first), MediaResult::Done);
    for (const int number : {11, 0}) {
        EXPECT_EQ(reader->Read(number, picture), MediaResult::Done);
        EXPECT_EQ(picture, first) << number;
    }
    EXPECT_EQ(reader->Read(50, picture), MediaResult::Done);
    EXPECT_EQ(NumberIn(*picture), 50);
    std::filesystem::remove(path.ToUtf8());
}

TEST(VideoReader, BehindACopyThatBrokeOffTheLastPictureStays) {
    const CString path = MakeMedia("zeros.mov", NumberedPictures(250, "25") + "-c:v mjpeg -movflags faststart");
    const auto size = std::filesystem::file_size("zeros.mov");
    std::filesystem::resize_file("zeros.mov", size / 2);
    std::filesystem::resize_file("zeros.mov", size);
    CString reason;
    const auto reader = VideoReader::Open(path, 0, goOn, reason);
    ASSERT_TRUE(reader) << reason.ToUtf8();
    std::shared_ptr<const DecodedPicture> picture;
    const auto read = [&](std::int64_t number) {
        EXPECT_EQ(reader->Read(number, picture), MediaResult::Done) << number;
        return NumberIn(*picture);
    };
    const int last = read(249);
    EXPECT_GT(last, 100);
    EXPECT_LT(last, 150);
    for (const int lost : {248, last + 1, 200}) {
        EXPECT_EQ(read(lost), last);
    }
    for (const int there : {last - 1, 40, last}) {
        EXPECT_EQ(read(there), there);
    }
}

TEST(VideoReader, FilmsThatAreToBeMirroredAre) {
    for (const std::string pixels : {"yuv420p", "yuv420p10le"}) {
        const std::string name = "mirrored-" + pixels + ".mp4";
        const CString path = MakeMedia(name, NumberedPictures(250, "25") + "-c:v libx264 -pix_fmt " + pixels);
        std::fstream file(name, std::ios::binary | std::ios::in | std::ios::out);
        const std::string bytes((std::istreambuf_iterator<char>(file)), {});
        file.seekp(static_cast<std::streamoff>(bytes.find("tkhd") + 44)); // its matrix begins with the scale of x
        file.write("\xFF\xFF\0\0", 4);
        file.close();
        CString reason;
        const auto reader = VideoReader::Open(path, 0, goOn, reason);
        ASSERT_TRUE(reader) << reason.ToUtf8();
        std::shared_ptr<const DecodedPicture> picture;
        ASSERT_EQ(reader->Read(0b0010'1111, picture), MediaResult::Done);
        EXPECT_EQ(NumberIn(*picture), 0b1111'0100) << pixels;
    }
}

// Stickers and lower thirds. The left half can be seen through.
TEST(VideoReader, WhatIsTransparentInWebFilmsIs) {
    for (const std::string codec : {"libvpx", "libvpx-vp9"}) {
        const CString path = MakeMedia(
            codec + ".webm", "-f lavfi -i \"color=red:s=64x64:r=25:d=1,format=yuva420p,"
                             "geq='lum(X,Y)':'cb(X,Y)':'cr(X,Y)':a='if(gt(X,31),255,0)'\" -auto-alt-ref 0 -c:v " +
                                 codec);
        MediaFileFacts facts;
        CString reason;
        ASSERT_TRUE(ReadMediaFile(path, goOn, facts, reason)) << reason.ToUtf8();
        EXPECT_TRUE(facts.streams.at(0).hasAlpha);
        const auto reader = VideoReader::Open(path, 0, goOn, reason);
        ASSERT_TRUE(reader) << reason.ToUtf8();
        std::shared_ptr<const DecodedPicture> picture;
        ASSERT_EQ(reader->Read(10, picture), MediaResult::Done);
        std::array<BYTE, 64 * 64 * 4> pixels{};
        ASSERT_TRUE(picture->Write(pixels.data(), 64 * 4, 4, CSize(64, 64)));
        EXPECT_LT(pixels[(40 * 64 + 8) * 4 + 3], 10) << codec;
        EXPECT_GT(pixels[(40 * 64 + 56) * 4 + 3], 245) << codec;
        EXPECT_GT(pixels[(40 * 64 + 56) * 4 + 2], 200) << codec;
    }
}

TEST(PacketIndex, TimesAtAVariableRate) {
    const CString path =
        MakeMedia("variable.mkv", "-f lavfi -i \"color=black:s=64x64:r=20,settb=1/1000,setpts='(N*N/40+N)*50'\" "
                                  "-frames:v 100 -fps_mode passthrough -enc_time_base 1/1000 -c:v libx264 -bf 2");
    CString reason;
    const auto reader = VideoReader::Open(path, 0, goOn, reason);
    ASSERT_TRUE(reader) << reason.ToUtf8();
    PacketIndex& index = reader->GetIndex();
    EXPECT_EQ(index.GetFrameRate(goOn), 0);
    EXPECT_EQ(index.CountPictures(goOn), 100);
    EXPECT_EQ(index.PictureAt((50 * 50 / 40.0 + 50) / 20 + 0.01, goOn), 50);
    EXPECT_EQ(index.PictureAt((50 * 50 / 40.0 + 50) / 20 - 0.01, goOn), 49);
}

TEST(MediaFiles, OthersThanMediaAreRefused) {
    MakeMedia("listed.mp4", NumberedPictures(250, "25") + "-c:v libx264");
    MakeMedia("symbol.ico", "-f lavfi -i color=s=32x32 -frames:v 1");
    std::system("printf '#EXTM3U\\n#EXT-X-TARGETDURATION:10\\n#EXTINF:10,\\nlisted.mp4\\n' > list.mp4; : > empty.avi;"
                "mkdir -p folder.mov; rm -f pipe.mp4; mkfifo pipe.mp4");
    for (const char16_t* name :
         {u"list.mp4", u"symbol.ico", u"empty.avi", u"nothing.mov", u"folder.mov", u"pipe.mp4"}) {
        CString reason;
        EXPECT_FALSE(VideoReader::Open(name, 0, goOn, reason)) << CString(name).ToUtf8();
        EXPECT_FALSE(reason.IsEmpty());
    }
}

} // namespace
