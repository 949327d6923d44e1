#pragma once

// Plain records that describe sound and pictures to devices and files.

#include "platform/base/Types.h"

#include <array>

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

// Four bytes that describe something in a compressed DV frame.
using DVPack = std::array<BYTE, 4>;

// What goes with the format of a DV stream. Sound has two channels in each half of a frame.
struct DVINFO {
    DVPack audioSource, audioControl;
    DVPack audioSource2, audioControl2; // of the second half
    DVPack videoSource, videoControl;
    DWORD reserved[2];
};
