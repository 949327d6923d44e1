#pragma once

#include "platform/geometry/Transforms.h"
#include "platform/raster/RasterTypes.h"
#include "platform/windows/Pixels.h"

#include <functional>

// Gives each row of an area to a function, on as many threads as the calling one has set for OpenMP. The pixels are
// blue, green, red and alpha, with colours that are not multiplied; the function may change them.
using UseRow = std::function<void(int y, DWORD* pixels)>;

// Looks at a picture through a transform from places in the area's plane to places in the picture. What shrinks is
// averaged, except by ResampleOption::Nearest. Beside the picture its border pixels go on.
void SampleRows(const PixelView& picture, const O2DLtPlanar& toPicture, const CRect& area, ResampleOption::Type option,
                const UseRow& use);
