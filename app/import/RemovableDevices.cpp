#include "app/import/RemovableDevices.h"

#include "platform/base/FolderList.h"
#include "platform/base/Path.h"
#include "platform/common/FileName.h"

#include <algorithm>
#include <chrono>
#include <cstdlib>
#include <fstream>
#include <future>
#include <set>
#include <sstream>
#include <sys/stat.h>
#include <sys/sysmacros.h>
#include <thread>

namespace fs = std::filesystem;

namespace {

// A blank stands there as "\040".
std::string Unescape(const std::string& text, char mark, int digits, int base) {
    std::string plain;
    for (std::size_t i = 0; i < text.size(); ++i) {
        const std::string code = text[i] == mark ? text.substr(i + 1, static_cast<std::size_t>(digits)) : "";
        char* end = nullptr;
        const long value = std::strtol(code.c_str(), &end, base);
        if (code.size() == static_cast<std::size_t>(digits) && !*end) {
            plain += static_cast<char>(value);
            i += code.size();
        } else {
            plain += text[i];
        }
    }
    return plain;
}

std::string ReadLine(const fs::path& file) {
    std::string line;
    std::getline(std::ifstream(file), line);
    line.erase(line.find_last_not_of(" \t\n") + 1);
    return line;
}

// What a mounted disk says of itself.
struct Disk {
    explicit Disk(const fs::path& block) {
        std::error_code missing;
        fs::path folder = fs::canonical(block, missing);
        if (fs::exists(folder / "partition", missing)) {
            folder = folder.parent_path();
        }
        isThere = !missing && fs::exists(folder / "removable", missing);
        vendor = ReadLine(folder / "device/vendor");
        model = ReadLine(folder / "device/model");
        if (model.empty()) {
            model = ReadLine(folder / "device/name"); // of memory cards
        }
        // Built-in card readers may say that they cannot be removed.
        isRemovable = ReadLine(folder / "removable") == "1" || ReadLine(folder / "device/type") == "SD";
    }
    std::string GetIdentifier() const {
        std::string padded = vendor;
        padded.resize(std::max<std::size_t>(padded.size(), 8), '_');
        return vendor.empty() && model.empty() ? "" : "Disk" + padded + model;
    }

    bool isThere = false;
    bool isRemovable = false;
    std::string vendor, model;
};

// Btrfs mounts under numbers of its own. The disk's is that of its file in /dev.
std::string GetDiskNumber(const std::string& mounted, const std::string& device) {
    struct stat file = {};
    if (!mounted.starts_with("0:") || !device.starts_with("/dev/") || stat(device.c_str(), &file) != 0) {
        return mounted;
    }
    return std::to_string(major(file.st_rdev)) + ":" + std::to_string(minor(file.st_rdev));
}

void AddDisks(std::vector<RemovableDevice>& devices, bool all, const DeviceSources& sources) {
    std::set<std::string> known;
    std::ifstream mounts(sources.mounts);
    for (std::string line; std::getline(mounts, line);) {
        std::string id, parent, number, root, folder, type, device;
        std::istringstream(line) >> id >> parent >> number >> root >> folder;
        if (const std::size_t dash = line.find(" - "); dash != line.npos) {
            std::istringstream(line.substr(dash + 3)) >> type >> device;
        }
        number = GetDiskNumber(number, device);
        folder = Unescape(folder, '\\', 3, 8);
        const Disk disk(sources.blocks / number);
        if (!disk.isThere || !(disk.isRemovable || all) || type == "squashfs" || folder.starts_with("/boot") ||
            !known.insert(number).second) {
            continue;
        }
        std::string name = folder == "/" ? folder : fs::path(folder).filename().string();
        const char* const blank = disk.vendor.empty() || disk.model.empty() ? "" : " ";
        if (const std::string maker = disk.vendor + blank + disk.model; !maker.empty()) {
            name += " (" + maker + ")";
        }
        devices.push_back(
            {FromNative(name), FromNative(folder), disk.isRemovable ? FromNative(disk.GetIdentifier()) : CString()});
    }
}

// "mtp:host=Google_Pixel_6_1A2B" is the folder of a phone.
void AddRemoteDevices(std::vector<RemovableDevice>& devices, const DeviceSources& sources) {
    std::error_code missing;
    for (const fs::directory_entry& entry : ListFolder(sources.remote, missing)) {
        const std::string folder = entry.path().filename().string();
        const std::size_t host = folder.find(":host=");
        if (const std::string kind = folder.substr(0, std::min(host, folder.size()));
            kind == "mtp" || kind == "gphoto2" || kind == "afc") {
            std::string name = Unescape(folder.substr(host + 6), '%', 2, 16);
            std::ranges::replace(name, '_', ' ');
            devices.push_back({FromNative(name), FromNative(entry.path().string()), {}, true});
        }
    }
}

// Links are not followed: one to its own folder would never end.
bool HasFile(const fs::path& folder) {
    std::error_code error;
    fs::recursive_directory_iterator entry(folder, fs::directory_options::skip_permission_denied, error);
    for (; !error && entry != fs::recursive_directory_iterator(); entry.increment(error)) {
        if (entry->is_regular_file(error)) {
            return true;
        }
    }
    return false;
}

} // namespace

DeviceSources DeviceSources::OfThisSession() {
    DeviceSources sources;
    if (const char* const runtime = std::getenv("XDG_RUNTIME_DIR")) {
        sources.remote = fs::path(runtime) / "gvfs";
    }
    return sources;
}

std::vector<RemovableDevice> FindRemovableDevices(bool all, const DeviceSources& sources) {
    std::vector<RemovableDevice> devices;
    AddDisks(devices, all, sources);
    AddRemoteDevices(devices, sources);
    return devices;
}

std::vector<bool> HaveFiles(const std::vector<RemovableDevice>& devices) {
    std::vector<std::future<bool>> answers;
    for (const RemovableDevice& device : devices) {
        std::packaged_task<bool()> ask([folder = fs::path(ToNative(device.path))] { return HasFile(folder); });
        answers.push_back(ask.get_future());
        std::thread(std::move(ask)).detach(); // a slow one may go on for as long as it likes
    }
    const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(1);
    std::vector<bool> result;
    for (std::future<bool>& answer : answers) {
        result.push_back(answer.wait_until(end) != std::future_status::ready || answer.get());
    }
    return result;
}
