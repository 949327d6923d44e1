#pragma once

// Inside this folder: TIFF pictures of the kinds that the media library shows wrongly, or not at all.

#include "platform/media/DecodedPicture.h"

#include <optional>

class CString;

struct TiffFacts {
    CSize size;          // as it is stored
    int orientation = 1; // as in Orientation.h
    bool hasAlpha = false;
};

// None for other files, and for those that the media library reads well.
std::optional<TiffFacts> DescribeTiffImage(const CString& path);
// More than its bytes can hold, as damaged ones do. Their reader would take all memory.
bool ClaimsTooManyPixels(const CString& path);
std::shared_ptr<const DecodedPicture> ReadTiffImage(const CString& path); // as it is stored; null when it is damaged
