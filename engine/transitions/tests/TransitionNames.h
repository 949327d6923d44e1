#pragma once

// All transitions, for tests and benchmarks.

#include "engine/video/tests/Scene.h"

namespace OrvanAV {

inline constexpr const char* TransitionNames[] = {
    "XFade",  "LinearWipe", "ClockWipe", "Iris",       "BlurFade",     "Push",         "Slide",        "Squeeze",
    "Spin",   "CrossZoom",  "Spiral",    "ColourFade", "RandomBlocks", "SpiralBlocks", "ZigZagBlocks", "CheckerBoard",
    "Blinds", "Bands",      "3DBlinds",  "3DSwap",     "FlyInOut",     "Flip",         "PageRoll"};

inline Kernel::CPtr<CCompositorParams> CreateTransition(const std::string& name) {
    return dynamic_cast<CCompositorParams*>(
        Dynamic::CFactoryMap::Instance()->CreateObject("class OrvanAV::Compositors::C" + name + "Params"));
}

} // namespace OrvanAV
