// Pictures made from settings, and the animators that move titles.

#include "engine/foundation/Rounding.h"
#include "engine/text/AnimatorParams.h"
#include "engine/video/VideoRenderContext.h"

namespace OrvanAV {

void CVideoRenderTree::ComposeProcedural(const CEnvelope<CSourceParams*>* envelope, Kernel::CRefCount*) {
    if (!envelope || !HasFrameToLocal()) {
        return;
    }
    const CDIBFormat& format = m_context.GetFormat().GetDIBFormat();
    std::unique_ptr<CBlendNode> layer;
    bool swap = false;
    ForEachEffectTime([&](CTPos offset) {
        CDouble128 place = GetFrameCentre();
        GetFrameToLocal().ApplyTo(place);
        const CTPos time = (place + CDouble128(0.5)).Floor();
        const Kernel::CPtr<CSourceParams> source = envelope->Evaluate(time);
        if (!source) {
            return;
        }
        double x = m_scales.back().GetRx(), y = m_scales.back().GetRy();
        source->DoScale(x, y);
        if (source->IsUsingProgress()) { // others stay equal from frame to frame, and their picture is kept
            const CTRange& clip = GetTimes().GetClip();
            source->SetProgress(clip.IsFull() ? 0 : clip.GetParam(GetTimelineTime()));
        }
        source->SetDIBFormat(format);

        CTRange range;
        const O2DLtPlanar transform = m_placements.back().transform;
        const Kernel::CPtr<CAnimatorParams> animator = FindAnimator(time, range);
        const bool isText = source->IsText();
        if (isText) {
            m_textBounds |= transform.ApplyToMaxRect(source->GetSourceRect(nullptr));
            source->SetSourceTransform(transform);
            m_placements.emplace_back(); // it draws itself in its place
        }
        if (animator && animator->IsCompositeSource()) {
            m_compositeBounds = m_bounds;
            CVideoRenderTree* const tree = AddTree(GetFrameRange(), true);
            animator->RenderCompositeSource(tree, *source, format, range, transform);
            tree->EndCompositeSource();
        } else {
            AddToLayer(layer, swap, offset, std::make_unique<CProcSourceNode>(source, animator, format));
        }
        if (isText) {
            Pop(m_placements);
        }
    });
    if (layer) {
        AddLayer(std::move(layer), true, swap);
    }
}

} // namespace OrvanAV
