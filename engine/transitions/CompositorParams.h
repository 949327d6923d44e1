#pragma once

// Transitions: how one picture takes the place of another. At progress 0 there is the first (A), at 1 the second (B).

#include "engine/description/RenderTypes.h"
#include "engine/foundation/BitmapAllocator.h"
#include "engine/foundation/MediaFrame.h"
#include "engine/parameters/ParamsEnvelope.h"
#include "platform/raster/RasterTypes.h"

namespace OrvanAV {

// A transition that only moves both pictures and blends the second over the first.
struct XFBLENDSTRUCT {
    double progress = 1;
    LayerBlend mode = LayerBlend_CrossFade;
    O2DLtPlanar transformA;
    O2DLtPlanar transformB;
    bool swapZOrder = false; // the first lies over the second
};

class CCompositorParams : public CVideoParams {
public:
    void Serialize(CArchive& archive) override;
    bool IsUsingProgress() const override { return true; }

    virtual bool IsSymmetric() const { return false; } // the same backwards
    // Only blends, with the progress as opacity: says in which mode.
    virtual bool IsBlender(LayerBlend& /*mode*/) const { return false; }
    bool IsBlender() const;
    virtual bool UsesVerticalCoherence() const { return !IsBlender(); }
    virtual bool IsTransformAndBlend(XFBLENDSTRUCT& /*blend*/) const { return false; }
    // Whether the transition itself will draw the second picture through this transform.
    virtual bool SetSrcTransform(const O2DLtPlanar& /*transform*/, ResampleOption::Type) { return false; }
    virtual void GetRequiredRects(CRect& rectA, CRect& rectB, const CRect& output) const { rectA = rectB = output; }
    virtual CRect GetAffectedRect(const CRect& rectA, const CRect& rectB) const {
        return (rectA | rectB) & GetScaledProjectRect();
    }

protected:
    // A transition takes over no scaling.
    bool Scale(double) override { return false; }
    bool Scale(double, double) override { return false; }

private:
    O2DLtScale m_scale;
};

class CCompositorOp : public CParamsTarget {
public:
    void SetState(std::int32_t value, const CDIBFormat& output) {
        m_compositorValue = value;
        m_format = output;
    }
    // Makes a frame for the rectangle, or answers the first one after drawing into it. CmdFailed means that nothing was
    // mixed: the renderer then cuts from one picture to the other half way.
    virtual CmdResult Apply(Kernel::CPtr<CVideoFrame>& output, CVideoFrame& frameA, CVideoFrame& frameB,
                            CBitmapAllocator* allocator, const CRect& rect) = 0;

protected:
    std::int32_t m_compositorValue = 1;
    CDIBFormat m_format;
};

extern template class CParamsEnvelope<CCompositorParams, CCompositorOp>;

} // namespace OrvanAV
