#pragma once

#include "platform/base/CmdTarget.h"

#include <memory>
#include <vector>

class BurnUIMainFrame;

// What handles the designer's commands, in the order in which the frame asks: those of the pages and of the whole
// design, then those of the galleries.
std::vector<std::unique_ptr<CCmdTarget>> MakeCommandTargets(BurnUIMainFrame& frame);
