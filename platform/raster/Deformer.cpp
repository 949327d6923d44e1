#include "platform/raster/Deformer.h"

#include "platform/raster/Blend.h"

bool CDeformer::Apply(Kernel::CBaseBitmap& destination, const Kernel::CBaseBitmap& source, const CRect& sourceRect,
                      const CRect& area) const {
    O2DLtPlanar toSource;
    return m_transforms.back().GetInverse(toSource) &&
           BlendPicture(destination, area, source, sourceRect, toSource, m_options.back(), BlendMode::Copy);
}

bool CDeformer::Apply(Kernel::CBaseBitmap& destination, const Kernel::CBaseBitmap& source,
                      const CRect& sourceRect) const {
    return Apply(destination, source, sourceRect, CRect(CPoint(), destination.Size()));
}

CRect CDeformer::Apply(const CRect& sourceRect) const {
    return m_transforms.back().ApplyToMaxRect(sourceRect);
}
