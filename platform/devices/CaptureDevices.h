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
    bool isLoudspeaker = false;             // not a microphone, but all that the computer itself plays

    friend bool operator==(const CaptureDevice&, const CaptureDevice&) = default;
};

// Any thread. The first call of a program can take a second. The microphone that the desktop's settings name comes
// first, loudspeakers last.
std::vector<CaptureDevice> GetCaptureDevices(CaptureKind kind);

// The next call looks for microphones anew: nobody is told when the sound server has begun again. Any thread.
void ForgetMicrophones();

// For logs, what it delivers: "Video YUY2 640x480, 16bit", "Audio PCM 48000Hz, 16 bit, 2 channels".
std::vector<CString> DescribeDelivery(CaptureKind kind, const CString& device);

// The window gets WM_DEVICECHANGE when one comes or goes. One window at a time; null: none.
void NotifyOfCaptureDevices(HWND window);
