#include "platform/devices/CaptureDevices.h"

#include "platform/base/Messages.h"
#include "platform/base/WindowMessages.h"
#include "platform/devices/CameraDriver.h"
#include "platform/devices/InputLevel.h"

#include <algorithm>
#include <atomic>
#include <chrono>
#include <gst/video/video.h>
#include <mutex>
#include <set>
#include <utility>

namespace {

std::atomic<HWND> listener = nullptr;

struct NamedDevice {
    CString name;
    GstPointer<GstDevice> device;
    std::string id; // that the system knows it by
};

// Empty when it lacks that.
std::string GetProperty(GstDevice* device, const char* name) {
    const GstPointer<GstStructure> properties(gst_device_get_properties(device));
    const char* const text = properties ? gst_structure_get_string(properties.get(), name) : nullptr;
    return text ? text : "";
}

std::string GetId(GstDevice* device) {
    if (!g_object_class_find_property(G_OBJECT_GET_CLASS(device), "internal-name")) { // which microphones have
        return GetProperty(device, "device.path");
    }
    gchar* id = nullptr;
    g_object_get(device, "internal-name", &id, nullptr);
    const std::string result = id ? id : "";
    g_free(id);
    return result;
}

// Many desktops have a second list of all devices, through which nothing about them can be set.
void RemoveTwins(std::vector<NamedDevice>& devices) {
    std::set<std::string> ids;
    for (const NamedDevice& one : devices) {
        ids.insert(one.id);
    }
    ids.erase("");
    std::erase_if(devices, [&](const NamedDevice& one) {
        return one.id.empty() && (ids.contains(GetProperty(one.device.get(), "node.name")) ||
                                  ids.contains(GetProperty(one.device.get(), "api.v4l2.path")));
    });
}

bool IsMonitor(GstDevice* device) {
    return GetProperty(device, "device.class") == "monitor";
}

bool IsDefault(GstDevice* device) {
    const GstPointer<GstStructure> properties(gst_device_get_properties(device));
    gboolean isDefault = FALSE;
    return properties && gst_structure_get_boolean(properties.get(), "is-default", &isDefault) && isDefault;
}

// Of two cameras of one name, the second gets a number, and keeps it when the first is pulled out: it may be recording.
void GiveNames(std::vector<NamedDevice>& devices, const std::vector<NamedDevice>& before) {
    std::set<CString> taken;
    std::vector<NamedDevice*> others;
    for (NamedDevice& one : devices) {
        const auto known = std::ranges::find(before, one.id, &NamedDevice::id);
        if (!one.id.empty() && known != before.end()) {
            one.name = known->name;
            taken.insert(one.name);
        } else {
            others.push_back(&one);
        }
    }
    for (NamedDevice* const one : others) {
        const CString name = one->name;
        for (int number = 2; !taken.insert(one->name).second; ++number) {
            one->name.Format(u"%s (%d)", name, number);
        }
    }
}

// Runs all the time, so that it notices devices that come and go.
class Monitor {
public:
    explicit Monitor(const char* classes) {
        gst_init(nullptr, nullptr);
        m_monitor = gst_device_monitor_new();
        gst_device_monitor_add_filter(m_monitor, classes, nullptr);
        const GstPointer<GstBus> bus(gst_device_monitor_get_bus(m_monitor));
        gst_bus_set_sync_handler(bus.get(), OnMessage, this, nullptr);
    }

    // Without a sound server the library looks for microphones anew each time that it is asked, and never gives back
    // what it opens for that. So it is asked when something has changed, and now and then.
    std::vector<NamedDevice> GetDevices() {
        constexpr std::chrono::seconds Patience(20);
        const std::lock_guard guard(m_lock);
        const auto now = std::chrono::steady_clock::now();
        if (m_isForgotten.exchange(false) && std::exchange(m_isStarted, false)) {
            gst_device_monitor_stop(m_monitor);
            m_hasChanged = true;
        }
        if (m_hasChanged.exchange(false) || now - m_asked > Patience) {
            m_isStarted = m_isStarted || gst_device_monitor_start(m_monitor);
            m_asked = now;
            const std::vector<NamedDevice> before = std::exchange(m_devices, {});
            GList* const found = gst_device_monitor_get_devices(m_monitor);
            for (const GList* item = found; item; item = item->next) {
                GstPointer<GstDevice> device(static_cast<GstDevice*>(item->data));
                gchar* const name = gst_device_get_display_name(device.get());
                const std::string id = GetId(device.get());
                m_devices.push_back({CString::FromUtf8(name), std::move(device), id});
                g_free(name);
            }
            g_list_free(found);
            RemoveTwins(m_devices);
            std::ranges::stable_partition(m_devices,
                                          [](const NamedDevice& one) { return !IsMonitor(one.device.get()); });
            GiveNames(m_devices, before);
            std::ranges::stable_partition(m_devices, [](const NamedDevice& one) {
                return IsDefault(one.device.get()) && !IsMonitor(one.device.get());
            });
        }
        std::vector<NamedDevice> devices;
        for (const NamedDevice& one : m_devices) {
            devices.push_back({one.name, GstPointer<GstDevice>(GST_DEVICE(gst_object_ref(one.device.get()))), one.id});
        }
        return devices;
    }

