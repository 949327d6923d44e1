#include "platform/discs/MountedDisc.h"

#include "platform/base/Translation.h"

#include <fstream>
#include <libudev.h>
#include <limits>
#include <string_view>
#include <sys/stat.h>
#include <sys/sysmacros.h>

using OrvanBurnAS::CMediaInfo;

namespace {

dev_t GetDevice(const std::string& drive) {
    struct stat file {};
    return stat(drive.c_str(), &file) == 0 && S_ISBLK(file.st_mode) ? file.st_rdev : 0;
}

} // namespace

bool IsMounted(const std::string& drive) {
    const dev_t device = GetDevice(drive);
    const std::string wanted = std::to_string(major(device)) + ':' + std::to_string(minor(device));
    std::ifstream mounts("/proc/self/mountinfo");
    for (std::string number, parent, disk; device && mounts >> number >> parent >> disk;
         mounts.ignore(std::numeric_limits<std::streamsize>::max(), '\n')) {
        if (disk == wanted) {
            return true;
        }
    }
    return false;
}

CMediaInfo DescribeMounted(const std::string& drive) {
    CMediaInfo info{.kind = CMediaInfo::Other};
    const std::unique_ptr<udev, decltype(&udev_unref)> system(udev_new(), udev_unref);
    const std::unique_ptr<udev_device, decltype(&udev_device_unref)> device(
        udev_device_new_from_devnum(system.get(), 'b', GetDevice(drive)), udev_device_unref);
    for (udev_list_entry* each = device ? udev_device_get_properties_list_entry(device.get()) : nullptr; each;
         each = udev_list_entry_get_next(each)) {
        constexpr std::string_view Prefix = "ID_CDROM_MEDIA_"; // "ID_CDROM_MEDIA_DVD_PLUS_RW"
        std::string_view name = udev_list_entry_get_name(each);
        if (!name.starts_with(Prefix)) {
            continue;
        }
        name.remove_prefix(Prefix.size());
        if (name.starts_with("CD") || name.starts_with("DVD")) {
            info.kind = name.starts_with("CD") ? CMediaInfo::CD : CMediaInfo::DVD;
            info.suitsCD = name.starts_with("CD_");
            info.suitsDVD = name.starts_with("DVD_");
            info.isErasable = name.find("_RW") != name.npos || name == "DVD_RAM";
            info.freeBytes = info.kind == CMediaInfo::CD ? 359'844 * 2048ULL : 2'295'104 * 2048ULL; // once it is erased
        }
    }
    return info;
}

// --- The desktop does it for us --------------------------------------------------------------------------------------
void Unmount(const std::string& drive, const DiscTask& task) {
    CChildProcess helper;
    if (helper.Start({"udisksctl", {"unmount", "--no-user-interaction", "-b", drive}})) {
        while (!helper.Wait(100)) {
            task.CheckStopped();
        }
        if (helper.GetExitCode() != 0) {
            throw DiscFailure{Translated(u"Files of the disc are in use. Close what uses them, and try again.")};
        }
    }
}

void MountAgain(const std::string& drive) {
    CChildProcess helper;
    if (helper.Start({"udisksctl", {"mount", "--no-user-interaction", "-b", drive}})) {
        for (int tenths = 0; tenths < 100 && !helper.Wait(100); ++tenths) { // the desktop goes on without us
        }
    }
}
