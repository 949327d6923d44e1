#pragma once

// Plain records that describe sound and pictures to devices and files.

#include "platform/base/Types.h"

struct WAVEFORMATEX {
    static constexpr WORD Pcm = 1;

    WORD wFormatTag = Pcm;
    WORD nChannels = 0;
    DWORD nSamplesPerSec = 0;
    DWORD nAvgBytesPerSec = 0;
    WORD nBlockAlign = 0; // bytes of one sample of all channels
    WORD wBitsPerSample = 0;
    WORD cbSize = 0;
};
