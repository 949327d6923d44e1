#pragma once

// The film as a row of pictures with captions, which can be shown in the place of the timeline. There is no storyboard
// yet: it is never shown, and so has nothing to answer or to do.

#include "engine/foundation/TimeBase.h"

namespace Timeline {
class CDrawSource;
class CSource;
} // namespace Timeline

inline bool IsStoryboardMode() {
    return false;
}

namespace Storyboard {

// The clip itself, if it is a title that stands under one of the pictures.
inline Timeline::CDrawSource* AsCaption(Timeline::CSource&) {
    return nullptr;
}
inline void SetCaptionDuration(Timeline::CDrawSource&, OrvanAV::CTDur) {} // 0: that of its picture
inline void SetSelectedDuration(OrvanAV::CTDur) {}

} // namespace Storyboard
