#pragma once

#include <chrono>
#include <fcntl.h>
#include <filesystem>
#include <sched.h>
#include <string>
#include <sys/mount.h>
#include <thread>
#include <unistd.h>
#include <utility>

// A folder whose drive never answers: nobody reads what the system asks it. Only this thread sees it, and those that it
// starts from now on.
class SilentDrive {
public:
    explicit SilentDrive(const std::string& folder) : m_folder(folder), m_device(open("/dev/fuse", O_RDWR)) {
        std::filesystem::create_directories(folder);
        std::this_thread::sleep_for(std::chrono::milliseconds(300)); // those that look after files end meanwhile
        const std::string options = "rootmode=40000,user_id=0,group_id=0,fd=" + std::to_string(m_device);
        // Another thread tries it: one that has left its mounts may no longer know where its program is.
        bool mayMount = false;
        std::thread([&] { mayMount = LeaveMounts(); }).join();
        m_isThere = m_device >= 0 && mayMount && LeaveMounts() &&
                    mount("silent", folder.c_str(), "fuse", 0, options.c_str()) == 0;
    }
    ~SilentDrive() {
        close(m_device);
        umount2(m_folder.c_str(), MNT_DETACH);
    }
    bool IsThere() const { return m_isThere; }
    void Fail() { close(std::exchange(m_device, -1)); } // from now on it answers with errors

private:
    static bool LeaveMounts() { // of the others, which do not see ours then
        return unshare(CLONE_NEWNS) == 0 && mount(nullptr, "/", nullptr, MS_REC | MS_PRIVATE, nullptr) == 0;
    }

    const std::string m_folder;
    int m_device;
    bool m_isThere = false;
};
