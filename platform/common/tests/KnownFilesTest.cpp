#include "platform/common/KnownFiles.h"

#include "platform/common/FileHunter.h"

#include <fcntl.h>
#include <filesystem>
#include <fstream>
#include <gtest/gtest.h>
#include <sched.h>
#include <sys/mount.h>
#include <unistd.h>
#include <utility>

namespace {

using namespace std::chrono_literals;

// A folder whose drive never answers: nobody reads what the system asks it. Only this process sees it.
class SilentDrive {
public:
    explicit SilentDrive(const std::string& folder) : m_folder(folder), m_device(open("/dev/fuse", O_RDWR)) {
        std::filesystem::create_directories(folder);
        const std::string options = "rootmode=40000,user_id=0,group_id=0,fd=" + std::to_string(m_device);
        m_isThere = m_device >= 0 && unshare(CLONE_NEWNS) == 0 &&
                    mount(nullptr, "/", nullptr, MS_REC | MS_PRIVATE, nullptr) == 0 &&
                    mount("silent", folder.c_str(), "fuse", 0, options.c_str()) == 0;
    }
    ~SilentDrive() {
        close(m_device);
        umount2(m_folder.c_str(), MNT_DETACH);
    }
    bool IsThere() const { return m_isThere; }
    void Fail() { close(std::exchange(m_device, -1)); } // from now on it answers with errors

private:
    const std::string m_folder;
    int m_device;
    bool m_isThere = false;
};

TEST(KnownFiles, AFileIsKnownAsItIsNow) {
    std::filesystem::remove("known.mp4");
    EXPECT_TRUE(KnownFiles::IsMissing(u"known.mp4"));
    std::ofstream("known.mp4") << "four";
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
    EXPECT_LT(std::chrono::steady_clock::now() - begin, 5s);
    std::ofstream("beside.mp4") << "answers";
    EXPECT_TRUE(KnownFiles::IsThere(u"beside.mp4"));

    drive.Fail();
    EXPECT_EQ(hunter.LocateFile(u"silent/other.mp4", {}), u"silent/other.mp4");
    EXPECT_TRUE(KnownFiles::IsHeldUp(u"silent/other.mp4"));
}

} // namespace
