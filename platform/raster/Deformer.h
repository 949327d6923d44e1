#pragma once

#include "platform/geometry/Transforms.h"
#include "platform/raster/BaseBitmap.h"
#include "platform/raster/RasterTypes.h"

#include <vector>

// Draws a picture through a transform into another bitmap, over whatever was there. Settings are pushed and popped; the
// last ones hold.
class CDeformer {
public:
    void PushResampleOption(ResampleOption::Type option) { m_options.push_back(option); }
    void PopResampleOption() { m_options.pop_back(); }
    void PushTransform(const O2DLtPlanar& sourceToDestination) { m_transforms.push_back(sourceToDestination); }
    void PopTransform() { m_transforms.pop_back(); }

    // The part of the source replaces what lies under its image; the rest of the area becomes transparent. False when
    // the transform flattens the picture.
    bool Apply(Kernel::CBaseBitmap& destination, const Kernel::CBaseBitmap& source, const CRect& sourceRect,
               const CRect& area) const;
    bool Apply(Kernel::CBaseBitmap& destination, const Kernel::CBaseBitmap& source, const CRect& sourceRect) const;
    CRect Apply(const CRect& sourceRect) const; // where the image lies

private:
    std::vector<ResampleOption::Type> m_options = {ResampleOption::Linear};
    std::vector<O2DLtPlanar> m_transforms = {O2DLtPlanar()};
};
