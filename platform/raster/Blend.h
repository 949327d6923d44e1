#pragma once

// Puts one picture onto another. Both may have 24 or 32 bits a pixel and either row order; where a picture has no alpha
// it is opaque. Rows are shared among as many threads as the calling one has set for OpenMP.

#include "platform/geometry/Polygon.h"
#include "platform/raster/BaseBitmap.h"
#include "platform/raster/RasterTypes.h"

// The basic ways, for frames of video. Opacities are 0 to 1. Each function answers the format that the destination's
// pixels have afterwards.
namespace Texture {

enum Blender : std::int32_t {
    Copy = 0,      // replaces, alpha included
    Normal = 1,    // over the destination
    CrossFade = 2, // the destination fades out as the source fades in, also where the source is empty
    Mask = 3,      // leaves the destination where the source is
    Unmask = 4     // takes it away there
};

// Fills `area` of the destination, beginning at a point of the source. Outside the clip the source is transparent.
PixelFormat Blend(Kernel::CBaseBitmap& destination, const Kernel::CBaseBitmap& source, const CRect& area,
                  const CPoint& sourcePoint, const CRect& sourceClip, Blender blender, float opacity);

// The same through a transform from places in the destination to places in the source. The clip, in the destination,
// may be null. Smooth edges fade over a pixel. Sampler 1 takes more care than 0: it also averages where it shrinks.
PixelFormat XfBlend(Kernel::CBaseBitmap& destination, const Kernel::CBaseBitmap& source, const O2DLtPlanar& toSource,
                    const CRect& area, const CRect& sourceClip, const O2DPolyDblPolygon* clip, Blender blender,
                    float opacity, bool smoothEdges, int sampler);

// Shows a source with alpha before black; the destination becomes opaque.
void BlendToBlack(Kernel::CBaseBitmap& destination, const Kernel::CBaseBitmap& source, const CRect& area,
                  const CPoint& sourcePoint);

} // namespace Texture

// Every way. They fill the destination's clip rectangle; an 8-bit mask of the same size may weaken the layer there.
// Opacities are 0 to 255.

// The source's clip rectangle onto the destination's, pixel by pixel.
void BlendLayer(Kernel::CBaseBitmap& destination, const Kernel::CBaseBitmap& source, int opacity,
                BlendMode::Type mode = BlendMode::Normal, const Kernel::CBaseBitmap* mask = nullptr);

// The source's clip rectangle through a transform from places in the destination to places in the source.
void BlendLayerLT(Kernel::CBaseBitmap& destination, const Kernel::CBaseBitmap& source, const O2DLtPlanar& toSource,
                  int opacity, BlendMode::Type mode = BlendMode::Normal, const Kernel::CBaseBitmap* mask = nullptr);

// The same for any parts of both, with the filter that is wanted. The clip, in the destination, may be null. Smooth
// edges fade over a pixel. False when the transform flattens the picture.
bool BlendPicture(Kernel::CBaseBitmap& destination, const CRect& area, const Kernel::CBaseBitmap& source,
                  const CRect& sourceRect, const O2DLtPlanar& toSource, ResampleOption::Type option,
                  BlendMode::Type mode = BlendMode::Normal, int opacity = 255, const O2DPolyDblPolygon* clip = nullptr,
                  bool smoothEdges = true);

// One pixel over another: blue in the low byte, alpha in the top one.
DWORD BlendColours(DWORD destination, DWORD source, int opacity, BlendMode::Type mode = BlendMode::Normal);
