#include "platform/common/KnownFiles.h"

#include "platform/common/FileHunter.h"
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
    EXPECT_TRUE(KnownFiles::DoesAnswer(u"known.mp4")); // a busy machine takes a moment
    EXPECT_EQ(KnownFiles::Ask(u"known.mp4").status.m_size, 4u);
    EXPECT_TRUE(KnownFiles::IsMissing(u".")); // a folder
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
    EXPECT_FALSE(KnownFiles::DoesAnswer(u"silent"));
    EXPECT_TRUE(KnownFiles::DoesAnswer(u"."));
    EXPECT_LT(std::chrono::steady_clock::now() - begin, 5s);
    std::ofstream("beside.mp4") << "answers";
    EXPECT_TRUE(KnownFiles::DoesAnswer(u"beside.mp4"));
    EXPECT_TRUE(KnownFiles::IsThere(u"beside.mp4"));

    drive.Fail();
    EXPECT_EQ(hunter.LocateFile(u"silent/other.mp4", {}), u"silent/other.mp4");
    bool isHeldUp = false;
    for (int i = 0; i < 100 && !isHeldUp; ++i) {
        std::this_thread::sleep_for(10ms);
        isHeldUp = KnownFiles::IsHeldUp(u"silent/other.mp4");
    }
    EXPECT_TRUE(isHeldUp);
}

} // namespace
