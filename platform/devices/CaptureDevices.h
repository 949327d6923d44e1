#pragma once

// The cameras and microphones of this machine. User-interface thread, if nothing else is said.

#include "platform/base/Rect.h"
#include "platform/base/String.h"

#include <vector>

enum class CaptureKind { Camera, Microphone };

struct CameraFormat {
    CSize size;
    double frameRate = 0;

    friend bool operator==(const CameraFormat&, const CameraFormat&) = default;
};

struct CaptureDevice {
    CString name;                           // no other has it: the second of two alike is "Camera (2)"
    std::vector<CameraFormat> formats = {}; // of a camera, the largest first
    std::vector<CString> inputs = {};       // likewise: "S-Video", "Composite"; empty when there is no choice
    std::vector<CString> standards = {};    // likewise: "PAL", "NTSC"
};

// Any thread. The first call of a program can take a second. Devices that record what the computer itself plays come
// last.
std::vector<CaptureDevice> GetCaptureDevices(CaptureKind kind);

// The window gets WM_DEVICECHANGE when one comes or goes. One window at a time; null: none.
void NotifyOfCaptureDevices(HWND window);
