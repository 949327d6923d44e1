#include "engine/video/VideoRenderTree.h"

#include "engine/foundation/Rounding.h"
#include "engine/parameters/MotionParams.h"
#include "engine/text/AnimatorParams.h"
#include "engine/video/VideoRenderContext.h"

namespace OrvanAV {

// A composite whose effects look at other frames is written down first, and then described once for each of them.
class CVideoRenderTree::ReplayTree : public Rec::AV::Video::CRecTree {
public:
    explicit ReplayTree(CVideoRenderTree& owner) : m_owner(owner) {}
    void EndComposite() override { m_owner.Replay(*GetRecList(), false); }
    void EndCompositeSource() override { m_owner.Replay(*GetRecList(), true); }

private:
    CVideoRenderTree& m_owner;
};

CVideoRenderTree::CVideoRenderTree(CVideoRenderContext& context)
    : CRenderTree(context, context.GetFrameRange()), m_context(context), m_bounds(context.GetOutputRect()),
      m_isSource(false) {
    const Kernel::CPtr<CCropParams> whole = new CCropParams;
    m_crops.push_back({0, whole, whole});
}

CVideoRenderTree::CVideoRenderTree(CVideoRenderTree& parent, const CTRange& frameRange, bool isSource)
    : CRenderTree(parent.m_context, frameRange), m_context(parent.m_context), m_bounds(parent.m_compositeBounds),
      m_isSource(isSource), m_crops{parent.m_crops.front()} {}

CVideoRenderTree::~CVideoRenderTree() = default;

void CVideoRenderTree::InitStacks() {
    CRenderTree::InitStacks();
    if (const auto* const parent = static_cast<const CVideoRenderTree*>(GetParent())) {
        m_scales.front() = parent->m_scales.back();
        m_scroll = parent->m_scrollDirections.back();
    }
}

std::unique_ptr<CVideoNode> CVideoRenderTree::TakeRoot() {
    return std::move(m_root);
}

// --- Times -----------------------------------------------------------------------------------------------------------

CDouble128 CVideoRenderTree::GetFrameCentre() const {
    CDouble128 centre;
    GetFrameRange().Centre(centre);
    if (m_context.GetField() != WholeFrame && m_context.GetFormat().GetInterlacingType() != Interlace_None) {
        centre += CDouble128(m_context.IsFirstField() ? -0.25 : 0.25);
    }
    return centre;
}

CTPos CVideoRenderTree::GetLocalTime() const {
    CDouble128 time = GetFrameCentre();
    GetFrameToLocal().ApplyTo(time);
    return time.Floor();
}

CTPos CVideoRenderTree::GetTimelineTime() const {
    CDouble128 time = GetFrameCentre();
    m_context.GetFrameToTimeline().ApplyTo(time);
    return (time + CDouble128(0.5)).Floor();
}

void CVideoRenderTree::ForEachEffectTime(const std::function<void(CTPos)>& make) {
    std::set<CTPos> offsets{0}; // the frame itself always: something shows from a clip's first frame on
    if (const auto effects = CreateEffects(); effects && effects->IsTemporal()) {
        effects->GetRequiredTimes(offsets);
        offsets.insert(0);
    }
    const CTRange frame = GetFrameRange();
    if (IsOutsideClipRange()) {
        return;
    }
    for (const CTPos& offset : offsets) {
        SetFrameRange(frame + offset);
        if (!IsOutsideClipRange()) {
            make(offset);
        }
    }
    SetFrameRange(frame);
}

// --- State -----------------------------------------------------------------------------------------------------------

void CVideoRenderTree::PushOpacityEnvelope(const CEnvelope<double>* envelope) {
    PushOpacity(envelope ? envelope->Evaluate(GetLocalTime()) : 1);
}

void CVideoRenderTree::PushMotionEnvelope(const CEnvelope<CMotionParams*>* envelope) {
    Placement placement;
    const Kernel::CPtr<CMotionParams> motion = envelope ? envelope->Evaluate(GetLocalTime()) : nullptr;
    if (motion) {
        const CDIBFormat& format = m_context.GetFormat().GetDIBFormat();
        motion->GetComposed(placement.transform, format);
        if (!placement.transform.IsIdentity() && motion->IsClip()) {
            placement.clip = O2DPolyDblPolygon(O2DDblRect(0, 0, format.GetSquareWidth(), format.GetHeight()));
            placement.clip.Transform(placement.transform);
        }
    }
    m_placements.push_back(placement);
}

void CVideoRenderTree::PushCropEnvelope(const CEnvelope<CCropParams*>* envelope) {
    CropState crop{-1, nullptr, nullptr};
    const CTPos time = GetLocalTime();
    if (const auto* const keys = dynamic_cast<const CParamsEnvelope<CCropParams, CParamsTarget>*>(envelope)) {
        crop.part = keys->FindKeys(time, crop.from, crop.to);
        if (!crop.from && !crop.to) {
            crop.from = keys->GetDefaultValue();
            crop.part = 0;
        }
    } else if (envelope) {
        crop = {0, envelope->Evaluate(time), nullptr};
    }
    m_crops.push_back(crop);
}

void CVideoRenderTree::PushCompositor(const CEnvelope<CCompositorParams*>* envelope, const CTRange* range,
                                      KeyInterpolation curve, bool reverse, Kernel::CRefCount* op) {
    CompositorState& state = m_compositors.emplace_back();
    if (!envelope || IsOutsideClipRange()) {
        return;
    }
    const CTRange& clip = GetTimes().GetLocalClip();
    const CTPos time = std::clamp(GetLocalTime(), clip.GetLeft(), std::max(clip.GetLeft(), clip.GetRight()));
    state.progress = -1;
    if (range) {
        if (!range->Contains(time)) {
            return;
        }
        const double part = range->GetParam(time);
        state.progress = EvaluateFunction(curve, reverse ? 1 - part : part);
    }
    state.params = envelope->Evaluate(time);
    state.op = dynamic_cast<CCompositorOp*>(op);
    if (state.params) {
        double x = m_scales.back().GetRx(), y = m_scales.back().GetRy();
        state.params->DoScale(x, y);
        state.params->SetProgress(state.progress);
        state.params->SetDIBFormat(m_context.GetFormat().GetDIBFormat());
    }
}

void CVideoRenderTree::PushAnimator(const CEnvelope<CAnimatorParams*>* envelope, const CTRange* range,
                                    KeyInterpolation curve, bool reverse) {
    AnimatorState& state = m_animators.emplace_back();
    if (envelope && range && !IsOutsideClipRange()) {
        state = {envelope->Clone(), *range, curve, reverse};
    }
}

Kernel::CPtr<CAnimatorParams> CVideoRenderTree::FindAnimator(CTPos localTime, CTRange& range) const {
    const auto active = std::find_if(m_animators.rbegin(), m_animators.rend(), [&](const AnimatorState& state) {
        return state.envelope && state.range.Contains(localTime);
    });
    if (active == m_animators.rend()) {
        return nullptr;
    }
    range = active->range;
    const double part = range.GetParam(localTime);
    const Kernel::CPtr<CAnimatorParams> animator = active->envelope->Evaluate(localTime);
    if (animator) {
        animator->SetProgress(EvaluateFunction(active->curve, active->reverse ? 1 - part : part));
    }
    return animator;
}

void CVideoRenderTree::PushParamsBaseFormat(const CDIBFormat& format) {
    m_scales.push_back(GetScaleForFormat(format, m_context.GetFormat().GetDIBFormat()));
}
void CVideoRenderTree::PushSpatialScale(double scale) {
    scale *= m_context.GetOutputScale();
    m_scales.emplace_back(scale, scale);
}

CVideoEffectUser* CVideoRenderTree::CreateEffectsComposite() {
    const auto group = std::make_shared<CEffectGroup>(m_context, m_context.GetFormat().GetDIBFormat(), m_scales.back(),
                                                      GetLocalTime());
    m_described.push_back(group);
    return group.get();
}
void CVideoRenderTree::ReleaseEffectsComposite(CVideoEffectUser* effects) {
    std::erase_if(m_described, [effects](const auto& group) { return group.get() == effects; });
}
void CVideoRenderTree::PushEffects(CVideoEffectUser* effects) {
    const auto group = std::find_if(m_described.begin(), m_described.end(),
                                    [effects](const auto& known) { return known.get() == effects; });
    m_effects.push_back(group == m_described.end() ? nullptr : *group);
}

// --- Composites ------------------------------------------------------------------------------------------------------

CVideoRenderTree* CVideoRenderTree::AddTree(const CTRange& frameRange, bool isSource) {
    auto* const tree = new CVideoRenderTree(*this, frameRange, isSource);
    AddChild(tree);
    tree->InitStacks();
    return tree;
}

CVideoRenderUser* CVideoRenderTree::Begin(const CRect* bounds, bool isSource) {
    m_compositeBounds =
        bounds ? (m_placements.back().transform + m_context.m_outputTransform).ApplyToMaxRect(*bounds) : m_bounds;
    if (const auto effects = CreateEffects(); effects && effects->IsTemporal()) {
        m_replay = std::make_unique<ReplayTree>(*this);
        return m_replay.get();
    }
    return IsOutsideClipRange() ? nullptr : AddTree(GetFrameRange(), isSource);
}

void CVideoRenderTree::EndComposite() {
    auto* const parent = static_cast<CVideoRenderTree*>(GetParent());
    if (m_root) {
        parent->m_textBounds |= m_textBounds;
        parent->AddLayer(std::move(m_root), false, false);
    }
    delete this;
}

void CVideoRenderTree::EndCompositeSource() {
    auto* const parent = static_cast<CVideoRenderTree*>(GetParent());
    if (m_root) {
        Scroll();
        parent->AddSource(std::move(m_root));
    }
    delete this;
}

void CVideoRenderTree::Replay(const Rec::CRecList& list, bool isSource) {
    std::unique_ptr<CBlendNode> layer;
    bool swap = false;
    ForEachEffectTime([&](CTPos offset) {
        const std::unique_ptr<CVideoRenderTree> tree(AddTree(GetFrameRange(), isSource));
        list.Replay(tree.get());
        if (isSource && !tree->m_root) {
            return;
        }
        if (isSource) {
            tree->Scroll();
        }
        if (!layer) {
            layer = MakeLayerBlend(!isSource, swap);
        }
        layer->AddLayer(offset, tree->m_root ? tree->m_root->GetChild() : new CNullNode);
    });
    if (layer && isSource) {
        AddSource(std::move(layer));
    } else if (layer) {
        AddLayer(std::move(layer), false, swap);
    }
}

} // namespace OrvanAV
