#pragma once

// All that a camera lets people set: brightness, exposure, focus, the frequency of the lamps. Each has a list of its
// own. It can be changed while the camera records.

#include "platform/base/String.h"

#include <cstdint>
#include <vector>

struct CameraControl {
    enum Kind { Number, Switch, Choice };

    std::uint32_t id;
    CString name; // as the driver calls it: "White Balance Temperature"
    Kind kind;
    int least, most, step;
    int usual; // as the camera leaves the factory
    int value;
    bool isUsable;                     // many rest while the camera decides by itself
    std::vector<CString> choices = {}; // by their values, from the least on; empty where there is none
};

std::vector<CameraControl> GetCameraControls(const CString& camera); // empty: it has none
bool SetCameraControl(const CString& camera, std::uint32_t id, int value);
