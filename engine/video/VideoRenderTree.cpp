#include "engine/video/VideoRenderTree.h"

#include "engine/video/VideoRenderContext.h"

namespace OrvanAV {

CVideoRenderTree::CVideoRenderTree(CVideoRenderContext& context) : CRenderTree(context, context.GetFrameRange()) {}

CVideoRenderTree::~CVideoRenderTree() = default;

std::unique_ptr<CVideoNode> CVideoRenderTree::TakeRoot() {
    return nullptr;
}

CVideoRenderUser* CVideoRenderTree::BeginComposite(const CRect*) {
    return nullptr;
}
void CVideoRenderTree::EndComposite() {}
void CVideoRenderTree::Compose(const CString&, std::int32_t, CTPos, CTPos, bool, const CVideoStreamInfo*, std::int32_t,
                               bool) {}
void CVideoRenderTree::ComposeProcedural(const CEnvelope<CSourceParams*>*, Kernel::CRefCount*) {}
CVideoRenderUser* CVideoRenderTree::BeginCompositeSource(const CRect*) {
    return nullptr;
}
void CVideoRenderTree::EndCompositeSource() {}
void CVideoRenderTree::PushSamplingRate(double) {}
void CVideoRenderTree::PopSamplingRate() {}
void CVideoRenderTree::PushTemporalResampling(std::int32_t) {}
void CVideoRenderTree::PopTemporalResampling() {}
void CVideoRenderTree::PushBlendMode(BlendMode) {}
void CVideoRenderTree::PopBlendMode() {}
void CVideoRenderTree::PushOpacity(double) {}
void CVideoRenderTree::PopOpacity() {}
void CVideoRenderTree::PushOpacityEnvelope(const CEnvelope<double>*) {}
void CVideoRenderTree::PopOpacityEnvelope() {}
void CVideoRenderTree::PushCompositor(const CEnvelope<CCompositorParams*>*, const CTRange*, KeyInterpolation, bool,
                                      Kernel::CRefCount*) {}
void CVideoRenderTree::PopCompositor() {}
void CVideoRenderTree::PushAnimator(const CEnvelope<CAnimatorParams*>*, const CTRange*, KeyInterpolation, bool) {}
void CVideoRenderTree::PopAnimator() {}
void CVideoRenderTree::PushSizeMode(SizeMode) {}
void CVideoRenderTree::PopSizeMode() {}
void CVideoRenderTree::PushCropEnvelope(const CEnvelope<CCropParams*>*) {}
void CVideoRenderTree::PopCropEnvelope() {}
void CVideoRenderTree::PushMotionEnvelope(const CEnvelope<CMotionParams*>*) {}
void CVideoRenderTree::PopMotionEnvelope() {}
void CVideoRenderTree::PushSpatialResampling(ResampleOption::Type) {}
void CVideoRenderTree::PopSpatialResampling() {}
void CVideoRenderTree::PushDeInterlaceMethod(DeInterlaceMethod) {}
void CVideoRenderTree::PopDeInterlaceMethod() {}
void CVideoRenderTree::PushScrollDirection(ScrollDirection) {}
void CVideoRenderTree::PopScrollDirection() {}
void CVideoRenderTree::PushParamsBaseFormat(const CDIBFormat&) {}
void CVideoRenderTree::PopParamsBaseFormat() {}
void CVideoRenderTree::PushSpatialScale(double) {}
void CVideoRenderTree::PopSpatialScale() {}
CVideoEffectUser* CVideoRenderTree::CreateEffectsComposite() {
    return nullptr;
}
void CVideoRenderTree::ReleaseEffectsComposite(CVideoEffectUser*) {}
void CVideoRenderTree::PushEffects(CVideoEffectUser*) {}
void CVideoRenderTree::PopEffects() {}

} // namespace OrvanAV
