#pragma once

// Pictures that are made from settings instead of files: titles, shapes, colours.

#include "engine/description/RenderTypes.h"
#include "engine/foundation/BitmapAllocator.h"
#include "engine/foundation/MediaFrame.h"
#include "engine/parameters/ParamsEnvelope.h"
#include "platform/raster/RasterTypes.h"

namespace OrvanAV {

class CAnimatorParams;

class CSourceParams : public CVideoParams {
public:
    void Serialize(CArchive& archive) override;
    bool IsEqual(const CParams& other) const override; // the progress counts only where the picture depends on it

    virtual CRect GetBBox(const CDIBFormat& format, double) const { return {CPoint(), format.GetFrameSize()}; }
    // What the picture covers of the frame. An animator may be null; it moves titles only.
    virtual CRect GetSourceRect(const CAnimatorParams* /*animator*/) const { return GetScaledProjectRect(); }

    // A title draws itself where the layer's transform puts it, so that its letters stay sharp. The renderer gives it
    // that as the source transform of a set made for one frame.
    virtual bool IsText() const { return false; }

    const O2DLtPlanar& GetSourceTransform() const { return m_sourceTransform; }
    void SetSourceTransform(const O2DLtPlanar& transform) { m_sourceTransform = transform; }

protected:
    CSourceParams() = default;
    CSourceParams(const CSourceParams&) = default;
    CSourceParams& operator=(const CSourceParams&) = default;

private:
    O2DLtPlanar m_sourceTransform;
};

struct SourceRenderTarget {
    Kernel::CPtr<CBitmap> bitmap; // transparent at first
    CRect rect;                   // what is wanted, in the coordinates of the frame; becomes what was drawn
    CRect bitmapRect;             // where the bitmap lies
    CBitmapAllocator* allocator;
};

class CSourceOp : public CParamsTarget {
public:
    CmdResult Render(Kernel::CPtr<CVideoFrame>& frame, CBitmapAllocator* allocator, const CDIBFormat& format,
                     const CRect& rect);

    O2DLtPlanar m_sourceTransform;
    ResampleOption::Type m_resampling = ResampleOption::CubicTaylor; // the renderer sets it

protected:
    virtual CmdResult RenderSource(SourceRenderTarget& target) = 0;
};

// An operation with one set of parameters, of which it only keeps the last. The set must be counted by references.
template<class Params>
class TSourceOp : public CSourceOp {
public:
    static bool Give(const Params& params, CParamsTarget* target) {
        auto* const operation = dynamic_cast<TSourceOp*>(target);
        if (operation) {
            operation->m_params = &params;
        }
        return operation != nullptr;
    }

protected:
    Kernel::CPtr<const Params> m_params;
};

extern template class CParamsEnvelope<CSourceParams, CSourceOp>;

} // namespace OrvanAV
