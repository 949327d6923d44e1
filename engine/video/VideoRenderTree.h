#pragma once

// Builds the node tree of a frame while the film is described to it. Each open composite has a tree of its own, which
// becomes a layer of its parent's when the composite ends.
//
// A tree collects its picture in a blend node, the root, which always has one child: the picture so far. Each new layer
// is laid over it.

#include "engine/description/Recorders.h"
#include "engine/parameters/CropParams.h"
#include "engine/video/EffectTree.h"
#include "engine/video/RenderTree.h"
#include "engine/video/VideoNode.h"

#include <functional>

namespace OrvanAV {

class CVideoRenderContext;

class CVideoRenderTree : public CRenderTree, public CVideoRenderUser {
public:
    explicit CVideoRenderTree(CVideoRenderContext& context);
    ~CVideoRenderTree() override;

    void InitStacks() override;
    std::unique_ptr<CVideoNode> TakeRoot(); // the blend of all that was placed; null when there was nothing

    CVideoRenderUser* BeginComposite(const CRect* bounds) override { return Begin(bounds, false); }
    void EndComposite() override;
    void Compose(const CString& fileName, std::int32_t stream, CTPos sourceStart, CTPos sourceEnd, bool repeat,
                 const CVideoStreamInfo* streamInfo, std::int32_t requestTag, bool mediaTime) override;
    void ComposeProcedural(const CEnvelope<CSourceParams*>* params, Kernel::CRefCount* op) override;
    CVideoRenderUser* BeginCompositeSource(const CRect* bounds) override { return Begin(bounds, true); }
    void EndCompositeSource() override;
    void PushSamplingRate(double rate) override { m_samplingRates.push_back(rate); }
    void PopSamplingRate() override { Pop(m_samplingRates); }
    void PushTemporalResampling(std::int32_t method) override { m_temporalResampling.push_back(method); }
    void PopTemporalResampling() override { Pop(m_temporalResampling); }
    void PushBlendMode(LayerBlend mode) override { m_blendModes.push_back(mode); }
    void PopBlendMode() override { Pop(m_blendModes); }
    void PushOpacity(double opacity) override { m_opacities.push_back(m_opacities.back() * opacity); }
    void PopOpacity() override { Pop(m_opacities); }
    void PushOpacityEnvelope(const CEnvelope<double>* envelope) override;
    void PopOpacityEnvelope() override { PopOpacity(); }
    void PushCompositor(const CEnvelope<CCompositorParams*>* params, const CTRange* range, KeyInterpolation curve,
                        bool reverse, Kernel::CRefCount* op) override;
    void PopCompositor() override { m_compositors.pop_back(); }
    void PushAnimator(const CEnvelope<CAnimatorParams*>* params, const CTRange* range, KeyInterpolation curve,
                      bool reverse) override;
    void PopAnimator() override { m_animators.pop_back(); }
    void PushSizeMode(SizeMode mode) override { m_sizeModes.push_back(mode); }
    void PopSizeMode() override { Pop(m_sizeModes); }
    void PushCropEnvelope(const CEnvelope<CCropParams*>* envelope) override;
    void PopCropEnvelope() override { Pop(m_crops); }
    void PushMotionEnvelope(const CEnvelope<CMotionParams*>* envelope) override;
    void PopMotionEnvelope() override { Pop(m_placements); }
    void PushSpatialResampling(ResampleOption::Type method) override { m_spatialResampling.push_back(method); }
    void PopSpatialResampling() override { Pop(m_spatialResampling); }
    void PushDeInterlaceMethod(DeInterlaceMethod method) override { m_deInterlaceMethods.push_back(method); }
    void PopDeInterlaceMethod() override { Pop(m_deInterlaceMethods); }
    void PushScrollDirection(ScrollDirection direction) override { m_scrollDirections.push_back(direction); }
    void PopScrollDirection() override { Pop(m_scrollDirections); }
    void PushParamsBaseFormat(const CDIBFormat& format) override;
    void PopParamsBaseFormat() override { Pop(m_scales); }
    void PushSpatialScale(double scale) override;
    void PopSpatialScale() override { Pop(m_scales); }
    CVideoEffectUser* CreateEffectsComposite() override;
    void ReleaseEffectsComposite(CVideoEffectUser* effects) override;
    void PushEffects(CVideoEffectUser* effects) override;
    void PopEffects() override { m_effects.pop_back(); }

private:
    // How a clip's picture is cut: between two keys of its crop envelope. A part below 0: not at all.
    struct CropState {
        double part = 0;
        Kernel::CPtr<CCropParams> from, to;
    };
    struct AnimatorState {
        std::shared_ptr<const CEnvelope<CAnimatorParams*>> envelope; // null: none
        CTRange range;
        KeyInterpolation curve = KeyInterpolation_Linear;
        bool reverse = false;
    };
    class ReplayTree;

