// How the pictures of a composite are laid over each other.

#include "engine/video/RenderHelpers.h"
#include "engine/video/VideoRenderContext.h"

namespace OrvanAV {

ResampleOption::Type CVideoRenderTree::GetQuality() const {
    return std::min(m_context.m_quality.transformQuality, m_spatialResampling.back());
}

std::unique_ptr<CEffectNode> CVideoRenderTree::CreateEffects() const {
    auto node = m_effects.empty() || !m_effects.back() ? nullptr : m_effects.back()->CreateNode();
    return node && node->IsIdentity() ? nullptr : std::move(node);
}

std::unique_ptr<CBlendNode> CVideoRenderTree::MakeBlend(BYTE alpha) const {
    auto blend = std::make_unique<CBlendNode>(alpha, LayerBlend_Normal);
    blend->SetFormat(m_context.GetFormat().GetDIBFormat());
    blend->SetQuality(GetQuality());
    return blend;
}

std::unique_ptr<CBlendNode> CVideoRenderTree::MakeLayerBlend(bool useCompositor, bool& swap) {
    O2DLtPlanar extra;
    swap = false;
    std::unique_ptr<CBlendNode> layer = useCompositor ? MakeCompositorBlend(extra, swap) : nullptr;
    if (!layer) {
        layer = std::make_unique<CBlendNode>(AlphaOf(m_opacities.back()), m_blendModes.back());
        layer->SetFormat(m_context.GetFormat().GetDIBFormat());
    }
    layer->SetEffects(CreateEffects());
    layer->SetTransform(m_placements.back().transform);
    layer->SetQuality(GetQuality());
    layer->SetClip(m_placements.back().clip);
    layer->AppendTransform(extra);
    return layer;
}

std::unique_ptr<CBlendNode> CVideoRenderTree::MakeCompositorBlend(O2DLtPlanar& extra, bool& swap) {
    swap = false;
    const auto state = std::find_if(m_compositors.rbegin(), m_compositors.rend(),
                                    [](const CompositorState& candidate) { return candidate.params != nullptr; });
    if (state == m_compositors.rend()) {
        return nullptr;
    }
    std::unique_ptr<CBlendNode> layer;
    XFBLENDSTRUCT blend;
    if (state->params->IsTransformAndBlend(blend)) {
        layer = std::make_unique<CBlendNode>(AlphaOf(blend.progress), blend.mode);
        swap = blend.swapZOrder;
        if (!blend.transformA.IsIdentity()) { // the picture so far moves too
            EnsureRoot();
            std::unique_ptr<CBlendNode> moved = MakeBlend(255);
            moved->SetTransform(blend.transformA);
            moved->AddChild(new CNullNode);
            moved->AddChild(m_root->GetChild());
            m_root->AddChild(moved.release());
        }
    } else {
        layer = std::make_unique<CBlendNode>(*state, m_context.m_quality.compositorValue);
    }
    layer->SetCompositorLayer(true);
    layer->SetFormat(m_context.GetFormat().GetDIBFormat());
    extra = blend.transformB;
    return layer;
}

void CVideoRenderTree::EnsureRoot() {
    if (m_root) {
        return;
    }
    auto* const parent = static_cast<CVideoRenderTree*>(GetParent());
    bool swap;
    m_root = parent ? parent->MakeLayerBlend(false, swap) : MakeBlend(255);
    m_root->AddChild(new CNullNode);
}

void CVideoRenderTree::AddLayer(std::unique_ptr<CBlendNode> layer, bool isSource, bool swap) {
    EnsureRoot();
    CVideoNode* background = m_root->GetChild();
    // Of clips at one time on a track the later one shows, unless a transition mixes them.
    if (isSource && !m_isSource && !layer->IsCompositorLayer()) {
        delete background;
        background = new CNullNode;
    }
    if (swap) { // the picture so far lies over the new one
        layer->Add1stChild(new CNullNode);
        std::unique_ptr<CBlendNode> over = MakeBlend(255);
        over->AddChild(layer.release());
        over->AddChild(background);
        m_root->AddChild(over.release());
    } else {
        layer->Add1stChild(background);
        m_root->AddChild(layer.release());
    }
}

void CVideoRenderTree::AddToLayer(std::unique_ptr<CBlendNode>& layer, bool& swap, CTPos offset,
                                  std::unique_ptr<CVideoNode> source) {
    if (!layer) {
        layer = MakeLayerBlend(true, swap);
    }
    // The opacity of a transition's layer is the transition's own.
    const BYTE alpha = AlphaOf(m_opacities.back());
    if (layer->IsCompositorLayer() && alpha != 255) {
        std::unique_ptr<CBlendNode> faint = MakeBlend(alpha);
        faint->AddChild(new CNullNode);
        faint->AddChild(source.release());
        source = std::move(faint);
    }
    layer->AddLayer(offset, source.release());
}

void CVideoRenderTree::AddSource(std::unique_ptr<CBlendNode> picture) {
    O2DLtPlanar extra;
    bool swap;
    std::unique_ptr<CBlendNode> transition = MakeCompositorBlend(extra, swap);
    if (!transition) {
        AddLayer(std::move(picture), true, false);
        return;
    }
    transition->AppendTransform(extra);
    picture->Add1stChild(new CNullNode);
    transition->AddLayer(0, picture.release());
    AddLayer(std::move(transition), true, swap);
}

// Over the length of its clip the content comes in at one edge and leaves at the other. In the first picture nothing is
// seen yet, and in the last one nothing any more: a few lines of letters would flash up at a cut.
void CVideoRenderTree::Scroll() {
    if (m_scroll == Scroll_None || m_textBounds.IsRectEmpty()) {
        return;
    }
    const CTRange& clip = GetTimes().GetClip();
    const double passed = clip.GetParam(GetTimelineTime()); // by the middle of the picture
    const double pictures = static_cast<double>(clip.Size().GetSamples()) / m_context.GetFrameToTimeline().GetScale();
    const double part = pictures > 1 ? (passed * pictures - 0.5) / (pictures - 1) : passed;
    const CSize frame = m_context.GetFormat().GetDIBFormat().GetSquarePixelSize();
    const auto between = [part](double start, double end) { return start * (1 - part) + end * part; };
    double x = 0, y = 0;
    switch (m_scroll) {
    case Scroll_Up:
        y = between(frame.cy - m_textBounds.top, -m_textBounds.bottom);
        break;
    case Scroll_Down:
        y = between(-m_textBounds.bottom, frame.cy - m_textBounds.top);
        break;
    case Scroll_Left:
        x = between(frame.cx - m_textBounds.left, -m_textBounds.right);
        break;
    case Scroll_Right:
        x = between(-m_textBounds.right, frame.cx - m_textBounds.left);
        break;
    case Scroll_None:
        break;
    }
    std::unique_ptr<CBlendNode> moved = MakeBlend(255);
    moved->SetTransform(O2DLtTranslate(x, y));
    moved->AddChild(new CNullNode);
    moved->AddChild(m_root->GetChild());
    m_root->AddChild(moved.release());
}

} // namespace OrvanAV
