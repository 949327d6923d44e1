#pragma once

// Renders what takes long in parts of the open film, while the user waits; from then on it plays smoothly.

#include "engine/foundation/TimeRange.h"

#include <vector>

// False: there was nothing to render, or the user has thought better of it.
bool PreRender(const std::vector<OrvanAV::CTRange>& ranges);
void PreRenderAfterEdit(); // when the user wants that: what the last edit has left to render
