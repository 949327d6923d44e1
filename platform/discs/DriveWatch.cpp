#include "platform/discs/DriveWatch.h"

#include "platform/base/Messages.h"
#include "platform/base/WindowMessages.h"

#include <libudev.h>
#include <poll.h>
#include <string_view>
#include <sys/eventfd.h>
#include <thread>
#include <unistd.h>

namespace {

struct Release {
    void operator()(udev* system) const { udev_unref(system); }
    void operator()(udev_monitor* monitor) const { udev_monitor_unref(monitor); }
    void operator()(udev_device* device) const { udev_device_unref(device); }
};

// 0: it is about something else.
WPARAM GetEvent(udev_device* device) {
    const auto is = [device](const char* property) {
        const char* const value = udev_device_get_property_value(device, property);
        return value && std::string_view(value) == "1";
    };
    const char* const name = udev_device_get_sysname(device);
    const char* const action = udev_device_get_action(device);
    if (!name || !action || !std::string_view(name).starts_with("sr")) {
        return 0;
    }
    if (std::string_view(action) == "remove" || is("DISK_EJECT_REQUEST")) {
        return DBT_DEVICEREMOVECOMPLETE;
    }
    return std::string_view(action) == "add" || is("DISK_MEDIA_CHANGE") ? DBT_DEVICEARRIVAL : 0;
}

} // namespace

class CDriveWatch::Watcher {
public:
    explicit Watcher(HWND window) : m_window(window) {
        if (m_monitor) { // there is none where devices are not managed, as in a container
            udev_monitor_filter_add_match_subsystem_devtype(m_monitor.get(), "block", nullptr);
            udev_monitor_enable_receiving(m_monitor.get());
            m_thread = std::thread([this] { Watch(); });
        }
    }
    ~Watcher() {
        if (m_thread.joinable()) {
            eventfd_write(m_end, 1);
            m_thread.join();
        }
        close(m_end);
    }
    Watcher(const Watcher&) = delete;
    Watcher& operator=(const Watcher&) = delete;

private:
    void Watch() {
        for (pollfd files[] = {{udev_monitor_get_fd(m_monitor.get()), POLLIN, 0}, {m_end, POLLIN, 0}};
             poll(files, 2, -1) >= 0 && !files[1].revents;) {
            const std::unique_ptr<udev_device, Release> device(udev_monitor_receive_device(m_monitor.get()));
            if (const WPARAM event = device ? GetEvent(device.get()) : 0) {
                PostMessage(m_window, WM_DEVICECHANGE, event);
            }
        }
    }

    const HWND m_window;
    const std::unique_ptr<udev, Release> m_system{udev_new()};
    const std::unique_ptr<udev_monitor, Release> m_monitor{udev_monitor_new_from_netlink(m_system.get(), "udev")};
    const int m_end = eventfd(0, EFD_CLOEXEC);
    std::thread m_thread;
};

CDriveWatch::CDriveWatch(HWND window) : m_watcher(std::make_unique<Watcher>(window)) {}
CDriveWatch::~CDriveWatch() = default;
