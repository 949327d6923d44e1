#pragma once

// Times as people read and type them. Every text reads back as the time that it shows.

#include "engine/foundation/TimeBase.h"
#include "platform/base/String.h"

namespace OrvanAV {

// Hours, minutes and seconds: "0:01:02.50". With decimals below 0, as many as are needed.
CString FormatTPos(CTPos position, int decimals);

// For fields and labels. Those that read take parts too: "5", "1:30", "2.5s", and commas for points.
namespace UI {

CString TPosToString(CTPos position, int decimals);        // as FormatTPos
CTPos StringToTPos(const CString& text, bool& understood); // 0 for what it cannot read

CString FormatTime(CTPos position); // to the millisecond
CTPos UnformatTime(const CString& text);

// The second, and the frame within it: "0:01:02/12". At rates like 29.97 some seconds have a frame less than others, so
// this never drifts from the clock. A time between two frames shows the one that is seen then, or the nearest.
CString FormatTimeAndFrames(CTPos position, CTDur frame, bool nearest = false);
CTPos UnformatTimeAndFrames(const CString& text, CTDur frame);

// Frames or samples, counted from the start.
CString FormatFrames(CTPos position, CTDur frame, bool nearest = false);
CTPos UnformatFrames(const CString& text, CTDur frame);

} // namespace UI
} // namespace OrvanAV
