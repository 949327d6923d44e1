#pragma once

// With what edits measure.

#include "engine/foundation/PictureUtilities.h"
#include "engine/foundation/TimeRange.h"

namespace FilmTimes {

using OrvanAV::CTDur, OrvanAV::CTPos, OrvanAV::CTRange;

constexpr CTDur Little = OrvanAV::TicksPerSecond / 100'000; // what rounding leaves

CTDur GetFrame();
CTDur GetHalfFrame(); // and a little

CTPos AlignToFrames(CTPos position, OrvanAV::QuantizeType type = OrvanAV::Quantize_Nearest); // if the user wants that
// The same for what an edit has calculated. After half a frame the next clip begins too early rather than too late: an
// interlaced picture would be half black.
CTPos ToFrame(CTPos position, OrvanAV::QuantizeType type = OrvanAV::Quantize_NearestDown);

bool IsOnFrame(CTPos position); // or the user does not want that

CTDur GetShared(const CTRange& a, const CTRange& b); // below 0: their distance

} // namespace FilmTimes
