#pragma once

// Memory cards, sticks, cameras and phones that are connected now.

#include "platform/base/String.h"

#include <filesystem>
#include <vector>

struct RemovableDevice {
    CString name;          // "HOLIDAY (SanDisk Ultra)"
    CString path;          // where its files are
    CString identifier;    // of its kind: "DiskSony____PSP"; empty for cameras and phones
    bool isRemote = false; // each file is fetched when it is read: cameras and phones
};

// Where the system tells about them. Tests bring their own.
struct DeviceSources {
    std::filesystem::path mounts = "/proc/self/mountinfo";
    std::filesystem::path blocks = "/sys/dev/block";
    std::filesystem::path remote; // the desktop shows cameras and phones there; empty: the session's own

    static DeviceSources OfThisSession();
};

// With `all`, also disks that stay in the computer.
std::vector<RemovableDevice> FindRemovableDevices(bool all,
                                                  const DeviceSources& sources = DeviceSources::OfThisSession());

// Is there any file? Each device is asked on a thread of its own; what takes longer than a second counts as yes.
std::vector<bool> HaveFiles(const std::vector<RemovableDevice>& devices);
