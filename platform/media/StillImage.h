#pragma once

// Pictures that do not move.

#include "platform/media/DecodedPicture.h"
#include "platform/media/PictureMemory.h"

#include <atomic>

class AvInput;
class CString;
struct AVStream;

// The picture, turned upright as the camera noted. Null, and a reason fit to show, when it cannot be read. Memory that
// is given must be clear: of a damaged file only a part may be filled in.
std::shared_ptr<const DecodedPicture> ReadStillImage(const CString& path, const std::atomic<bool>& stop,
                                                     CString& reason, PictureMemory memory = nullptr);

// Reads the whole file, so that whoever decodes it next finds it in memory. False: its drive gives errors.
bool IsOnWorkingDrive(const CString& path);

// Of a film, by so many quarter turns clockwise: see MediaStreamFacts. Null when there is no memory.
std::shared_ptr<const DecodedPicture> Turn(const DecodedPicture& picture, int quarterTurns);

// Inside this folder: does ReadStillImage exchange the width and height that the file names?
bool LiesOnItsSide(AvInput& input, const AVStream& stream);
