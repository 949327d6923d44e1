#pragma once

#include "platform/geometry/DblPoint.h"
#include "platform/raster/BaseBitmap.h"

struct GaussianBlur {
    double strength; // the distance, in pixels, within which two thirds of a point's light stay
    // Where the picture does not fill this rectangle it is transparent; beyond it the border pixels go on.
    CRect world;
    O2DDblPoint move = {}; // of the picture, before it is blurred

    static CRect InTheVoid(const CRect& picture) { // the world of a picture with nothing around it
        return {picture.left - 1, picture.top - 1, picture.right + 1, picture.bottom + 1};
    }
};

// Fills a surface with the blurred picture, from a point of that on. Both are masks, or both have colours; they must
// not share pixels. What is more opaque counts more. A strong blur takes no longer than a weak one.
void BlurPicture(const PixelSurface& to, const PixelView& picture, const CPoint& from, const GaussianBlur& blur);

// Blurs pictures and masks.
class CConvolver {
public:
    static int GetGaussianRadius(double strength); // how many pixels around a picture a blur reaches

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
