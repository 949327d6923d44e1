#pragma once

#include "engine/foundation/StreamInfo.h"

namespace OrvanAV {

struct CMineOptions {
    std::int32_t dvDecoder = 3;
    MinerType mpegMiner = MinerType_Mpeg; // for descriptions of streams that are made from now on
    MinerType avchdMiner = MinerType_Mpeg;
    bool isExact = false;              // while a film is exported
    bool isAwaited = true;             // by somebody; or else all others read first
    std::int32_t largeVideoCache = 40; // megabytes
    std::int32_t smallVideoCache = 40;
};

} // namespace OrvanAV
