#pragma once

// The envelopes that come with the program. Their keys are tied to the ends of the clip that they are dropped on, so
// they suit one of any length.

#include "app/panes/GalleryFile.h"

std::vector<Preset> CreateOpacityPresets();
std::vector<Preset> CreateVolumePresets();
std::vector<Preset> CreatePanPresets();
std::vector<Preset> CreateCropPresets();
std::vector<Preset> CreateMotionPresets();
