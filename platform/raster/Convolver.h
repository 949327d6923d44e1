#pragma once

#include "platform/raster/BaseBitmap.h"

class CRasterMemoryBitmap;
struct O2DDblPoint;

// Fills a new bitmap, with 32 bits a pixel, with the blurred pixels of a rectangle, after the picture was moved. What
// lies beside the picture counts as transparent, or its border pixels go on. Without memory the bitmap stays empty.
void BlurPicture(CRasterMemoryBitmap& result, const PixelView& picture, const CRect& rect, double strength,
                 bool emptyBeside, const O2DDblPoint& move);

// Blurs pictures and masks.
class CConvolver {
public:
    // How many pixels around a picture a blur of this strength reaches. The strength is the distance, in pixels, within
    // which two thirds of a point's light stay.
    static int GetGaussianRadius(double strength);

    bool SetGaussian(double strength); // false when it would change nothing

    // Blurs a part of the source; pixels around it count. The result goes to a point of the destination. At (-1, -1) it
    // goes back to its place when both are one bitmap, and else the destination is made as large as the part.
    bool Convolve(Kernel::CBaseBitmap& destination, const Kernel::CBaseBitmap& source, const CRect& sourceRect,
                  const CPoint& to = {-1, -1}) const;

    enum Channels : std::int32_t { Colours = 0, Single = 1 };
    enum Edges : std::int32_t { Repeated = 0, Transparent = 2 };
    std::int32_t m_channels = Colours; // Single for masks, with 8 bits a pixel
    std::int32_t m_edges = Repeated;   // what counts as lying around the source

private:
    double m_strength = 0;
};

// Takes pixels apart into a bitmap for each of their bytes, and back.
class CConverter {
public:
    // Each plane is made as large as the rectangle. False when there is no memory.
    static bool Extract_RGB(Kernel::CBaseBitmap* const planes[3], const Kernel::CBaseBitmap& source, const CRect& rect);
    static bool Extract_RGBA(Kernel::CBaseBitmap* const planes[4], const Kernel::CBaseBitmap& source,
                             const CRect& rect);
    static void Combine_RGBA(Kernel::CBaseBitmap& destination, const Kernel::CBaseBitmap* const planes[4],
                             const CRect& planeRect, const CPoint& to);
};
