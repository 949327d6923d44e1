#include "engine/video/EffectTree.h"

#include "engine/effects/EffectCache.h"
#include "engine/foundation/PictureUtilities.h"
#include "engine/foundation/RenderServices.h"
#include "engine/video/RenderHelpers.h"
#include "engine/video/VideoRenderContext.h"

namespace OrvanAV {
namespace {

constexpr double Invisible = 1 / 510.0; // half a step of alpha

class EffectHolder : public CEffectPlacement {
public:
    EffectHolder(const Kernel::CPtr<CEffectParams>& params, const Kernel::CPtr<CEffectOp>& op, double opacity)
        : m_params(params), m_op(op), m_opacity(opacity) {}

    std::unique_ptr<CEffectNode> CreateNode() const override {
        if (m_opacity < Invisible || m_params->IsIdentity()) {
            return nullptr;
        }
        // A node may change its parameters when it takes a transform upon itself.
        const Kernel::CPtr<CEffectParams> own = static_cast<CEffectParams*>(m_params->Clone());
        own->SetObjectTime(m_params->GetObjectTime());
        return std::make_unique<CEffectLeaf>(own, m_op, AlphaOf(m_opacity));
    }

private:
    const Kernel::CPtr<CEffectParams> m_params;
    const Kernel::CPtr<CEffectOp> m_op;
    const double m_opacity;
};

} // namespace

O2DLtScale GetScaleForFormat(const CDIBFormat& from, const CDIBFormat& to) {
    const double scale = GetScaleForVideoFormat(from, to);
    return {scale, scale};
}

CEffectGroup::CEffectGroup(CVideoRenderContext& context, const CDIBFormat& format, const O2DLtScale& scale,
                           CTPos objectTime, double opacity)
    : m_context(context), m_format(format), m_objectTime(objectTime), m_opacity(opacity), m_scales{scale} {}

std::unique_ptr<CEffectNode> CEffectGroup::CreateNode() const {
    std::unique_ptr<CEffectNode> node;
    for (const auto& placement : m_placements) {
        std::unique_ptr<CEffectNode> child = m_opacity < Invisible ? nullptr : placement->CreateNode();
        if (child) {
            if (!node) {
                node = std::make_unique<CEffectNode>(AlphaOf(m_opacity));
            }
            node->AddChild(child.release());
        }
    }
    return node;
}

CVideoEffectUser* CEffectGroup::BeginComposite() {
    auto group = std::make_unique<CEffectGroup>(m_context, m_format, m_scales.back(), m_objectTime, m_opacities.back());
    CEffectGroup* const user = group.get();
    m_placements.push_back(std::move(group));
    return user;
}

void CEffectGroup::PushOpacityEnvelope(const CEnvelope<double>* envelope) {
    PushOpacity(envelope ? envelope->Evaluate(m_objectTime) : 1);
}

void CEffectGroup::PushParamsBaseFormat(const CDIBFormat& format) {
    m_scales.push_back(GetScaleForFormat(format, m_format));
}

void CEffectGroup::PushScale(double scale) {
    scale *= m_context.GetOutputScale(); // a film may be exported in another size
    m_scales.emplace_back(scale, scale);
}

void CEffectGroup::AddEffect(const CEnvelope<CEffectParams*>* envelope, std::uint32_t key, Kernel::CRefCount* op) {
    const Kernel::CPtr<CEffectParams> params = envelope ? envelope->Evaluate(m_objectTime) : nullptr;
    if (!params) {
        return;
    }
    double x = m_scales.back().GetRx(), y = m_scales.back().GetRy();
    params->DoScale(x, y);
    params->SetDIBFormat(m_format);
    params->SetObjectTime(params->IsResultCached() ? CTPos() : m_objectTime); // or it would never be found again
    Kernel::CPtr<CEffectOp> own = dynamic_cast<CEffectOp*>(op);
    if (key && params->HasState()) {
        own = m_context.GetEngine().GetVideoEffectCache()->GetOp(*params, key);
    }
    m_placements.push_back(std::make_unique<EffectHolder>(params, own, m_opacities.back()));
}

} // namespace OrvanAV
