#pragma once

#include "platform/media/DecodedPicture.h"

// A picture so that it fits an encoder; null unless only its size is another, or it lacks the fields of the others.
// Much faster than by way of pixels. The filter takes in 2 (linear), 4 (cubic) or 6 (sinc) of them each way, and more
// of what shrinks.
std::shared_ptr<const DecodedPicture> ScalePicture(const DecodedPicture& picture, const PictureFormat& format,
                                                   int filterSize);
