#pragma once

// Inside this folder: what the driver of a camera or a capture card is asked for without the library that records,
// since it holds from one recording to the next. Capture cards have several sockets, and the signals of several parts
// of the world.

#include "platform/devices/CameraControls.h"
#include "platform/devices/GstPointers.h"

class CameraDriver {
public:
    explicit CameraDriver(GstDevice* camera); // null, and one without a driver: it has nothing of all this
    ~CameraDriver();
    CameraDriver(const CameraDriver&) = delete;

    std::vector<CString> GetInputs() const;    // empty when there is no choice
    std::vector<CString> GetStandards() const; // "PAL", "NTSC", "SECAM": likewise, of the present input
    bool SetInput(const CString& input) const;
    bool SetStandard(const CString& standard) const;

    std::vector<CameraControl> GetControls() const;
    bool SetControl(std::uint32_t id, int value) const;

private:
    int m_file = -1;
};
