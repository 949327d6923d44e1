#pragma once

#include "platform/raster/Coverage.h"

namespace OrvanGDI {

// How finely edges are drawn. There is one way here, the best; callers say what they would settle for.
enum TagDrawQuality : std::int32_t { DraftQuality = 4, BestQuality = 8 };

class CIntensityGenerator {
public:
    // Writes the polygons' coverage into a cleared mask. Letters overlap: fill them by winding.
    static void IPolyDblPolygon(Kernel::CBaseBitmap& mask, O2DPolyDblPolygon polygons,
                                const O2DLtPlanar& transform = {}, int /*quality*/ = BestQuality,
                                bool winding = false) {
        polygons.Transform(transform);
        DrawCoverage(mask, polygons, winding);
    }
};

} // namespace OrvanGDI