    void Forget() { m_isForgotten = true; }

private:
    static GstBusSyncReply OnMessage(GstBus*, GstMessage* message, gpointer self) {
        if (GST_MESSAGE_TYPE(message) == GST_MESSAGE_DEVICE_ADDED ||
            GST_MESSAGE_TYPE(message) == GST_MESSAGE_DEVICE_REMOVED) {
            static_cast<Monitor*>(self)->m_hasChanged = true;
            PostMessage(listener, WM_DEVICECHANGE);
        }
        gst_message_unref(message);
        return GST_BUS_DROP;
    }

    GstDeviceMonitor* m_monitor = nullptr;
    std::atomic<bool> m_hasChanged = true, m_isForgotten = false;

    std::mutex m_lock; // guards what follows
    bool m_isStarted = false;
    std::chrono::steady_clock::time_point m_asked;
    std::vector<NamedDevice> m_devices;
};

Monitor& GetMonitor(CaptureKind kind) {
    static auto& cameras = *new Monitor("Video/Source");
    static auto& microphones = *new Monitor("Audio/Source");
    return kind == CaptureKind::Camera ? cameras : microphones;
}

// Some cameras name their sizes, others only the smallest and the largest.
std::vector<CameraFormat> GetFormats(GstDevice* camera) {
    const GstPointer<GstCaps> caps(gst_device_get_caps(camera));
    std::vector<CSize> sizes{{640, 480}, {720, 576}, {1280, 720}, {1920, 1080}};
    for (guint i = 0; caps && i < gst_caps_get_size(caps.get()); ++i) {
        const GstStructure* const structure = gst_caps_get_structure(caps.get(), i);
        int width = 0, height = 0;
        if (gst_structure_get_int(structure, "width", &width) && gst_structure_get_int(structure, "height", &height)) {
            sizes.push_back({width, height});
        }
    }
    std::vector<CameraFormat> formats;
    for (const CSize& size : sizes) {
        for (const double rate : {60.0, 60'000 / 1'001.0, 50.0, 30.0, 30'000 / 1'001.0, 25.0, 24.0, 15.0, 10.0, 5.0}) {
            const CameraFormat format{size, rate};
            if (caps && std::ranges::find(formats, format) == formats.end() &&
                (CanDeliver(caps.get(), RawPictures, format) || CanDeliver(caps.get(), JpegPictures, format))) {
                formats.push_back(format);
            }
        }
    }
    std::ranges::stable_sort(formats, std::greater(),
                             [](const CameraFormat& one) { return one.size.cx * one.size.cy; });
    return formats;
}

// What is not as simple stays in the library's words.
CString DescribeKind(const GstStructure& kind) {
    int width = 0, height = 0;
    GstVideoInfo info;
    const char* const format = gst_structure_get_string(&kind, "format");
    if (!format || !gst_structure_get_int(&kind, "width", &width) || !gst_structure_get_int(&kind, "height", &height) ||
        !gst_video_info_set_format(&info, gst_video_format_from_string(format), width, height)) {
        gchar* const text = gst_structure_to_string(&kind);
        const CString words = CString::FromUtf8(text);
        g_free(text);
        return words;
    }
    CString text;
    text.Format(u"%s %dx%d, %dbit", CString::FromUtf8(format), width, height,
                static_cast<int>(info.size * 8 / (static_cast<gsize>(width) * static_cast<gsize>(height))));
    return text;
}

} // namespace

GstPointer<GstCaps> MakePictureCaps(const char* kind, const CameraFormat& format) {
    const GstRate rate(format.frameRate);
    return GstPointer<GstCaps>(gst_caps_new_simple(kind, "width", G_TYPE_INT, format.size.cx, "height", G_TYPE_INT,
                                                   format.size.cy, "framerate", GST_TYPE_FRACTION, rate.numerator,
                                                   rate.denominator, nullptr));
}

bool CanDeliver(const GstCaps* caps, const char* kind, const CameraFormat& format) {
    return gst_caps_can_intersect(caps, MakePictureCaps(kind, format).get());
}

GstPointer<GstDevice> FindCaptureDevice(CaptureKind kind, const CString& name) {
    std::vector<NamedDevice> devices = GetMonitor(kind).GetDevices();
    const auto found = std::ranges::find(devices, name, &NamedDevice::name);
    return found != devices.end() ? std::move(found->device) : nullptr;
}

std::vector<CaptureDevice> GetCaptureDevices(CaptureKind kind) {
    std::vector<CaptureDevice> devices;
    for (const NamedDevice& one : GetMonitor(kind).GetDevices()) {
        devices.push_back({.name = one.name, .isLoudspeaker = IsMonitor(one.device.get())});
        if (kind == CaptureKind::Camera) {
            devices.back().formats = GetFormats(one.device.get());
            const CameraDriver driver(one.device.get());
            devices.back().inputs = driver.GetInputs();
            devices.back().standards = driver.GetStandards();
        }
    }
    return devices;
}

void ForgetMicrophones() {
    GetMonitor(CaptureKind::Microphone).Forget();
}

std::vector<CString> DescribeDelivery(CaptureKind kind, const CString& device) {
    if (kind == CaptureKind::Microphone) {
        return {u"Audio " + GetInputFormat(device)};
    }
    std::vector<CString> lines;
    const GstPointer<GstDevice> camera = FindCaptureDevice(kind, device);
    const GstPointer<GstCaps> caps(camera ? gst_device_get_caps(camera.get()) : nullptr);
    for (guint i = 0; caps && i < gst_caps_get_size(caps.get()); ++i) {
        lines.push_back(u"Video " + DescribeKind(*gst_caps_get_structure(caps.get(), i)));
    }
    return lines;
}

void NotifyOfCaptureDevices(HWND window) {
    listener = window;
}
