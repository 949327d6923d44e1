#pragma once

// Questions about the pixels of a bitmap, and changes of each by itself. A pixel is blue, green, red and alpha, from
// the low byte up; its colours are not multiplied by alpha.

#include "platform/raster/BaseBitmap.h"

#include <array>
#include <optional>

// --- Questions ---
// Nothing outside the bitmap, or where its pixels have other bits. The second has the alpha in its top byte.
std::optional<COLORREF> GetPixel24(const Kernel::CBaseBitmap& bitmap, CPoint point);
std::optional<COLORREF> GetPixel32(const Kernel::CBaseBitmap& bitmap, CPoint point);

COLORREF GetAverageColour(const Kernel::CBaseBitmap& bitmap, const CRect& area); // white where there is nothing

struct Histogram { // how many pixels have each value
    std::array<unsigned, 256> red{}, green{}, blue{};
};
bool GetHistogram(const Kernel::CBaseBitmap& bitmap, Histogram& counts); // adds to what was counted before

// Around the pixels with any opacity, and the columns and rows where some are; empty when there are none.
CRect GetNonTransparentBounds(const Kernel::CBaseBitmap& bitmap);
CRect GetNonTransparentColumns(const Kernel::CBaseBitmap& bitmap);
CRect GetNonTransparentRows(const Kernel::CBaseBitmap& bitmap);

// --- One pixel ---
// These two treat each byte by itself, alpha too; only the low 8 bits of what comes out are kept.
DWORD AddPixels(DWORD one, DWORD other);
DWORD ScalePixel(DWORD pixel, float factor);
DWORD PremultiplyPixel(DWORD pixel); // its colours by its alpha
DWORD UnpremultiplyPixel(DWORD pixel);

// --- All pixels of a bitmap of 32 bits, or those of an area ---
bool PremultiplyRect32(Kernel::CBaseBitmap& bitmap, const CRect* area);
bool ReplaceColour32(Kernel::CBaseBitmap& bitmap, const CRect* area, COLORREF from, COLORREF to); // alphas stay
bool FillTransparentPixels32(Kernel::CBaseBitmap& bitmap, const CRect* area, DWORD pixel); // also where half is seen
bool ReplaceAlphaValue32(Kernel::CBaseBitmap& bitmap, const CRect* area, BYTE alpha, DWORD pixel);
