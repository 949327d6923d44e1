#pragma once

#include "engine/video/RenderTree.h"
#include "engine/video/VideoNode.h"

namespace OrvanAV {

class CVideoRenderContext;

// Builds the node tree of a frame while the film is described to it.
class CVideoRenderTree : public CRenderTree, public CVideoRenderUser {
public:
    explicit CVideoRenderTree(CVideoRenderContext& context);
    ~CVideoRenderTree() override;

    std::unique_ptr<CVideoNode> TakeRoot(); // the blend of all that was placed; null when there was nothing

    CVideoRenderUser* BeginComposite(const CRect* bounds) override;
    void EndComposite() override;
    void Compose(const CString& fileName, std::int32_t stream, CTPos sourceStart, CTPos sourceEnd, bool repeat,
                 const CVideoStreamInfo* streamInfo, std::int32_t requestTag, bool mediaTime) override;
    void ComposeProcedural(const CEnvelope<CSourceParams*>* params, Kernel::CRefCount* op) override;
    CVideoRenderUser* BeginCompositeSource(const CRect* bounds) override;
    void EndCompositeSource() override;
    void PushSamplingRate(double rate) override;
    void PopSamplingRate() override;
    void PushTemporalResampling(std::int32_t method) override;
    void PopTemporalResampling() override;
    void PushBlendMode(BlendMode mode) override;
    void PopBlendMode() override;
    void PushOpacity(double opacity) override;
    void PopOpacity() override;
    void PushOpacityEnvelope(const CEnvelope<double>* envelope) override;
    void PopOpacityEnvelope() override;
    void PushCompositor(const CEnvelope<CCompositorParams*>* params, const CTRange* range, KeyInterpolation curve,
                        bool reverse, Kernel::CRefCount* op) override;
    void PopCompositor() override;
    void PushAnimator(const CEnvelope<CAnimatorParams*>* params, const CTRange* range, KeyInterpolation curve,
                      bool reverse) override;
    void PopAnimator() override;
    void PushSizeMode(SizeMode mode) override;
    void PopSizeMode() override;
    void PushCropEnvelope(const CEnvelope<CCropParams*>* envelope) override;
    void PopCropEnvelope() override;
    void PushMotionEnvelope(const CEnvelope<CMotionParams*>* envelope) override;
    void PopMotionEnvelope() override;
    void PushSpatialResampling(ResampleOption::Type method) override;
    void PopSpatialResampling() override;
    void PushDeInterlaceMethod(DeInterlaceMethod method) override;
    void PopDeInterlaceMethod() override;
    void PushScrollDirection(ScrollDirection direction) override;
    void PopScrollDirection() override;
    void PushParamsBaseFormat(const CDIBFormat& format) override;
    void PopParamsBaseFormat() override;
    void PushSpatialScale(double scale) override;
    void PopSpatialScale() override;
    CVideoEffectUser* CreateEffectsComposite() override;
    void ReleaseEffectsComposite(CVideoEffectUser* effects) override;
    void PushEffects(CVideoEffectUser* effects) override;
    void PopEffects() override;
};

} // namespace OrvanAV
