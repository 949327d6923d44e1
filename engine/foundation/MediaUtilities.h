#pragma once

// Small things that the program asks about media before it opens them.

#include "platform/base/String.h"

namespace OrvanAV {

// Memory for frames, in megabytes: what the user may choose, and what a choice means for the readers of media.
void GetVideoCacheLimits(int& minimum, int& maximum, int& standard);
void GetVideoCacheSizes(int cacheSize, int& large, int& small);

// The one limit for open files, photos that are decoded, and large ones that are kept: each of these may take a third
// of the memory that would be free without it. `held`: the bytes that it takes now.
std::size_t GetMemoryLimit(std::size_t held);

// A format of sound in one text: bits per second, samples per second, bits per sample, channels.
CString PackAudioFormatString(int bitRate, int sampleRate, int bitsPerSample, int channelCount);
// What is missing becomes 0.
void UnpackAudioFormatString(const CString& text, int& bitRate, int& sampleRate, int& bitsPerSample, int& channelCount);

// Whether a file is an AVI with picture and sound in one DV stream.
bool IsFileDVType1(const CString& path);

} // namespace OrvanAV
