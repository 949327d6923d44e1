#include "platform/devices/CaptureDevices.h"

#include "platform/base/Messages.h"
#include "platform/base/WindowMessages.h"
#include "platform/devices/CameraInputs.h"

#include <algorithm>
#include <atomic>

namespace {

std::atomic<HWND> listener = nullptr;

GstBusSyncReply OnMonitorMessage(GstBus*, GstMessage* message, gpointer) {
    if (GST_MESSAGE_TYPE(message) == GST_MESSAGE_DEVICE_ADDED ||
        GST_MESSAGE_TYPE(message) == GST_MESSAGE_DEVICE_REMOVED) {
        PostMessage(listener, WM_DEVICECHANGE);
    }
    gst_message_unref(message);
    return GST_BUS_DROP;
}

// Watches until the process ends: only one that runs knows what has come and gone.
GstDeviceMonitor* GetMonitor(CaptureKind kind) {
    const auto start = [](const char* classes) {
        gst_init(nullptr, nullptr);
        GstDeviceMonitor* const monitor = gst_device_monitor_new();
        gst_device_monitor_add_filter(monitor, classes, nullptr);
        const GstPointer<GstBus> bus(gst_device_monitor_get_bus(monitor));
        gst_bus_set_sync_handler(bus.get(), OnMonitorMessage, nullptr, nullptr);
        gst_device_monitor_start(monitor); // without a sound server there are no microphones
        return monitor;
    };
    static GstDeviceMonitor* const monitors[] = {start("Video/Source"), start("Audio/Source")};
    return monitors[kind == CaptureKind::Microphone];
}

bool IsMonitor(GstDevice* device) {
    const GstPointer<GstStructure> properties(gst_device_get_properties(device));
    const char* const kind = properties ? gst_structure_get_string(properties.get(), "device.class") : nullptr;
    return kind && std::string_view(kind) == "monitor";
}

struct NamedDevice {
    CString name;
    GstPointer<GstDevice> device;
};

std::vector<NamedDevice> GetNamedDevices(CaptureKind kind) {
    std::vector<NamedDevice> devices;
    GList* const found = gst_device_monitor_get_devices(GetMonitor(kind));
    for (const GList* item = found; item; item = item->next) {
        auto* const device = static_cast<GstDevice*>(item->data);
        gchar* const name = gst_device_get_display_name(device);
        devices.push_back({CString::FromUtf8(name), GstPointer<GstDevice>(device)});
        g_free(name);
    }
    g_list_free(found);
    std::ranges::stable_partition(devices, [](const NamedDevice& one) { return !IsMonitor(one.device.get()); });
    for (auto one = devices.begin(); one != devices.end(); ++one) {
        const CString name = one->name;
        const auto isTaken = [&](const NamedDevice& other) { return other.name == one->name; };
        for (int number = 2; std::any_of(devices.begin(), one, isTaken); ++number) {
            one->name.Format(u"%s (%d)", name, number);
        }
    }
    return devices;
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
    std::vector<NamedDevice> devices = GetNamedDevices(kind);
    const auto found = std::ranges::find(devices, name, &NamedDevice::name);
    return found != devices.end() ? std::move(found->device) : nullptr;
}

std::vector<CaptureDevice> GetCaptureDevices(CaptureKind kind) {
    std::vector<CaptureDevice> devices;
    for (const NamedDevice& one : GetNamedDevices(kind)) {
        devices.push_back({one.name});
        if (kind == CaptureKind::Camera) {
            devices.back().formats = GetFormats(one.device.get());
            devices.back().inputs = GetCameraInputs(one.device.get());
        }
    }
    return devices;
}

void NotifyOfCaptureDevices(HWND window) {
    listener = window;
}
