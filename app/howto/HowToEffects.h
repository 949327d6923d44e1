#pragma once

// The video effects that a step of the How-To pages can add, each with a few looks of its own: "OldFilm Sepia".

#include "platform/base/String.h"

#include <memory>

namespace Timeline {
class CVideoEffect2;
}

// Null: no effect has this name. One without such a look is made all the same, and `hasLook` becomes false.
std::unique_ptr<Timeline::CVideoEffect2> MakeHowToEffect(const CString& name, const CString& look, bool& hasLook);
