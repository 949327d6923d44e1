#pragma once

// What colours, shapes and time codes have in common: they are drawn with a fill and a transparency.

#include "engine/effects/SourceParams.h"
#include "platform/common/Cloned.h"
#include "platform/drawing/Fill.h"

namespace OrvanAV {

class CGDIContext;

namespace Sources {

class CFilledSourceParams : public CSourceParams {
public:
    // Without either nothing is drawn. At first they are white and opaque.
    const OrvanGDI::CFill* GetFill() const { return m_fill.Get(); }
    const OrvanGDI::CFill* GetTrans() const { return m_transparency.Get(); }
    void SetFill(const OrvanGDI::CFill* fill) { m_fill = Copy(fill); }
    void SetTrans(const OrvanGDI::CFill* transparency) { m_transparency = Copy(transparency); }

    bool IsEqual(const CParams& other) const override;

protected:
    CFilledSourceParams();

    void SerializeFills(CArchive& archive);
    void TweenFills(const CFilledSourceParams& from, const CFilledSourceParams& to, double progress);
    bool CanDoPerspectiveTransform() const; // gradients cannot follow it

private:
    using Fill = Cloned<OrvanGDI::CFill>;
    static Fill Copy(const OrvanGDI::CFill* fill) { return fill ? Fill(*fill) : Fill(); }

    Fill m_fill, m_transparency;
};

// An outline that takes over its layer's whole transform, so that its edge is sharp in every size.
class COutlineSourceParams : public CFilledSourceParams {
public:
    bool IsResultCached() const override { return true; }
    bool IsUsingProgress() const override { return true; }
    CRect GetBBox(const CDIBFormat&, double) const override { return {}; }
    CRect GetSourceRect(const CAnimatorParams*) const override { return GetTakenTransform().ApplyToMaxRect(GetBox()); }

    virtual CRect GetBox() const = 0;                  // around it, before any transform
    virtual void Draw(CGDIContext& context) const = 0; // with the brush that is there
    static constexpr int UnitsPerPixel = 100;          // of the context

protected:
    bool Transform(const O2DLtPlanar& offered, O2DLtPlanar& accepted) override;
};

CmdResult RenderOutline(const COutlineSourceParams& params, SourceRenderTarget& target);

} // namespace Sources
} // namespace OrvanAV
