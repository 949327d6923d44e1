#pragma once

// How large an MPEG file becomes, and which bit rate fills a disc. Sizes are bytes, rates bits a second. A template can
// be asked by way of ReadTemplate.

#include "engine/foundation/TimeBase.h"
#include "engine/templates/GraphOptions.h"

namespace OrvanAV {

void GetDVDBitRateLimits(double& min, double& max); // of the pictures

// 0 when no sound is exported, unless that is ignored.
double GetEffectiveMpegAudioBitRate(const CGraphOptions& options, bool ignoreExportFlag);

ULONGLONG EstimateMpegExportSize(double videoBitRate, double audioBitRate, double seconds);
// A negative rate stands for that of the options.
ULONGLONG EstimateMpegExportSize(const CGraphOptions& options, CTDur duration, bool withAudio, bool withVideo,
                                 double videoBitRate, bool ignoreExportFlags);

// Within what the disc allows, in whole thousands. 0 without pictures or duration.
double EstimateMpegExportVideoBitRate(ULONGLONG size, const CGraphOptions& options, CTDur duration, bool withAudio);

} // namespace OrvanAV
