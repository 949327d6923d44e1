// Drives that are files: what is on the disc in them can be read there.

#include "platform/discs/tests/DiscPlayer.h"
#include "platform/discs/tests/DiscWork.h"

#include <gmock/gmock.h>

using namespace OrvanBurnAS;
using testing::ElementsAre;
using testing::HasSubstr;

namespace {

class Drive : public DiscWork {
protected:
    const CDeviceInfo drive{u"stdio:" + Path("drive")};
};

TEST_F(Drive, WritesAndErases) {
    EXPECT_TRUE(engine.GetMediaInfo(drive).value().isBlank);
    EXPECT_THAT(engine.GetSpeeds(drive), ElementsAre(1));
    engine.BuildProjectToDisc(project, drive, 1, window);
    ASSERT_EQ(WaitForEnd(), "");
    EXPECT_THAT(DiscPlayer(Path("drive")).Play(), ElementsAre("1.1", "1.2", "2.1"));

    const CMediaInfo written = engine.GetMediaInfo(drive).value();
    EXPECT_TRUE(!written.isBlank && written.isErasable && written.suitsDVD);
    engine.BuildProjectToDisc(project, drive, 1, window);
    EXPECT_THAT(WaitForEnd(), HasSubstr("not empty"));
    engine.EraseDisc(drive, window);
    ASSERT_EQ(WaitForEnd(), "");
    EXPECT_TRUE(engine.GetMediaInfo(drive).value().isBlank);
}

TEST_F(Drive, KeepsFilesOfAnySystem) {
    Write("drive", std::string(1024 + 56, '\0') + "\x53\xEF" + std::string(100'000, '\0')); // no disc's, but a disk's
    EXPECT_FALSE(engine.GetMediaInfo(drive).value().isBlank);
}

TEST_F(Drive, WritesImagesToTheLastByte) {
    Write("long.iso", "");
    std::filesystem::resize_file(folder / "long.iso", 1 << 30);
    stopsAt = 1;
    engine.BuildISOToDisc(Path("long.iso"), drive, 1, window);
    EXPECT_EQ(WaitForEnd(), "It was stopped.");
    std::filesystem::remove(folder / "drive");

    engine.BuildProjectToISO(project, Path("disc.iso"), window);
    ASSERT_EQ(WaitForEnd(), "");
    engine.BuildISOToDisc(Path("disc.iso"), drive, 1, window);
    ASSERT_EQ(WaitForEnd(), "");
    const std::string image = Read("disc.iso");
    EXPECT_TRUE(Read("drive").substr(0, image.size()) == image);

    std::filesystem::remove(folder / "drive");
    engine.BuildProjectToFolder(project, Path(""), window);
    ASSERT_EQ(WaitForEnd(), "");
    const std::optional<CQDIInfo> info = CQDIInfo::Read(Path("Holiday/Holiday.qdi"));
    ASSERT_TRUE(info);
    engine.BuildProjectToDisc(info->CreateProject(Path("scratch")), drive, 1, window);
    ASSERT_EQ(WaitForEnd(), "");
    EXPECT_THAT(DiscPlayer(Path("drive")).Play(), ElementsAre("1.1", "1.2", "2.1"));
}

TEST_F(Drive, WithoutADrive) {
    const CDeviceInfo none{u"/dev/no-drive"};
    EXPECT_FALSE(engine.GetMediaInfo(none));
    engine.BuildProjectToDisc(project, none, 1, window);
    EXPECT_NE(WaitForEnd(), "");
}

} // namespace
