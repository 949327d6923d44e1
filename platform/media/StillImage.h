#pragma once

// Pictures that do not move.

#include "platform/media/DecodedPicture.h"
#include "platform/media/PictureMemory.h"

#include <atomic>

class CString;

// The picture, turned upright as the camera noted. Null, and a reason fit to show, when it cannot be read.
std::shared_ptr<const DecodedPicture> ReadStillImage(const CString& path, const std::atomic<bool>& stop,
                                                     CString& reason, PictureMemory memory = nullptr);

// Reads the whole file, so that whoever decodes it next finds it in memory. False: its drive gives errors.
bool IsOnWorkingDrive(const CString& path);

// Of a film, by so many quarter turns clockwise: see MediaStreamFacts. Null when there is no memory.
std::shared_ptr<const DecodedPicture> Turn(const DecodedPicture& picture, int quarterTurns);
