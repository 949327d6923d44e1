#include "platform/media/IndexStore.h"

#include "platform/base/File.h"
#include "platform/media/MediaFile.h"
#include "platform/media/SoundReader.h"
#include "platform/media/VideoReader.h"
#include "platform/media/tests/TestMedia.h"

namespace {

const std::atomic<bool> goOn = false;

TEST(IndexStore, KeepsWhatWasFound) {
    std::filesystem::remove_all("indexes");
    const CString path =
        MakeMedia("kept.ts", NumberedPictures(250, "25") +
                                 "-f lavfi -i sine=440:d=10 -shortest -c:v mpeg2video -g 12 -bf 2 -q:v 2 -c:a mp2");
    CFileStatus status;
    ASSERT_TRUE(CFile::GetStatus(path, status));
    IndexStore::SetFolder(u"indexes", 1 << 20);
    EXPECT_TRUE(IndexStore::Find(path, u".vix").IsEmpty());

    const auto dtsOf = [](auto& index, int number) {
        typename std::remove_reference_t<decltype(index)>::Packet packet;
        EXPECT_TRUE(index.GetPacket(number, packet, goOn));
        return packet.dts;
    };
    std::int64_t pictures = 0, samples = 0, dts = 0, soundDts = 0;
    {
        const auto index = PacketIndex::Get(path, status, 0);
        const auto sound = SoundIndex::Get(path, status, 1);
        pictures = index->CountPictures(goOn);
        samples = sound->CountSamples(goOn);
        dts = dtsOf(*index, 77);
        soundDts = dtsOf(*sound, 77);
        EXPECT_EQ(index->GetPercent(), 100);
        EXPECT_TRUE(index->Save());
        EXPECT_TRUE(sound->Save());
    }
    EXPECT_FALSE(IndexStore::Find(path, u".vix").IsEmpty());
    const CString soundFile = IndexStore::Find(path, u".aix");
    ASSERT_FALSE(soundFile.IsEmpty());

    StreamScan::Release();

    // The file itself is not needed any more to know its packets.
    std::filesystem::rename("kept.ts", "moved.ts");
    {
        const auto index = PacketIndex::Get(path, status, 0);
        EXPECT_EQ(index->CountPictures(goOn), pictures);
        EXPECT_EQ(dtsOf(*index, 77), dts);
        EXPECT_EQ(index->GetFrameRate(goOn), 25);
        const auto sound = SoundIndex::Get(path, status, 1);
        EXPECT_EQ(sound->CountSamples(goOn), samples);
        EXPECT_EQ(dtsOf(*sound, 77), soundDts);
    }
    std::filesystem::rename("moved.ts", "kept.ts");

    StreamScan::Release();

    // A damaged one is made again.
    std::filesystem::resize_file(soundFile.ToUtf8(), 100);
    EXPECT_EQ(SoundIndex::Get(path, status, 1)->CountSamples(goOn), samples);

    IndexStore::SetFolder(u"indexes", 1); // too little for anything
    const auto index = PacketIndex::Get(path, status, 0);
    index->CountPictures(goOn);
    EXPECT_TRUE(index->Save());
    EXPECT_TRUE(IndexStore::Find(path, u".vix").IsEmpty());
    IndexStore::SetFolder(u"", 0);
}

TEST(IndexStore, KnowsAFileAgainThatHasNotChanged) {
    std::filesystem::remove_all("facts");
    const CString made = MakeMedia("facts.mp4", NumberedPictures(25, "25") + "-c:v mpeg4");
    std::filesystem::copy_file(made.ToUtf8(), "described.mp4", std::filesystem::copy_options::overwrite_existing);
    IndexStore::SetFolder(u"facts", 1 << 20);
    MediaFileFacts facts, again;
    CString reason;
    ASSERT_TRUE(ReadMediaFile(u"described.mp4", goOn, facts, reason));

    // Nobody looks into it for that.
    const auto time = std::filesystem::last_write_time("described.mp4");
    const auto size = std::filesystem::file_size("described.mp4");
    std::ofstream("described.mp4") << std::string(size, ' ');
    std::filesystem::last_write_time("described.mp4", time);
    ASSERT_TRUE(ReadMediaFile(u"described.mp4", goOn, again, reason));
    EXPECT_EQ(again.container, facts.container);
    ASSERT_EQ(again.streams.size(), 1u);
    EXPECT_EQ(again.streams[0].count, 25);
    EXPECT_EQ(again.streams[0].size, facts.streams[0].size);
    EXPECT_EQ(again.streams[0].frameRate, 25);

    std::filesystem::resize_file("described.mp4", size + 1);
    std::filesystem::last_write_time("described.mp4", time);
    EXPECT_FALSE(ReadMediaFile(u"described.mp4", goOn, again, reason)); // another file with the same time
    IndexStore::SetFolder(u"", 0);
}

} // namespace
