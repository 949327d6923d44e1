#pragma once

// Inside this folder: AVI files with one stream of DV frames that have their sound in them. The media library writes
// them as if they were pictures alone; only the stream's header has to say otherwise.

#include "platform/media/MediaTypes.h"

#include <span>

DVINFO ReadDVInfo(std::span<const BYTE> frame);
int ReadSampleRate(std::span<const BYTE> frame);                    // 0: it says nothing of sound
void MakeAviOfType1(std::span<BYTE> beginning, const DVINFO& info); // of the file; nothing in it moves
