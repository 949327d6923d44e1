#pragma once

// How well and how fast a film is rendered.

#include "engine/foundation/StreamInfo.h"
#include "platform/raster/RasterTypes.h"

namespace OrvanAV {

struct CAVQuality {
    struct Audio {
        bool useProxies = true;
    };
    // The limits are the costliest methods that are used, whatever a clip asks for.
    struct Video {
        ResampleOption::Type transformQuality = ResampleOption::CubicTaylor;
        int compositorValue = 2;
        int fieldShift = 1; // how lines between those of a field are made: 0 copied, 1 linear, 2 cubic, 3 sharp cubic
        bool fieldRendering = false; // each field of an interlaced film shows its own instant
        int deInterlaceLimit = -1;
        int frameBlendLimit = 1;
        bool useProxies = true;
    };
    Audio audio;
    Video video;
};

// From 0, the fastest, to 5. Other levels change nothing.
void InitQuality(CAVQuality& quality, int level);

struct CVideoRenderOptions {
    Field omittedField = WholeFrame; // that is not made; WholeFrame: both are
    bool fixedScale = false;
    int resolution = 96; // in 96ths of the full one
    bool useResultCache = true;
    int gpuMode = 3;
    bool useSeveralThreads = true;
};

// Where pictures and sound are played.
struct CPreviewOptions {
    enum DisplayMode : int { Unset = -1, Window = 0, DVDevice = 3, WindowAndDVDevice = 4 }; // all others: nowhere

    DisplayMode displayMode = Unset;
    int audioMode = -1;   // 1: the sound goes to the DV device
    int outputOffset = 0; // milliseconds by which that device is late
    int dvFormat = 0;

    friend bool operator==(const CPreviewOptions&, const CPreviewOptions&) = default;
};

} // namespace OrvanAV
