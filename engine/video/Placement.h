#pragma once

#include "platform/geometry/Polygon.h"
#include "platform/raster/BaseBitmap.h"
#include "platform/raster/RasterTypes.h"

namespace OrvanAV {

// How a picture gets into the coordinates of whoever shows it.
struct Placement {
    O2DLtPlanar transform;
    ResampleOption::Type quality = ResampleOption::Nearest;
    O2DPolyDblPolygon clip; // behind the transform; nothing shows outside. An empty one does not clip

    bool IsIdentity() const { return transform.IsIdentity() && clip.IsEmpty(); }
    // The next one follows this one. Of two resamplings the better quality counts if asked for, else the faster one.
    void Append(const Placement& next, bool useMax);

    // By whole pixels: what the lower qualities make of every shift. Then nothing is resampled.
    bool IsWholeShift(CPoint& shift) const;
    // Where a picture lies, and which part of it is needed for a part of the output.
    CRect GetPlacedRect(const CRect& picture) const;
    CRect GetRequiredRect(const CRect& picture, const CRect& output) const;

    void Serialize(CArchive& archive) const; // writes only: for hashes
};

} // namespace OrvanAV
