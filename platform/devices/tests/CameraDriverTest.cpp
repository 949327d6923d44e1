#include "platform/devices/CameraDriver.h"
#include "platform/devices/CameraControls.h"

#include <cstdarg>
#include <cstring>
#include <filesystem>
#include <gtest/gtest.h>
#include <linux/videodev2.h>
#include <sys/ioctl.h>
#include <sys/syscall.h>
#include <unistd.h>

namespace {

// Answers for the driver of the test camera: a capture card for two parts of the world, whose exposure rests while it
// is chosen by the camera.
struct MadeUpDriver {
    int input = 0;
    v4l2_std_id signals = V4L2_STD_PAL;
    int brightness = 100, isAutomatic = 1, exposure = 5;

    int* FindValue(__u32 id) {
        return id == V4L2_CID_BRIGHTNESS          ? &brightness
               : id == V4L2_CID_EXPOSURE_AUTO     ? &isAutomatic
               : id == V4L2_CID_EXPOSURE_ABSOLUTE ? &exposure
                                                  : nullptr;
    }
    bool Answer(unsigned long request, void* data) {
        switch (request) {
        case VIDIOC_ENUMINPUT: {
            auto& asked = *static_cast<v4l2_input*>(data);
            std::strcpy(reinterpret_cast<char*>(asked.name), asked.index == 0 ? "Composite" : "S-Video");
            asked.std = V4L2_STD_PAL | V4L2_STD_NTSC;
            return asked.index < 2;
        }
        case VIDIOC_G_INPUT:
            *static_cast<int*>(data) = input;
            return true;
        case VIDIOC_S_INPUT:
            input = *static_cast<int*>(data);
            return true;
        case VIDIOC_S_STD:
            signals = *static_cast<v4l2_std_id*>(data);
            return true;
        case VIDIOC_QUERYCTRL:
            return Describe(*static_cast<v4l2_queryctrl*>(data));
        case VIDIOC_QUERYMENU: {
            auto& asked = *static_cast<v4l2_querymenu*>(data);
            std::strcpy(reinterpret_cast<char*>(asked.name), asked.index == 0 ? "Auto" : "Manual");
            return asked.index != 2; // a gap
        }
        case VIDIOC_G_CTRL:
        case VIDIOC_S_CTRL: {
            auto& asked = *static_cast<v4l2_control*>(data);
            int* const value = FindValue(asked.id);
            if (value) {
                (request == VIDIOC_G_CTRL ? asked.value : *value) = request == VIDIOC_G_CTRL ? *value : asked.value;
            }
            return value;
        }
        default:
            return false;
        }
    }
    bool Describe(v4l2_queryctrl& asked) const {
        const __u32 before = asked.id & ~V4L2_CTRL_FLAG_NEXT_CTRL;
        const auto tell = [&](__u32 id, __u32 type, const char* name, int most, int usual, __u32 flags) {
            asked = {};
            asked.id = id;
            asked.type = type;
            asked.maximum = most;
            asked.step = 1;
            asked.default_value = usual;
            asked.flags = flags;
            std::strcpy(reinterpret_cast<char*>(asked.name), name);
            return true;
        };
        if (before < V4L2_CID_BRIGHTNESS) {
            return tell(V4L2_CID_BRIGHTNESS, V4L2_CTRL_TYPE_INTEGER, "Brightness", 255, 128, 0);
        }
        if (before < V4L2_CID_EXPOSURE_AUTO) {
            return tell(V4L2_CID_EXPOSURE_AUTO, V4L2_CTRL_TYPE_MENU, "Auto Exposure", 3, 0, 0);
        }
        return before < V4L2_CID_EXPOSURE_ABSOLUTE &&
               tell(V4L2_CID_EXPOSURE_ABSOLUTE, V4L2_CTRL_TYPE_INTEGER, "Exposure Time", 100, 10,
                    isAutomatic ? V4L2_CTRL_FLAG_INACTIVE : 0);
    }
};

MadeUpDriver* driver = nullptr;

class CameraDriverTest : public testing::Test {
protected:
    CameraDriverTest() {
        const std::filesystem::path program = std::filesystem::read_symlink("/proc/self/exe");
        setenv("GST_PLUGIN_PATH", (program.parent_path() / "test-devices").c_str(), 1);
        setenv("GST_REGISTRY", "registry.bin", 1);
        driver = &m_driver;
    }
    ~CameraDriverTest() override { driver = nullptr; }

    MadeUpDriver m_driver;
};

} // namespace

// Called by our library, too, since programs come before the system's own.
extern "C" int ioctl(int file, unsigned long request, ...) noexcept {
    va_list arguments;
    va_start(arguments, request);
    void* const data = va_arg(arguments, void*);
    va_end(arguments);
    const bool isForDriver = driver && _IOC_TYPE(request) == 'V';
    return !isForDriver                    ? static_cast<int>(syscall(SYS_ioctl, file, request, data))
           : driver->Answer(request, data) ? 0
                                           : -1;
}

TEST_F(CameraDriverTest, ListsAndChangesWhatTheCameraHas) {
    const CString camera = GetCaptureDevices(CaptureKind::Camera).front().name;
    std::vector<CameraControl> controls = GetCameraControls(camera);
    ASSERT_EQ(controls.size(), 3u);
    EXPECT_EQ(controls[0].name, u"Brightness");
    EXPECT_EQ(controls[0].value, 100);
    EXPECT_EQ(controls[0].usual, 128);
    EXPECT_EQ(controls[1].choices, (std::vector<CString>{u"Auto", u"Manual", u"", u"Manual"}));
    EXPECT_FALSE(controls[2].isUsable);
    EXPECT_TRUE(SetCameraControl(camera, controls[1].id, 0));
    EXPECT_TRUE(SetCameraControl(camera, controls[2].id, 42));
    controls = GetCameraControls(camera);
    EXPECT_TRUE(controls[2].isUsable);
    EXPECT_EQ(controls[2].value, 42);
    EXPECT_TRUE(GetCameraControls(u"another one").empty());
}

TEST_F(CameraDriverTest, ChoosesTheInputAndTheStandard) {
    const CaptureDevice camera = GetCaptureDevices(CaptureKind::Camera).front();
    EXPECT_EQ(camera.inputs, (std::vector<CString>{u"Composite", u"S-Video"}));
    EXPECT_EQ(camera.standards, (std::vector<CString>{u"PAL", u"NTSC"}));
    const CameraDriver card(FindCaptureDevice(CaptureKind::Camera, camera.name).get());
    EXPECT_TRUE(card.SetInput(u"S-Video"));
    EXPECT_TRUE(card.SetStandard(u"NTSC"));
    EXPECT_FALSE(card.SetStandard(u"SECAM"));
    EXPECT_EQ(m_driver.input, 1);
    EXPECT_EQ(m_driver.signals, V4L2_STD_NTSC);
}
