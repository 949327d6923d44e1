#include "platform/discs/WorkFolder.h"

#include "platform/base/File.h"
#include "platform/base/Path.h"
#include "platform/common/FileName.h"

#include <gtest/gtest.h>

#include <filesystem>

namespace {

TEST(WorkFolder, LeavesThoseOfOthers) {
    const CString base = OCFileName::Join(FullPath(u"."), u"work");
    const CString crashed = OCFileName::Join(base, u"kestrava-discs-crashed"),
                  running = OCFileName::Join(base, u"kestrava-discs-running");
    for (const CString& folder : {crashed, running}) {
        ASSERT_TRUE(CreateFolder(folder));
        CFile(OCFileName::Join(folder, u"lock"), CFile::modeCreate | CFile::modeWrite);
    }
    const CFile lock(OCFileName::Join(running, u"lock"), CFile::modeWrite | CFile::shareExclusive);
    const CString own = GetWorkFolder(base);
    EXPECT_TRUE(OCFileName::ExistsAsDir(own));
    EXPECT_EQ(GetWorkFolder(base), own);
    EXPECT_FALSE(OCFileName::ExistsAsDir(crashed));
    EXPECT_TRUE(OCFileName::ExistsAsDir(running));
    std::filesystem::remove_all(ToNative(base));
    EXPECT_NE(GetWorkFolder(base), own); // somebody has cleaned up
}

TEST(WorkFolder, Disks) {
    EXPECT_TRUE(AreOnOneDisk(u"/tmp/not/yet/there.iso", u"/tmp"));
    EXPECT_FALSE(AreOnOneDisk(u"/proc/disc.iso", u"/tmp"));
}

} // namespace
