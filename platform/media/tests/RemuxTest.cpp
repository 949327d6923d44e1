#include "platform/media/Remux.h"

#include "platform/media/MediaFile.h"
#include "platform/media/tests/TestMedia.h"

namespace {

const std::atomic<bool> goOn = false;

CString Convert(const CString& from, const CString& to, const char* container) {
    return Remux(from, to, container, goOn, [](double part) { EXPECT_LE(part, 1); });
}

std::string GetHashes(const CString& file) {
    std::system(
        ("ffmpeg -nostdin -v error -y -i " + file.ToUtf8() + " -c copy -f streamhash -hash md5 hashes").c_str());
    return std::string(std::istreambuf_iterator<char>(std::ifstream("hashes").rdbuf()), {});
}

TEST(Remux, KeepsPicturesAndSound) {
    const CString film = MakeMedia("remux.m2t", NumberedPictures(125, "25") +
                                                    "-itsoffset 0.5 -f lavfi -i sine=r=48000:d=4 -c:v mpeg2video -bf 2 "
                                                    "-c:a mp2 -ac 2 -f mpegts");
    ASSERT_EQ(Convert(film, u"remuxed.mpg", "vob"), u"");
    ASSERT_EQ(Convert(u"remuxed.mpg", u"remuxed.m2t", "mpegts"), u"");
    for (const char16_t* const path : {u"remuxed.mpg", u"remuxed.m2t"}) {
        EXPECT_EQ(GetHashes(path), GetHashes(film));
        MediaFileFacts facts;
        CString reason;
        ASSERT_TRUE(ReadMediaFile(path, goOn, facts, reason)) << reason.ToUtf8();
        EXPECT_EQ(facts.streams.at(0).count, 125);
        EXPECT_NEAR(facts.streams.at(1).start, 0.5, 0.03);
    }
    EXPECT_NE(Convert(u"remuxed.mpg", u"remuxed.mpg", "mpegts"), u"");
    EXPECT_NE(Convert(film, u"/nowhere/remuxed.mpg", "vob"), u"");
    EXPECT_NE(Convert(u"missing.mpg", u"remuxed.mpg", "mpegts"), u"");
    EXPECT_EQ(GetHashes(u"remuxed.mpg"), GetHashes(film)); // it is still there
}

TEST(Remux, TakesSoundFromDiscsAndRefusesPicturesThatTheyDoNotRead) {
    const CString disc = MakeMedia("disc.vob", NumberedPictures(50, "25") +
                                                   "-f lavfi -i sine=r=48000:d=2 -c:v mpeg2video -c:a ac3 -f vob");
    EXPECT_EQ(Convert(disc, u"disc.m2t", "mpegts"), u"");
    EXPECT_EQ(GetHashes(u"disc.m2t"), GetHashes(disc));
    const CString camera = MakeMedia("camera.mts", NumberedPictures(50, "25") + "-c:v libx264 -f mpegts");
    EXPECT_NE(Convert(camera, u"camera.mpg", "vob"), u"");
}

} // namespace
