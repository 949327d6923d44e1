#include "platform/devices/CameraInputs.h"

#include <algorithm>
#include <fcntl.h>
#include <linux/videodev2.h>
#include <sys/ioctl.h>
#include <unistd.h>

namespace {

class Driver {
public:
    explicit Driver(GstDevice* camera) {
        const GstPointer<GstStructure> properties(gst_device_get_properties(camera));
        for (const char* name : {"device.path", "api.v4l2.path"}) {
            const char* const path = properties ? gst_structure_get_string(properties.get(), name) : nullptr;
            if (path && m_file < 0) {
                m_file = open(path, O_RDWR | O_NONBLOCK | O_CLOEXEC);
            }
        }
    }
    ~Driver() {
        if (m_file >= 0) {
            close(m_file);
        }
    }
    Driver(const Driver&) = delete;

    std::vector<CString> GetInputs() const {
        std::vector<CString> names;
        for (v4l2_input input{}; m_file >= 0 && ioctl(m_file, VIDIOC_ENUMINPUT, &input) == 0; ++input.index) {
            names.push_back(CString::FromUtf8(reinterpret_cast<const char*>(input.name)));
        }
        return names;
    }
    bool SetInput(int index) const { return ioctl(m_file, VIDIOC_S_INPUT, &index) == 0; }

private:
    int m_file = -1;
};

} // namespace

std::vector<CString> GetCameraInputs(GstDevice* camera) {
    std::vector<CString> inputs = Driver(camera).GetInputs();
    return inputs.size() > 1 ? inputs : std::vector<CString>();
}

bool SetCameraInput(GstDevice* camera, const CString& input) {
    const Driver driver(camera);
    const std::vector<CString> inputs = driver.GetInputs();
    const auto found = std::ranges::find(inputs, input);
    return found != inputs.end() && driver.SetInput(static_cast<int>(found - inputs.begin()));
}