    CVideoRenderTree(CVideoRenderTree& parent, const CTRange& frameRange, bool isSource);
    CVideoRenderTree* AddTree(const CTRange& frameRange, bool isSource);
    CVideoRenderUser* Begin(const CRect* bounds, bool isSource);

    // Each stack begins with one entry that stays.
    template<class T>
    static void Pop(std::vector<T>& stack) {
        if (stack.size() > 1) {
            stack.pop_back();
        }
    }

    // --- Times of the frame that is made ---
    CDouble128 GetFrameCentre() const;
    CTPos GetLocalTime() const;    // rounded down
    CTPos GetTimelineTime() const; // halves up
    bool IsOutsideClipRange() const { return !GetTimes().GetClip().Contains(GetTimelineTime()); }
    // Calls make(offset) with the tree standing at each frame that the effects in force look at.
    void ForEachEffectTime(const std::function<void(CTPos offset)>& make);

    // --- Layers ---
    ResampleOption::Type GetQuality() const;
    std::unique_ptr<CEffectNode> CreateEffects() const;      // those in force; null when they change nothing
    std::unique_ptr<CBlendNode> MakeBlend(BYTE alpha) const; // over whatever it gets as background
    std::unique_ptr<CBlendNode> MakeLayerBlend(bool useCompositor, bool& swap);
    std::unique_ptr<CBlendNode> MakeCompositorBlend(O2DLtPlanar& extra, bool& swap); // null without a transition
    void EnsureRoot();
    void AddLayer(std::unique_ptr<CBlendNode> layer, bool isSource, bool swap);
    void AddSource(std::unique_ptr<CBlendNode> picture); // a finished one, under the transition in force
    // The layer that a source gets, with the source in it: made at the first one.
    void AddToLayer(std::unique_ptr<CBlendNode>& layer, bool& swap, CTPos offset, std::unique_ptr<CVideoNode> source);
    void Scroll(); // moves the picture as the parent's scroll direction says
    void Replay(const Rec::CRecList& list, bool isSource);

    // --- Files ---
    std::unique_ptr<CVideoNode> MakeFileSource(const CString& fileName, std::int32_t stream, CTRange source,
                                               bool repeat, const CVideoStreamInfo* streamInfo, std::int32_t requestTag,
                                               bool mediaTime) const;
    bool GetSourceRects(const CSize& size, double pixelAspect, O2DDblRect& source, O2DDblRect& destination) const;
    bool GetSourcePlacement(const CVideoStreamInfo& info, Placement& placement, O2DDblRect& crop) const;

    Kernel::CPtr<CAnimatorParams> FindAnimator(CTPos localTime, CTRange& range) const;

    CVideoRenderContext& m_context;
    CRect m_bounds;          // of this composite, in the output
    CRect m_compositeBounds; // of the composites begun on it
    CRect m_textBounds;      // of the titles in it
    ScrollDirection m_scroll = Scroll_None;
    const bool m_isSource; // a picture of several parts, which are laid over each other
    std::unique_ptr<CBlendNode> m_root;
    std::unique_ptr<ReplayTree> m_replay; // of the composite that is being recorded

    std::vector<Placement> m_placements{1};
    std::vector<CropState> m_crops;
    std::vector<SizeMode> m_sizeModes{SizeMode_Auto};
    std::vector<double> m_opacities{1};
    std::vector<LayerBlend> m_blendModes{LayerBlend_Normal};
    std::vector<CompositorState> m_compositors;
    std::vector<AnimatorState> m_animators;
    std::vector<double> m_samplingRates{-1};
    std::vector<std::int32_t> m_temporalResampling{2};
    std::vector<ResampleOption::Type> m_spatialResampling{ResampleOption::CubicSinc};
    std::vector<DeInterlaceMethod> m_deInterlaceMethods{DeInterlace_FieldInterpolate};
    std::vector<O2DLtScale> m_scales{1};
    std::vector<ScrollDirection> m_scrollDirections{Scroll_None};
    std::vector<std::shared_ptr<CEffectGroup>> m_effects;   // in force
    std::vector<std::shared_ptr<CEffectGroup>> m_described; // created and not released
};

} // namespace OrvanAV
