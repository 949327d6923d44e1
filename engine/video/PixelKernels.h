#pragma once

// Moves and combines rows of pixels: the fields of interlaced pictures, weighted sums, cuts and shifts. Rows are
// counted from the top, however a bitmap stores them. What is named must lie inside the bitmaps; only CopyBitmapOffset
// clips. Any thread may call this. Nothing is written where the pixels of two bitmaps do not go together.

#include "platform/raster/BaseBitmap.h"

#include <span>

namespace OrvanAV {

// --- Single rows -----------------------------------------------------------------------------------------------------
// Counts are bytes. `down` leads from a row to the next one. The target may be one of the
// rows that are read.
void AverageRows(BYTE* to, const BYTE* from, std::ptrdiff_t down, int count); // with the next one
// Half-way between a row and the next one, by these two and one more on each side.
void InterpolateRowsCubic(BYTE* to, const BYTE* from, std::ptrdiff_t down, int count);
void InterpolateRowsSharpCubic(BYTE* to, const BYTE* from, std::ptrdiff_t down, int count);
void MedianRows(BYTE* to, const BYTE* from, std::ptrdiff_t down, int count); // with the ones above and below

// --- Rows of a bitmap ------------------------------------------------------------------------------------------------
// The first row is read at (fromX, fromY) and written at (toX, toY); the steps lead on from there. With a step of 2 a
// field is taken out of a picture, or put into one. Within one bitmap the rows are written in their order, so what is
// still to be read must lie ahead.
void CopyRows(Kernel::CBaseBitmap& to, int toX, int toY, int width, int toStep, int rows,
              const Kernel::CBaseBitmap& from, int fromX, int fromY, int fromStep); // between 24 and 32 bits too
void AverageFieldRows(Kernel::CBaseBitmap& to, int toX, int toY, int width, int toStep, int rows,
                      const Kernel::CBaseBitmap& from, int fromX, int fromY, int fromStep, int distance);

// Each row and those `distance` above and below it. `first` and `end` bound the rows that can be read, all when
// negative; beyond them the last one is repeated.
void MedianFieldRows(Kernel::CBaseBitmap& to, int toX, int toY, int width, int toStep, int rows,
                     const Kernel::CBaseBitmap& from, int fromX, int fromY, int fromStep, int distance, int first,
                     int end);

enum RowInterpolation : std::int32_t {
    RowInterpolation_Copy = 0,
    RowInterpolation_Linear = 1,
    RowInterpolation_Cubic = 2,
    RowInterpolation_SharpCubic = 3
};
// Rows half-way between each row and the one `distance` below it; bounds as above.
void InterpolateFieldRows(Kernel::CBaseBitmap& to, int toX, int toY, int width, int toStep, int rows,
                          const Kernel::CBaseBitmap& from, int fromX, int fromY, int fromStep, int distance, int type,
                          int first, int end);

// --- Whole pictures --------------------------------------------------------------------------------------------------
void FillBitmapRect(Kernel::CBaseBitmap& bitmap, int x, int y, int width, int height, DWORD colour);
// The target becomes the source, or a part of it, moved by (dx, dy); what that does not cover becomes 0.
void CopyBitmapOffset(Kernel::CBaseBitmap& to, const Kernel::CBaseBitmap& from, int dx, int dy,
                      const CRect* part = nullptr);
// Fills the target with a sum; what is more opaque counts more. It is rounded once, however many pictures there are.
struct WeightedPicture {
    PixelView pixels;
    CPoint place; // in the target
    double weight;
};
void SumPictures(const PixelSurface& to, std::span<const WeightedPicture> pictures);
// What has 32 bits, over black.
void BlendBitmapToBlack(Kernel::CBaseBitmap& to, int x, int y, int width, int height, const Kernel::CBaseBitmap& from,
                        int fromX, int fromY);

} // namespace OrvanAV
