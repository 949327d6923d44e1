#pragma once

// Sound output: buffers of samples are played in the order in which they were written, and handed back when they are
// done. How many samples have been heard is the clock of everything that plays.

#include "platform/media/MediaTypes.h"

using HWAVEOUT = struct WaveOutDevice*;
using MMRESULT = UINT;

inline constexpr MMRESULT MMSYSERR_NOERROR = 0;
inline constexpr MMRESULT MMSYSERR_ERROR = 1;
inline constexpr MMRESULT MMSYSERR_BADDEVICEID = 2;
inline constexpr MMRESULT WAVERR_BADFORMAT = 32;
inline constexpr MMRESULT WAVERR_STILLPLAYING = 33;
inline constexpr UINT WAVE_MAPPER = 0xFFFFFFFF; // the user's usual device; all other numbers mean the same
inline constexpr UINT WOM_DONE = 0x3BD;

struct WAVEHDR {
    std::int16_t* lpData = nullptr;
    DWORD dwBufferLength = 0; // bytes
    DWORD_PTR dwUser = 0;
};

// Called once for each buffer that is done, in order, on the device's thread or inside waveOutReset. It must return
// soon and call none of the functions below.
using WaveOutProcedure = void (*)(HWAVEOUT device, UINT message, DWORD_PTR user, WAVEHDR* header);

UINT waveOutGetNumDevs(); // 0: there is nothing that could play
// The window gets WM_DEVICECHANGE when a device comes or goes. One window at a time; null: none.
void waveOutNotifyOfDevices(HWND window);
// 16-bit samples only.
MMRESULT waveOutOpen(HWAVEOUT* device, UINT id, const WAVEFORMATEX& format, WaveOutProcedure procedure, DWORD_PTR user);
MMRESULT waveOutWrite(HWAVEOUT device, WAVEHDR* header); // the buffer belongs to the device until it is done
MMRESULT waveOutPause(HWAVEOUT device);                  // what is on its way to the loudspeaker is still heard
MMRESULT waveOutRestart(HWAVEOUT device);
MMRESULT waveOutReset(HWAVEOUT device);    // all buffers are done, the position is 0, and it is not paused
DWORD waveOutGetPosition(HWAVEOUT device); // samples heard since open or reset; any thread, at any time
MMRESULT waveOutClose(HWAVEOUT device);    // refused while buffers are queued
