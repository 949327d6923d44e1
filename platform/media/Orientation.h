#pragma once

// How a camera was held: photos note it instead of turning their pixels.

#include <cstdint>
#include <span>

// From the whole file of a JPEG, PNG, WebP or TIFF picture. 1 to 8, as in Exif: 1 is upright; above 4 the picture lies
// on its side; 2, 4, 5 and 7 are mirrored.
int GetOrientation(std::span<const std::uint8_t> file);
