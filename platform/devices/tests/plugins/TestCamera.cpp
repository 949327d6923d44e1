// A plug-in that connects a camera whose pictures are all green. It lists it twice, and a microphone of the sound
// server once more, as desktops do.

#include <gst/gst.h>

namespace {

// --- The camera ---
struct Camera {
    GstDevice base;
};
struct CameraClass {
    GstDeviceClass base;
};
G_DEFINE_TYPE(Camera, camera, GST_TYPE_DEVICE)

GstElement* CreateElement(GstDevice*, const gchar*) {
    return gst_parse_bin_from_description("videotestsrc is-live=true pattern=solid-color foreground-color=0xFF00FF00",
                                          TRUE, nullptr);
}
void camera_class_init(CameraClass* type) {
    type->base.create_element = CreateElement;
}
void camera_init(Camera*) {}

// --- Who knows of it ---
struct Cameras {
    GstDeviceProvider base;
};
struct CamerasClass {
    GstDeviceProviderClass base;
};
G_DEFINE_TYPE(Cameras, cameras, GST_TYPE_DEVICE_PROVIDER)

GList* Probe(GstDeviceProvider*) {
    GstCaps* const caps = gst_caps_from_string("video/x-raw,format=YUY2,width=640,height=480,framerate={30/1,15/1};"
                                               "video/x-raw,format=YUY2,width=1280,height=720,framerate=10/1");
    constexpr struct {
        const char *kind, *property, *id;
    } Devices[] = {{"Video/Source", "device.path", "/dev/null"}, // a test may answer for the driver
                   {"Video/Source", "api.v4l2.path", "/dev/null"},
                   {"Audio/Source", "node.name", "one"}};
    GList* devices = nullptr;
    for (const auto& [kind, property, id] : Devices) {
        GstStructure* const properties = gst_structure_new("properties", property, G_TYPE_STRING, id, nullptr);
        devices = g_list_append(devices, g_object_new(camera_get_type(), "display-name", "Test Camera", "device-class",
                                                      kind, "caps", caps, "properties", properties, nullptr));
        gst_structure_free(properties);
    }
    gst_caps_unref(caps);
    return devices;
}
void cameras_class_init(CamerasClass* type) {
    type->base.probe = Probe;
    gst_device_provider_class_set_static_metadata(&type->base, "Test cameras", "Source/Audio/Video", "One camera",
                                                  "Tests");
}
void cameras_init(Cameras*) {}

gboolean Load(GstPlugin* plugin) {
    return gst_device_provider_register(plugin, "testcameras", GST_RANK_PRIMARY, cameras_get_type());
}

} // namespace

#define PACKAGE "test-camera"
GST_PLUGIN_DEFINE(GST_VERSION_MAJOR, GST_VERSION_MINOR, testcamera, "A camera for tests", Load, "1.0", "LGPL", PACKAGE,
                  "https://example.org")
