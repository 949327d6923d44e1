#include "engine/mining/DecoderManager.h"

#include "platform/common/AppRegistry.h"
#include "platform/media/MediaFile.h"
#include "platform/media/SoundReader.h"
#include "platform/media/VideoReader.h"
#include "platform/media/tests/TestMedia.h"

namespace OrvanAV {
namespace {

const std::atomic<bool> goOn = false;

class DecoderManagerTest : public testing::Test {
protected:
    static void SetUpTestSuite() {
        const std::filesystem::path program = std::filesystem::read_symlink("/proc/self/exe");
        setenv("GST_PLUGIN_PATH", (program.parent_path() / "test-devices").c_str(), 1);
        setenv("GST_REGISTRY", "registry.bin", 1);
        OCAppRegistry::Instance().Initialise(u"Orvan", u"DecoderManagerTest", u"1.0");
        OCAppRegistry::Instance().GetRegistry(OCAppRegistry::User)->DeleteKey(u"FilterMap");
    }
    ~DecoderManagerTest() override { CDecoderManager::Instance().Enable(false); }

    static CString MakeUsualFilm() {
        return MakeMedia("usual.avi",
                         "-f lavfi -i \"aevalsrc='0.4*sin(900*t+700*t*t)|0.3*sin(5000*t-200*t*t)':s=44100\" " +
                             NumberedPictures(60, "25") + "-c:v mjpeg -q:v 2 -c:a libmp3lame -shortest");
    }
    // Pictures and sound that only the decoders of the tests can read: JPEG and MP3 under other names.
    static CString MakeFilm() {
        std::ifstream file(MakeUsualFilm().ToUtf8(), std::ios::binary);
        std::string bytes(std::istreambuf_iterator<char>(file), {});
        for (std::size_t at = 0; (at = bytes.find("MJPG", at)) != bytes.npos;) {
            bytes.replace(at, 4, "TSTV");
        }
        constexpr std::size_t FormatTag = 9; // its second byte, behind the name and the size of what describes a stream
        bytes.at(bytes.rfind("strf", bytes.find("movi")) + FormatTag) = 0x7A;
        std::ofstream("unusual.avi", std::ios::binary) << bytes;
        return u"unusual.avi";
    }
    static bool IsReadable(const CString& path) {
        MediaFileFacts facts;
        CString reason;
        return ReadMediaFile(path, goOn, facts, reason) && !facts.hasUnreadableStreams;
    }
};

TEST_F(DecoderManagerTest, ReadsWhatOnlyAnInstalledDecoderCan) {
    const CString film = MakeFilm();
    EXPECT_FALSE(IsReadable(film));
    CDecoderManager::Instance().Enable(true);
    ASSERT_TRUE(IsReadable(film));
    CString reason;
    const std::unique_ptr<VideoReader> reader = VideoReader::Open(film, 0, goOn, reason);
    ASSERT_TRUE(reader) << reason.ToUtf8();
    for (const int wanted : {0, 1, 2, 40, 59, 17, 16, 15, 58}) {
        std::shared_ptr<const DecodedPicture> picture;
        ASSERT_EQ(reader->Read(wanted, picture), MediaResult::Done) << wanted;
        BYTE bits[8][4];
        picture->Write(bits[0], sizeof bits, 4, {8, 1});
        int number = 0;
        for (int bit = 0; bit < 8; ++bit) {
            number |= (bits[bit][1] > 128) << bit;
        }
        EXPECT_EQ(number, wanted);
    }

    // The sound is in place as well, wherever one looks for it.
    const std::unique_ptr<SoundReader> usual = SoundReader::Open(MakeUsualFilm(), 1, goOn, reason);
    const std::unique_ptr<SoundReader> sound = SoundReader::Open(film, 1, goOn, reason);
    ASSERT_TRUE(usual && sound) << reason.ToUtf8();
    EXPECT_EQ(sound->GetIndex().CountSamples(goOn), usual->GetIndex().CountSamples(goOn));
    constexpr int Count = 3'000;
    std::vector<std::int16_t> expected(Count * 2), samples(Count * 2);
    for (const int first : {0, 3'000, 70'000, 20'000, 99'000, 44'100}) {
        ASSERT_EQ(usual->Read(first, Count, expected.data()), MediaResult::Done);
        ASSERT_EQ(sound->Read(first, Count, samples.data()), MediaResult::Done);
        for (std::size_t i = 0; i < samples.size(); ++i) {
            ASSERT_NEAR(samples[i], expected[i], 3) << first << " " << i;
        }
    }

    // The choice is kept. A decoder that ended the program while it was tried is not tried again.
    CDecoderManager::Instance().Load();
    const CDecoderManager::Choices choices = CDecoderManager::Instance().GetChoices();
    ASSERT_EQ(choices.size(), 2u);
    EXPECT_EQ(choices.begin()->second.at(0).decoder.name, u"testsounddecoder");
    EXPECT_EQ(choices.rbegin()->second.at(0).decoder.name, u"testdecoder");
    OCAppRegistry::Instance()
        .GetRegistry(OCAppRegistry::User)
        ->Set(u"FilterMap\\CurrentSpy", u"Name", CString(u"testdecoder"));
    CDecoderManager::Instance().Load();
    EXPECT_EQ(CDecoderManager::Instance().GetCrashedDecoder(), u"testdecoder");
    EXPECT_FALSE(IsReadable(film));
}

} // namespace
} // namespace OrvanAV
