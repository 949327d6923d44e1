#include "engine/mining/DecoderManager.h"

#include "platform/common/AppRegistry.h"
#include "platform/media/MediaFile.h"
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

    // Pictures that only the decoder of the tests can read: JPEG under another name.
    static CString MakeFilm() {
        const CString usual = MakeMedia("usual.avi", NumberedPictures(60, "25") + "-c:v mjpeg -q:v 2");
        std::ifstream file(usual.ToUtf8(), std::ios::binary);
        std::string bytes(std::istreambuf_iterator<char>(file), {});
        for (std::size_t at = 0; (at = bytes.find("MJPG", at)) != bytes.npos;) {
            bytes.replace(at, 4, "TSTV");
        }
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

    // The choice is kept. A decoder that ended the program while it was tried is not tried again.
    CDecoderManager::Instance().Load();
    const CDecoderManager::Choices choices = CDecoderManager::Instance().GetChoices();
    ASSERT_EQ(choices.size(), 1u);
    EXPECT_EQ(choices.begin()->second.at(0).decoder.name, u"testdecoder");
    OCAppRegistry::Instance()
        .GetRegistry(OCAppRegistry::User)
        ->Set(u"FilterMap\\CurrentSpy", u"Name", CString(u"testdecoder"));
    CDecoderManager::Instance().Load();
    EXPECT_EQ(CDecoderManager::Instance().GetCrashedDecoder(), u"testdecoder");
    EXPECT_FALSE(IsReadable(film));
}

} // namespace
} // namespace OrvanAV
