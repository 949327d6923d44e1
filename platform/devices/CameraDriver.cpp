#include "platform/devices/CameraDriver.h"

#include <algorithm>
#include <fcntl.h>
#include <linux/videodev2.h>
#include <sys/ioctl.h>
#include <unistd.h>

namespace {

constexpr struct {
    const char16_t* name;
    v4l2_std_id signals;
} Standards[] = {{u"PAL", V4L2_STD_PAL}, {u"NTSC", V4L2_STD_NTSC}, {u"SECAM", V4L2_STD_SECAM}};

template<std::size_t N>
CString ReadName(const __u8 (&name)[N]) {
    return CString::FromUtf8(reinterpret_cast<const char*>(name));
}

std::vector<v4l2_input> ReadInputs(int file) {
    std::vector<v4l2_input> inputs;
    for (v4l2_input input{}; file >= 0 && ioctl(file, VIDIOC_ENUMINPUT, &input) == 0; ++input.index) {
        inputs.push_back(input);
    }
    return inputs;
}

v4l2_std_id ReadSignals(int file) {
    const std::vector<v4l2_input> inputs = ReadInputs(file);
    int current = 0;
    return !inputs.empty() && ioctl(file, VIDIOC_G_INPUT, &current) == 0 &&
                   static_cast<std::size_t>(current) < inputs.size()
               ? inputs[static_cast<std::size_t>(current)].std
               : 0;
}

std::vector<CString> ReadChoices(int file, const v4l2_queryctrl& control) {
    std::vector<CString> choices;
    for (int value = control.minimum; value <= control.maximum; ++value) {
        v4l2_querymenu choice{};
        choice.id = control.id;
        choice.index = static_cast<__u32>(value);
        const bool isThere = ioctl(file, VIDIOC_QUERYMENU, &choice) == 0;
        CString number;
        number.Format(u"%d", choice.value);
        choices.push_back(!isThere                                      ? CString()
                          : control.type == V4L2_CTRL_TYPE_INTEGER_MENU ? number
                                                                        : ReadName(choice.name));
    }
    return choices;
}

} // namespace

CameraDriver::CameraDriver(GstDevice* camera) {
    const GstPointer<GstStructure> properties(camera ? gst_device_get_properties(camera) : nullptr);
    for (const char* name : {"device.path", "api.v4l2.path"}) {
        const char* const path = properties ? gst_structure_get_string(properties.get(), name) : nullptr;
        if (path && m_file < 0) {
            m_file = open(path, O_RDWR | O_NONBLOCK | O_CLOEXEC);
        }
    }
}

CameraDriver::~CameraDriver() {
    if (m_file >= 0) {
        close(m_file);
    }
}

std::vector<CString> CameraDriver::GetInputs() const {
    std::vector<CString> names;
    for (const v4l2_input& input : ReadInputs(m_file)) {
        names.push_back(ReadName(input.name));
    }
    return names.size() > 1 ? names : std::vector<CString>();
}

bool CameraDriver::SetInput(const CString& input) const {
    const std::vector<CString> inputs = GetInputs();
    int index = static_cast<int>(std::ranges::find(inputs, input) - inputs.begin());
    return index < std::ssize(inputs) && ioctl(m_file, VIDIOC_S_INPUT, &index) == 0;
}

std::vector<CString> CameraDriver::GetStandards() const {
    std::vector<CString> names;
    const v4l2_std_id signals = ReadSignals(m_file);
    for (const auto& standard : Standards) {
        if (signals & standard.signals) {
            names.push_back(standard.name);
        }
    }
    return names.size() > 1 ? names : std::vector<CString>();
}

bool CameraDriver::SetStandard(const CString& name) const {
    const auto* const found = std::ranges::find(Standards, name, [](const auto& one) { return CString(one.name); });
    v4l2_std_id signals = found == std::end(Standards) ? 0 : ReadSignals(m_file) & found->signals;
    return signals && ioctl(m_file, VIDIOC_S_STD, &signals) == 0;
}

std::vector<CameraControl> CameraDriver::GetControls() const {
    std::vector<CameraControl> controls;
    v4l2_queryctrl found{};
    for (found.id = V4L2_CTRL_FLAG_NEXT_CTRL; m_file >= 0 && ioctl(m_file, VIDIOC_QUERYCTRL, &found) == 0;
         found.id |= V4L2_CTRL_FLAG_NEXT_CTRL) {
        const bool isMenu = found.type == V4L2_CTRL_TYPE_MENU || found.type == V4L2_CTRL_TYPE_INTEGER_MENU;
        v4l2_control current{found.id, 0};
        if ((found.flags & V4L2_CTRL_FLAG_DISABLED) || found.minimum >= found.maximum ||
            (!isMenu && found.type != V4L2_CTRL_TYPE_INTEGER && found.type != V4L2_CTRL_TYPE_BOOLEAN) ||
            ioctl(m_file, VIDIOC_G_CTRL, &current) != 0) {
            continue;
        }
        constexpr __u32 Resting = V4L2_CTRL_FLAG_INACTIVE | V4L2_CTRL_FLAG_GRABBED | V4L2_CTRL_FLAG_READ_ONLY;
        controls.push_back({.id = found.id,
                            .name = ReadName(found.name),
                            .kind = isMenu                                 ? CameraControl::Choice
                                    : found.type == V4L2_CTRL_TYPE_BOOLEAN ? CameraControl::Switch
                                                                           : CameraControl::Number,
                            .least = found.minimum,
                            .most = found.maximum,
                            .step = std::max(found.step, 1),
                            .usual = found.default_value,
                            .value = current.value,
                            .isUsable = !(found.flags & Resting),
                            .choices = isMenu ? ReadChoices(m_file, found) : std::vector<CString>()});
    }
    return controls;
}

bool CameraDriver::SetControl(std::uint32_t id, int value) const {
    v4l2_control control{id, value};
    return m_file >= 0 && ioctl(m_file, VIDIOC_S_CTRL, &control) == 0;
}

std::vector<CameraControl> GetCameraControls(const CString& camera) {
    return CameraDriver(FindCaptureDevice(CaptureKind::Camera, camera).get()).GetControls();
}

bool SetCameraControl(const CString& camera, std::uint32_t id, int value) {
    return CameraDriver(FindCaptureDevice(CaptureKind::Camera, camera).get()).SetControl(id, value);
}
