#include "engine/playback/AudioDevice.h"

namespace OrvanAV {

namespace {

// Takes no sound, so that no time passes.
class NoDevice : public CAudioDevice {
public:
    bool Open(const CPCMFormat&) override { return false; }
    bool IsOpen() const override { return false; }
    bool Render(CAudioFrame*, HANDLE) override { return false; }
    bool Pause() override { return true; }
    bool IsPause() const override { return false; }
    bool Resume() override { return true; }
    bool Flush() override { return false; }
    const CPCMFormat& GetFormat() const override { return m_format; }

private:
    const CPCMFormat m_format;
};

Kernel::CPtr<CAudioDevice> CreateUsualDevice() {
    return new NoDevice;
}

auto* createDevice = &CreateUsualDevice;

} // namespace

Kernel::CPtr<CAudioDevice> CreateAudioDevice() {
    return createDevice();
}

void SetAudioDeviceFactory(Kernel::CPtr<CAudioDevice> (*factory)()) {
    createDevice = factory ? factory : &CreateUsualDevice;
}

} // namespace OrvanAV
