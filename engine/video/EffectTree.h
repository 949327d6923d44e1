#pragma once

// The effects of a layer as they are described, at one moment. When a layer is made, they become a tree of nodes.

#include "engine/description/RenderUsers.h"
#include "engine/video/EffectNode.h"

namespace OrvanAV {

class CVideoRenderContext;

class CEffectPlacement {
public:
    virtual ~CEffectPlacement() = default;
    virtual std::unique_ptr<CEffectNode> CreateNode() const = 0; // null when it changes nothing
};

class CEffectGroup : public CEffectPlacement, public CVideoEffectUser {
public:
    // Parameters are evaluated at the object time, and drawn larger by the scale.
    CEffectGroup(CVideoRenderContext& context, const CDIBFormat& format, const O2DLtScale& scale, CTPos objectTime,
                 double opacity = 1);

    std::unique_ptr<CEffectNode> CreateNode() const override;

    CVideoEffectUser* BeginComposite() override;
    void EndComposite() override {}
    void PushOpacity(double opacity) override { m_opacities.push_back(m_opacities.back() * opacity); }
    void PopOpacity() override { m_opacities.pop_back(); }
    void PushOpacityEnvelope(const CEnvelope<double>* envelope) override;
    void PopOpacityEnvelope() override { PopOpacity(); }
    void PushParamsBaseFormat(const CDIBFormat& format) override;
    void PopParamsBaseFormat() override { PopScale(); }
    void PushScale(double scale) override; // in place of the one before
    void PopScale() override { m_scales.pop_back(); }
    void AddEffect(const CEnvelope<CEffectParams*>* params, std::uint32_t key, Kernel::CRefCount* op) override;

private:
    CVideoRenderContext& m_context;
    const CDIBFormat m_format;
    const CTPos m_objectTime;
    const double m_opacity;
    std::vector<double> m_opacities{1};
    std::vector<O2DLtScale> m_scales;
    std::vector<std::unique_ptr<CEffectPlacement>> m_placements; // in the order in which they apply
};

// How much larger what was made for one format has to be drawn in another: by width or height, whichever changes less.
O2DLtScale GetScaleForFormat(const CDIBFormat& from, const CDIBFormat& to);

} // namespace OrvanAV
