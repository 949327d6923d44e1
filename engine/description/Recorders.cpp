#include "engine/description/Recorders.h"

namespace OrvanAV::Rec {

namespace FX {

CVideoEffectUser* CRecTree::BeginComposite() {
    return nullptr;
}
void CRecTree::EndComposite() {}
void CRecTree::PushOpacity(double) {}
void CRecTree::PopOpacity() {}
void CRecTree::PushOpacityEnvelope(const CEnvelope<double>*) {}
void CRecTree::PopOpacityEnvelope() {}
void CRecTree::PushParamsBaseFormat(const CDIBFormat&) {}
void CRecTree::PopParamsBaseFormat() {}
void CRecTree::PushScale(double) {}
void CRecTree::PopScale() {}
void CRecTree::AddEffect(const CEnvelope<CEffectParams*>*, std::uint32_t, Kernel::CRefCount*) {}

} // namespace FX

namespace FX::Audio {

CAudioEffectUser* CRecTree::BeginComposite() {
    return nullptr;
}
void CRecTree::EndComposite() {}
void CRecTree::PushMixEnvelope(const CEnvelope<double>*) {}
void CRecTree::PopMixEnvelope() {}
void CRecTree::AddEffect(const CEnvelope<CAudioEffectParams*>*, std::uint32_t) {}

} // namespace FX::Audio

namespace AV {

void CRecTree::PushTimelineTransform(const CTimeXForm&) {}
void CRecTree::PopTimelineTransform() {}
void CRecTree::PushClipRange(const CTRange&) {}
void CRecTree::PopClipRange() {}

} // namespace AV

namespace AV::Video {

CVideoRenderUser* CRecTree::BeginComposite(const CRect*) {
    return nullptr;
}
void CRecTree::EndComposite() {}
void CRecTree::Compose(const CString&, std::int32_t, CTPos, CTPos, bool, const CVideoStreamInfo*, std::int32_t, bool) {}
void CRecTree::ComposeProcedural(const CEnvelope<CSourceParams*>*, Kernel::CRefCount*) {}
CVideoRenderUser* CRecTree::BeginCompositeSource(const CRect*) {
    return nullptr;
}
void CRecTree::EndCompositeSource() {}
void CRecTree::PushSamplingRate(double) {}
void CRecTree::PopSamplingRate() {}
void CRecTree::PushTemporalResampling(std::int32_t) {}
void CRecTree::PopTemporalResampling() {}
void CRecTree::PushBlendMode(BlendMode) {}
void CRecTree::PopBlendMode() {}
void CRecTree::PushOpacity(double) {}
void CRecTree::PopOpacity() {}
void CRecTree::PushOpacityEnvelope(const CEnvelope<double>*) {}
void CRecTree::PopOpacityEnvelope() {}
void CRecTree::PushCompositor(const CEnvelope<CCompositorParams*>*, const CTRange*, KeyInterpolation, bool,
                              Kernel::CRefCount*) {}
void CRecTree::PopCompositor() {}
void CRecTree::PushAnimator(const CEnvelope<CAnimatorParams*>*, const CTRange*, KeyInterpolation, bool) {}
void CRecTree::PopAnimator() {}
void CRecTree::PushSizeMode(SizeMode) {}
void CRecTree::PopSizeMode() {}
void CRecTree::PushCropEnvelope(const CEnvelope<CCropParams*>*) {}
void CRecTree::PopCropEnvelope() {}
void CRecTree::PushMotionEnvelope(const CEnvelope<CMotionParams*>*) {}
void CRecTree::PopMotionEnvelope() {}
void CRecTree::PushSpatialResampling(ResampleOption::Type) {}
void CRecTree::PopSpatialResampling() {}
void CRecTree::PushDeInterlaceMethod(DeInterlaceMethod) {}
void CRecTree::PopDeInterlaceMethod() {}
void CRecTree::PushScrollDirection(ScrollDirection) {}
void CRecTree::PopScrollDirection() {}
void CRecTree::PushParamsBaseFormat(const CDIBFormat&) {}
void CRecTree::PopParamsBaseFormat() {}
void CRecTree::PushSpatialScale(double) {}
void CRecTree::PopSpatialScale() {}
CVideoEffectUser* CRecTree::CreateEffectsComposite() {
    return nullptr;
}
void CRecTree::ReleaseEffectsComposite(CVideoEffectUser*) {}
void CRecTree::PushEffects(CVideoEffectUser*) {}
void CRecTree::PopEffects() {}

} // namespace AV::Video

namespace AV::Audio {

CAudioRenderUser* CRecTree::BeginComposite(const CTRange*) {
    return nullptr;
}
void CRecTree::EndComposite(std::int32_t) {}
void CRecTree::Compose(const CString&, std::int32_t, CTPos, CTPos, bool, const CAudioStreamInfo*, std::int32_t, bool) {}
void CRecTree::PushGain(const CGain&) {}
void CRecTree::PopGain() {}
void CRecTree::PushInvert(bool) {}
void CRecTree::PopInvert() {}
void CRecTree::PushVolumeEnvelope(const CEnvelope<double>*) {}
void CRecTree::PopVolumeEnvelope() {}
void CRecTree::PushStereoPan(double) {}
void CRecTree::PopStereoPan() {}
void CRecTree::PushStereoPanEnvelope(const CEnvelope<double>*) {}
void CRecTree::PopStereoPanEnvelope() {}
void CRecTree::PushPanMode(std::int32_t) {}
void CRecTree::PopPanMode() {}
CAudioEffectUser* CRecTree::CreateEffectsComposite() {
    return nullptr;
}
void CRecTree::ReleaseEffectsComposite(CAudioEffectUser*) {}
void CRecTree::PushEffects(CAudioEffectUser*) {}
void CRecTree::PopEffects() {}

} // namespace AV::Audio

} // namespace OrvanAV::Rec
