#pragma once

#include "platform/geometry/Transforms.h"
#include "platform/raster/PixelLoops.h"
#include "platform/raster/RasterTypes.h"
#include "platform/windows/Pixels.h"

#include <memory>

// Looks at a picture through a transform from places in an area's plane to places in the picture. What shrinks is
// averaged, except by ResampleOption::Nearest. Beside the picture its border pixels go on. The picture must stay until
// the sampler is gone; several threads may read rows at the same time.
class PictureSampler {
public:
    PictureSampler(const PixelView& picture, const O2DLtPlanar& toPicture, const CRect& area,
                   ResampleOption::Type option);
    ~PictureSampler();

    // Fills in the area's pixels of a row from `left` up to `right`: blue, green, red and alpha, with colours that are
    // not multiplied. There must be room for 16 pixels more.
    void GetRow(int y, int left, int right, DWORD* pixels) const;
    // The same, unless they stand in the picture as they are wanted. Answers where they are.
    const DWORD* FindRow(int y, int left, int right, DWORD* pixels) const;
    // All rows of a part of the area, one after the other, on as many threads as the calling one has set for OpenMP.
    void GetPixels(const CRect& part, DWORD* pixels) const;

    class Way;

private:
    std::unique_ptr<const Way> m_way;
};

// The same for places that the caller works out, for pictures that are bent. Nothing is averaged.
class PlaceSampler {
public:
    explicit PlaceSampler(const PixelView& picture, bool isCubic = false);

    void GetPixels(const PixelLoops::Place* places, DWORD* pixels, int count) const;

private:
    class Rows;
    std::shared_ptr<const Rows> m_rows;
    bool m_isCubic;
};
