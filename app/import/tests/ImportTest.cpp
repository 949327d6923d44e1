// A made-up card is found, looked through and copied from.

#include "app/import/ImportThreads.h"
#include "app/import/RemovableDevices.h"
#include "platform/base/Path.h"

#include <gtest/gtest.h>

#include <fstream>

namespace {

namespace fs = std::filesystem;

class Import : public testing::Test {
protected:
    ~Import() override { fs::remove_all(root); }
    void Write(const fs::path& file, const std::string& text = "x") const {
        fs::create_directories((root / file).parent_path());
        std::ofstream(root / file) << text;
    }
    void AddDisk(const std::string& name, const std::string& number, const char* removable, const std::string& model) {
        const fs::path disk = "sys/devices/" + name;
        Write(disk / "removable", removable);
        Write(disk / "device/vendor", "Sony    \n");
        Write(disk / "device/model", model + '\n');
        Write(disk / (name + "1") / "partition", "1");
        fs::create_directories(root / "sys/block");
        fs::create_symlink(root / disk / (name + "1"), root / "sys/block" / number);
    }
    static void Run(OCWorkerThread& thread) {
        thread.Start();
        thread.WaitUntilFinished();
    }
    CString Path(const char* file) const { return FromNative((root / file).string()); }

    const fs::path root = fs::absolute("import");
};

TEST_F(Import, FindsCardsAndPhones) {
    AddDisk("sdb", "8:17", "1", "PSP");
    AddDisk("sda", "8:1", "0", "HARD DISK");
    AddDisk("sdc", "1:3", "1", "STICK"); // that is /dev/null
    Write("card/DCIM/a.mp4");
    Write("gvfs/mtp:host=Google_Pixel%207/Internal storage/DCIM/b.mp4");
    Write("gvfs/smb-share:server=office/c.mp4");
    const std::string card = (root / "card").string();
    Write("mounts", "20 1 8:1 / / rw shared:1 - ext4 /dev/sda1 rw\n"
                    "21 1 8:17 / " +
                        card +
                        "\\040two rw shared:2 - vfat /dev/sdb1 rw\n"
                        "22 1 8:17 /x /again rw - vfat /dev/sdb1 rw\n"
                        "23 1 0:5 / /proc rw - proc proc rw\n"
                        "24 1 0:40 / /trip rw - btrfs /dev/null rw\n");
    const DeviceSources sources{root / "mounts", root / "sys/block", root / "gvfs"};

    const std::vector<RemovableDevice> devices = FindRemovableDevices(false, sources);
    ASSERT_EQ(devices.size(), 3u);
    EXPECT_EQ(devices[0].name, u"card two (Sony PSP)");
    EXPECT_EQ(devices[0].path, FromNative(card + " two"));
    EXPECT_EQ(devices[0].identifier, u"DiskSony____PSP");
    EXPECT_EQ(devices[1].name, u"trip (Sony STICK)");
    EXPECT_EQ(devices[2].name, u"Google Pixel 7");
    EXPECT_TRUE(devices[2].isRemote);
    EXPECT_EQ(FindRemovableDevices(true, sources).size(), 4u);
    EXPECT_EQ(HaveFiles(devices), (std::vector{false, false, true})); // the folder "card two" is empty
}

TEST_F(Import, CopiesWhatWasFound) {
    Write("card/one/a.MP4", "first");
    for (const char* name : {"c", "a", "b"}) {
        Write("card/two/" + std::string(name) + ".mp4", name);
    }
    Write("card/two/notes.txt");
    Write("card/old.zip/b.mp4");
    Write("card/.Trash-1000/files/b.mp4");
    fs::create_directory_symlink(root / "card", root / "card/two/again");
    CFindItemsThread scan(Path("card"), {u"mp4"});
    Run(scan);
    ASSERT_EQ(scan.GetPaths(), (std::vector<CString>{Path("card/one/a.MP4"), Path("card/two/a.mp4"),
                                                     Path("card/two/b.mp4"), Path("card/two/c.mp4")}));

    fs::create_directories(root / "films");
    CDownloadItemsThread copying({Path("card/two/a.mp4"), Path("card/two/a.mp4"), Path("card/one/a.MP4")},
                                 Path("films"), false);
    Run(copying);
    EXPECT_EQ(copying.GetCopies(),
              (std::vector<CString>{Path("films/a.mp4"), Path("films/a (1).mp4"), Path("films/a.MP4")}));
}

} // namespace
