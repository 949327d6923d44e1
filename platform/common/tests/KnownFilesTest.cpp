#include "platform/common/KnownFiles.h"

#include "platform/base/Path.h"
#include "platform/common/FileHunter.h"
#include "platform/common/FileName.h"
#include "platform/common/tests/SilentDrive.h"

#include <fstream>
#include <gtest/gtest.h>
#include <thread>

namespace {

using namespace std::chrono_literals;

TEST(KnownFiles, AFileIsKnownAsItIsNow) {
    std::filesystem::remove("known.mp4");
    EXPECT_TRUE(KnownFiles::IsMissing(u"known.mp4"));
    std::ofstream("known.mp4") << "four";
    EXPECT_EQ(KnownFiles::Ask(u"known.mp4").status.m_size, 4u);
    EXPECT_TRUE(KnownFiles::IsMissing(u"."));
    EXPECT_TRUE(KnownFiles::Ask(u".").IsFolder());
}

TEST(KnownFiles, ASilentDriveHoldsNobodyUp) {
    SilentDrive drive("silent");
    if (!drive.IsThere()) {
        GTEST_SKIP() << "needs the right to mount";
    }
    struct NobodyIsAsked : OCFileHunter {
        CString Ask(const CString&, const CString&, bool&) override {
            ADD_FAILURE() << "silent is not missing";
            return {};
        }
    } hunter;
    const auto begin = std::chrono::steady_clock::now();
    for (int i = 0; i < 20; ++i) {
        CString path;
        path.Format(u"silent/%d.mp4", i % 10);
        EXPECT_EQ(KnownFiles::Ask(path).state, KnownFiles::Silent);
        EXPECT_EQ(hunter.LocateFile(path, {}), path);
    }
    EXPECT_TRUE(KnownFiles::IsSilent(u"silent"));
    EXPECT_FALSE(OCFileName::IsSameFileAs(u"silent/0.mp4", u"silent/1.mp4"));
    EXPECT_LT(std::chrono::steady_clock::now() - begin, 2s);
    const std::filesystem::directory_iterator threads("/proc/self/task");
    EXPECT_LT(std::distance(threads, {}), 10);
    EXPECT_TRUE(KnownFiles::Ask(u".").IsFolder());
    std::ofstream("beside.mp4") << "answers";
    EXPECT_TRUE(KnownFiles::IsThere(u"beside.mp4"));

    drive.Fail();
    EXPECT_EQ(hunter.LocateFile(u"silent/other.mp4", {}), u"silent/other.mp4");
    EXPECT_TRUE(KnownFiles::IsSilent(u"silent/other.mp4"));
}

TEST(KnownFiles, AWindowHardlyWaitsForADriveThatFallsSilentAgain) {
    std::chrono::steady_clock::duration waited{};
    for (int time = 0; time < 2; ++time) {
        const SilentDrive drive("wavering"); // the last one has answered, with an error
        if (!drive.IsThere()) {
            GTEST_SKIP() << "needs the right to mount";
        }
        const auto begin = std::chrono::steady_clock::now();
        EXPECT_TRUE(KnownFiles::IsSilent(u"wavering/film.mp4"));
        waited = std::chrono::steady_clock::now() - begin;
    }
    EXPECT_LT(waited, 600ms);
}

TEST(KnownFiles, WhoAsksForAllKnowsThemAsTheyAreNow) {
    std::set<CString> paths;
    for (int i = 0; i < 100; ++i) {
        const std::string name = "one-of-many-" + std::to_string(i);
        std::ofstream(name) << i;
        EXPECT_EQ(KnownFiles::Recall(FromNative(name)).state, KnownFiles::There);
        std::filesystem::remove(name);
        paths.insert(FromNative(name));
    }
    KnownFiles::AskForAll(paths);
    for (const CString& path : paths) {
        EXPECT_EQ(KnownFiles::Recall(path).state, KnownFiles::Missing);
    }
}

TEST(KnownFiles, ADriveThatGivesDataIsBusyAndNotSilent) {
    const SilentDrive drive("busy");
    if (!drive.IsThere()) {
        GTEST_SKIP() << "needs the right to mount";
    }
    const auto begin = std::chrono::steady_clock::now();
    std::thread reader([=] {
        while (std::chrono::steady_clock::now() - begin < 1500ms) {
            KnownFiles::NoteData(u"busy/recording.mp4");
            std::this_thread::sleep_for(50ms);
        }
    });
    EXPECT_TRUE(KnownFiles::IsSilent(u"busy/film.mp4")); // after that
    EXPECT_GT(std::chrono::steady_clock::now() - begin, 2s);
    reader.join();
}

} // namespace
