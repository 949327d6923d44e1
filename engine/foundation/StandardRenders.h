#pragma once

// The pictures that discs and other fixed media ask for.

#include "platform/base/Rect.h"

namespace OrvanAV {

struct tagVideoRender {
    std::int32_t width;
    std::int32_t height;
    double frameRate;
    double pixelAspect; // a pixel's width over its height
};

enum OrvanAnalogVideoStandardOutput : std::int32_t { VideoStandard_PAL, VideoStandard_SECAM, VideoStandard_NTSC };

enum OrvanOutputMediaId : std::int32_t { // "Wide": 16:9
    OutputMedia_VCD,
    OutputMedia_VCDWide,
    OutputMedia_SVCD,
    OutputMedia_SVCDWide,
    OutputMedia_DVD,
    OutputMedia_DVDWide,
    OutputMedia_DV,
    OutputMedia_DVWide,
    OutputMedia_HD720,
    OutputMedia_HD1080
};

// Null for a standard or medium that does not exist.
const tagVideoRender* GetStandardVideoRender(OrvanAnalogVideoStandardOutput standard, OrvanOutputMediaId medium);
// A pixel's width over its height, of a picture with the shape x:y. Fixed for the sizes of the standards, whose
// pictures are a little wider than what is shown; 1 when anything is 0.
double GetPixelAspectRatio(int x, int y, int width, int height);
bool CompareSizes(double pixelAspect, const CSize& size, OrvanAnalogVideoStandardOutput standard,
                  OrvanOutputMediaId medium);

} // namespace OrvanAV
