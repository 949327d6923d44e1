#pragma once

// All animators, for tests and benchmarks.

#include "engine/text/TextAnimatorParams.h"

namespace OrvanAV {

inline constexpr const char* AnimatorNames[] = {
    "Fly",    "ZoomFade", "Slide", "Spin",       "Spiral", "Spring", "Explode",          "Rain", "Type", "PopUp",
    "Blinds", "Ghost",    "Blur",  "MotionBlur", "Glow",   "Scroll", "ScrollPerspective"};

inline Kernel::CPtr<Animators::CTextAnimatorParams> CreateAnimator(const std::string& name) {
    return dynamic_cast<Animators::CTextAnimatorParams*>(
        Dynamic::CFactoryMap::Instance()->CreateObject("class OrvanAV::Animators::CText" + name + "Params"));
}

} // namespace OrvanAV
