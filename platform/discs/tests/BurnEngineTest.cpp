#include "platform/common/tests/SilentDrive.h"
#include "platform/discs/tests/DiscPlayer.h"
#include "platform/discs/tests/DiscWork.h"

#include <gmock/gmock.h>

#include <csignal>
#include <sys/resource.h>

using namespace OrvanBurnAS;
using testing::ElementsAre;
using testing::HasSubstr;
namespace fs = std::filesystem;

namespace {

using BurnEngine = DiscWork;

TEST_F(BurnEngine, FilmsBecomeAnImage) {
    fs::copy_file(ToNative(project.movies[0].path), folder / "the \"first\" <day>|");
    project.movies[0].path = Path("the \"first\" <day>|");
    engine.BuildProjectToISO(project, Path("disc.iso"), window);
    ASSERT_EQ(WaitForEnd(), "");
    EXPECT_THAT(DiscPlayer(Path("disc.iso")).Play(), ElementsAre("1.1", "1.2", "2.1"));
}

TEST_F(BurnEngine, ADiscInAFolderIsReplacedButNothingElse) {
    project.movies.pop_back();
    project.movies[0].next = {};
    engine.BuildProjectToFolder(project, Path(""), window);
    ASSERT_EQ(WaitForEnd(), "");
    Write("Holiday/notes.txt", "by the user");
    project.movies[0].chapters.clear();
    project.isWidescreen = true;
    engine.BuildProjectToFolder(project, Path(""), window);
    ASSERT_EQ(WaitForEnd(), "");
    EXPECT_EQ(Read("Holiday/notes.txt"), "by the user");
    EXPECT_THAT(DiscPlayer(Path("Holiday")).Play(), ElementsAre("1.1"));
    const std::optional<CQDIInfo> info = CQDIInfo::Read(Path("Holiday/Holiday.qdi"));
    ASSERT_TRUE(info);
    EXPECT_EQ(info->name, u"Holiday");
    EXPECT_TRUE(info->isWidescreen);
    EXPECT_EQ(std::distance(fs::directory_iterator(folder), {}), 2); // the disc and the scratch folder

    fs::create_directory(folder / "Photos");
    Write("Photos/me.jpg", "smile");
    for (const char16_t* const label : {u"Photos", u"", u".", u"..", u"Photos/new", u"/", u"C:x"}) {
        project.label = label;
        engine.BuildProjectToFolder(project, Path(""), window);
        EXPECT_NE(WaitForEnd(), "") << CString(label).ToUtf8();
    }
    EXPECT_EQ(Read("Photos/me.jpg"), "smile");
}

TEST_F(BurnEngine, ADiscIsCopiedToAFolderOnAnotherDrive) {
    char scratch[] = "/dev/shm/kestrava-XXXXXX";
    ASSERT_TRUE(mkdtemp(scratch));
    project.scratchFolder = FromNative(scratch);
    engine.BuildProjectToFolder(project, Path(""), window);
    ASSERT_EQ(WaitForEnd(), "");
    EXPECT_THAT(DiscPlayer(Path("Holiday")).Play(), ElementsAre("1.1", "1.2", "2.1"));
    EXPECT_TRUE(fs::remove(scratch)) << "it is empty";
}

TEST_F(BurnEngine, ADiscIsKeptBesideOneThatIsInUse) {
    project.movies.pop_back();
    project.movies[0].next = {};
    engine.BuildProjectToFolder(project, Path(""), window);
    ASSERT_EQ(WaitForEnd(), "");
    const std::string disc = "'" + (folder / "Holiday").string() + "'";
    if (std::system(("mount --bind " + disc + " " + disc).c_str()) != 0) {
        GTEST_SKIP() << "needs the right to mount";
    }
    engine.BuildProjectToFolder(project, Path(""), window);
    EXPECT_THAT(WaitForEnd(), HasSubstr("Holiday (1)"));
    std::system(("umount " + disc).c_str());
    EXPECT_THAT(DiscPlayer(Path("Holiday (1)")).Play(), ElementsAre("1.1", "1.2"));
}

TEST_F(BurnEngine, StopsAtAnyMomentAndLeavesTheOldImage) {
    for (const int percent : {0, 10, 50, 70, 90, 100}) {
        Write("disc.iso", "old");
        stopsAt = percent;
        engine.BuildProjectToISO(project, Path("disc.iso"), window);
        const std::string reason = WaitForEnd(); // also when it is too late: who asked for it waits for that
        EXPECT_THAT(reason, HasSubstr("stopped")) << percent;
        EXPECT_EQ(Read("disc.iso") == "old", reason == "It was stopped.") << percent;
    }
}

TEST_F(BurnEngine, GivesUpASilentDriveAtOnce) {
    const SilentDrive drive("silent");
    if (!drive.IsThere()) {
        GTEST_SKIP() << "needs the right to mount";
    }
    for (const bool isFolder : {true, false}) {
        stopsAt = 0; // which is reported when the drive has been silent for a moment
        if (isFolder) {
            engine.BuildProjectToFolder(project, u"silent", window);
        } else {
            engine.BuildProjectToISO(project, u"silent/disc.iso", window);
        }
        EXPECT_THAT(WaitForEnd(), HasSubstr("does not answer")) << isFolder;
    }
}

TEST_F(BurnEngine, FullDisk) {
    Write("disc.iso", "old");
    rlimit limit{};
    getrlimit(RLIMIT_FSIZE, &limit);
    std::signal(SIGXFSZ, SIG_IGN);
    for (const auto& [most, reason] : {std::pair<rlim_t, const char*>(100'000, "full"), // while the films are copied
                                       {1'000'000, "larger than a file can be"}}) {     // while the image is written
        const rlimit small{most, limit.rlim_max};
        setrlimit(RLIMIT_FSIZE, &small);
        engine.BuildProjectToISO(project, Path("disc.iso"), window);
        EXPECT_THAT(WaitForEnd(), HasSubstr(reason)) << most;
        setrlimit(RLIMIT_FSIZE, &limit);
        EXPECT_EQ(Read("disc.iso"), "old");
    }
    Write("long.mpg", "");
    fs::resize_file(folder / "long.mpg", 1LL << 43);
    project.movies[0].path = Path("long.mpg");
    engine.BuildProjectToISO(project, Path("disc.iso"), window);
    EXPECT_THAT(WaitForEnd(), HasSubstr("too little room"));
}

} // namespace
