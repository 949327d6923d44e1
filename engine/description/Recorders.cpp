#include "engine/description/Recorders.h"

#include "engine/description/Calls.h"

namespace OrvanAV::Rec {

// --- Effect stacks ---------------------------------------------------------------------------------------------------
namespace FX {

CVideoEffectUser* CRecTree::BeginComposite() {
    return Begin(std::make_unique<CRecTree>(this), Call<&CVideoEffectUser::BeginComposite>());
}
void CRecTree::EndComposite() {
    AddRecord(Call<&CVideoEffectUser::EndComposite>());
    Close();
}
void CRecTree::PushOpacity(double opacity) {
    AddRecord(Call<&CVideoEffectUser::PushOpacity>(opacity));
}
void CRecTree::PopOpacity() {
    AddRecord(Call<&CVideoEffectUser::PopOpacity>());
}
void CRecTree::PushOpacityEnvelope(const CEnvelope<double>* envelope) {
    AddRecord(Call<&CVideoEffectUser::PushOpacityEnvelope>(envelope));
}
void CRecTree::PopOpacityEnvelope() {
    AddRecord(Call<&CVideoEffectUser::PopOpacityEnvelope>());
}
void CRecTree::PushParamsBaseFormat(const CDIBFormat& format) {
    AddRecord(Call<&CVideoEffectUser::PushParamsBaseFormat>(format));
}
void CRecTree::PopParamsBaseFormat() {
    AddRecord(Call<&CVideoEffectUser::PopParamsBaseFormat>());
}
void CRecTree::PushScale(double scale) {
    AddRecord(Call<&CVideoEffectUser::PushScale>(scale));
}
void CRecTree::PopScale() {
    AddRecord(Call<&CVideoEffectUser::PopScale>());
}
void CRecTree::AddEffect(const CEnvelope<CEffectParams*>* params, std::uint32_t key, Kernel::CRefCount* op) {
    AddRecord(Call<&CVideoEffectUser::AddEffect>(params, key, op));
}

} // namespace FX

namespace FX::Audio {

CAudioEffectUser* CRecTree::BeginComposite() {
    return Begin(std::make_unique<CRecTree>(this), Call<&CAudioEffectUser::BeginComposite>());
}
void CRecTree::EndComposite() {
    AddRecord(Call<&CAudioEffectUser::EndComposite>());
    Close();
}
void CRecTree::PushMixEnvelope(const CEnvelope<double>* envelope) {
    AddRecord(Call<&CAudioEffectUser::PushMixEnvelope>(envelope));
}
void CRecTree::PopMixEnvelope() {
    AddRecord(Call<&CAudioEffectUser::PopMixEnvelope>());
}
void CRecTree::AddEffect(const CEnvelope<CAudioEffectParams*>* params, std::uint32_t key) {
    AddRecord(Call<&CAudioEffectUser::AddEffect>(params, key));
}

} // namespace FX::Audio

// --- Pictures and sound ----------------------------------------------------------------------------------------------
namespace AV {

void CRecTree::PushTimelineTransform(const CTimeXForm& transform) {
    AddRecord(Call<&CRenderUser::PushTimelineTransform>(transform));
}
void CRecTree::PopTimelineTransform() {
    AddRecord(Call<&CRenderUser::PopTimelineTransform>());
}
void CRecTree::PushClipRange(const CTRange& range) {
    AddRecord(Call<&CRenderUser::PushClipRange>(range));
}
void CRecTree::PopClipRange() {
    AddRecord(Call<&CRenderUser::PopClipRange>());
}

} // namespace AV

namespace AV::Video {

CVideoRenderUser* CRecTree::BeginComposite(const CRect* bounds) {
    return Begin(std::unique_ptr<CRecTree>(new CRecTree(this)), Call<&CVideoRenderUser::BeginComposite>(bounds));
}
void CRecTree::EndComposite() {
    AddRecord(Call<&CVideoRenderUser::EndComposite>());
    Close();
}
void CRecTree::Compose(const CString& fileName, std::int32_t stream, CTPos sourceStart, CTPos sourceEnd, bool repeat,
                       const CVideoStreamInfo* streamInfo, std::int32_t requestTag, bool mediaTime) {
    AddRecord(Call<&CVideoRenderUser::Compose>(fileName, stream, sourceStart, sourceEnd, repeat, streamInfo, requestTag,
                                               mediaTime));
}
void CRecTree::ComposeProcedural(const CEnvelope<CSourceParams*>* params, Kernel::CRefCount* op) {
    AddRecord(Call<&CVideoRenderUser::ComposeProcedural>(params, op));
}
CVideoRenderUser* CRecTree::BeginCompositeSource(const CRect* bounds) {
    return Begin(std::unique_ptr<CRecTree>(new CRecTree(this)), Call<&CVideoRenderUser::BeginCompositeSource>(bounds));
}
void CRecTree::EndCompositeSource() {
    AddRecord(Call<&CVideoRenderUser::EndCompositeSource>());
    Close();
}
void CRecTree::PushSamplingRate(double rate) {
    AddRecord(Call<&CVideoRenderUser::PushSamplingRate>(rate));
}
void CRecTree::PopSamplingRate() {
    AddRecord(Call<&CVideoRenderUser::PopSamplingRate>());
}
void CRecTree::PushTemporalResampling(std::int32_t method) {
    AddRecord(Call<&CVideoRenderUser::PushTemporalResampling>(method));
}
void CRecTree::PopTemporalResampling() {
    AddRecord(Call<&CVideoRenderUser::PopTemporalResampling>());
}
void CRecTree::PushBlendMode(LayerBlend mode) {
    AddRecord(Call<&CVideoRenderUser::PushBlendMode>(mode));
}
void CRecTree::PopBlendMode() {
    AddRecord(Call<&CVideoRenderUser::PopBlendMode>());
}
void CRecTree::PushOpacity(double opacity) {
    AddRecord(Call<&CVideoRenderUser::PushOpacity>(opacity));
}
void CRecTree::PopOpacity() {
    AddRecord(Call<&CVideoRenderUser::PopOpacity>());
}
void CRecTree::PushOpacityEnvelope(const CEnvelope<double>* envelope) {
    AddRecord(Call<&CVideoRenderUser::PushOpacityEnvelope>(envelope));
}
void CRecTree::PopOpacityEnvelope() {
    AddRecord(Call<&CVideoRenderUser::PopOpacityEnvelope>());
}
void CRecTree::PushCompositor(const CEnvelope<CCompositorParams*>* params, const CTRange* range, KeyInterpolation curve,
                              bool reverse, Kernel::CRefCount* op) {
    AddRecord(Call<&CVideoRenderUser::PushCompositor>(params, range, curve, reverse, op));
}
void CRecTree::PopCompositor() {
    AddRecord(Call<&CVideoRenderUser::PopCompositor>());
}
void CRecTree::PushAnimator(const CEnvelope<CAnimatorParams*>* params, const CTRange* range, KeyInterpolation curve,
                            bool reverse) {
    AddRecord(Call<&CVideoRenderUser::PushAnimator>(params, range, curve, reverse));
}
void CRecTree::PopAnimator() {
    AddRecord(Call<&CVideoRenderUser::PopAnimator>());
}
void CRecTree::PushSizeMode(SizeMode mode) {
    AddRecord(Call<&CVideoRenderUser::PushSizeMode>(mode));
}
void CRecTree::PopSizeMode() {
    AddRecord(Call<&CVideoRenderUser::PopSizeMode>());
}
void CRecTree::PushCropEnvelope(const CEnvelope<CCropParams*>* envelope) {
    AddRecord(Call<&CVideoRenderUser::PushCropEnvelope>(envelope));
}
void CRecTree::PopCropEnvelope() {
    AddRecord(Call<&CVideoRenderUser::PopCropEnvelope>());
}
void CRecTree::PushMotionEnvelope(const CEnvelope<CMotionParams*>* envelope) {
    AddRecord(Call<&CVideoRenderUser::PushMotionEnvelope>(envelope));
}
void CRecTree::PopMotionEnvelope() {
    AddRecord(Call<&CVideoRenderUser::PopMotionEnvelope>());
}
void CRecTree::PushSpatialResampling(ResampleOption::Type method) {
    AddRecord(Call<&CVideoRenderUser::PushSpatialResampling>(method));
}
void CRecTree::PopSpatialResampling() {
    AddRecord(Call<&CVideoRenderUser::PopSpatialResampling>());
}
void CRecTree::PushDeInterlaceMethod(DeInterlaceMethod method) {
    AddRecord(Call<&CVideoRenderUser::PushDeInterlaceMethod>(method));
}
void CRecTree::PopDeInterlaceMethod() {
    AddRecord(Call<&CVideoRenderUser::PopDeInterlaceMethod>());
}
void CRecTree::PushScrollDirection(ScrollDirection direction) {
    AddRecord(Call<&CVideoRenderUser::PushScrollDirection>(direction));
}
void CRecTree::PopScrollDirection() {
    AddRecord(Call<&CVideoRenderUser::PopScrollDirection>());
}
void CRecTree::PushParamsBaseFormat(const CDIBFormat& format) {
    AddRecord(Call<&CVideoRenderUser::PushParamsBaseFormat>(format));
}
void CRecTree::PopParamsBaseFormat() {
    AddRecord(Call<&CVideoRenderUser::PopParamsBaseFormat>());
}
void CRecTree::PushSpatialScale(double scale) {
    AddRecord(Call<&CVideoRenderUser::PushSpatialScale>(scale));
}
void CRecTree::PopSpatialScale() {
    AddRecord(Call<&CVideoRenderUser::PopSpatialScale>());
}
CVideoEffectUser* CRecTree::CreateEffectsComposite() {
    return Begin(std::make_unique<FX::CRecTree>(this), Call<&CVideoRenderUser::CreateEffectsComposite>());
}
void CRecTree::ReleaseEffectsComposite(CVideoEffectUser* effects) {
    if (auto* const recorder = dynamic_cast<FX::CRecTree*>(effects)) {
        AddRecord(Call<&CVideoRenderUser::ReleaseEffectsComposite>(recorder->GetID()));
        recorder->Release();
    }
}
void CRecTree::PushEffects(CVideoEffectUser* effects) {
    const auto* const recorder = dynamic_cast<FX::CRecTree*>(effects);
    AddRecord(Call<&CVideoRenderUser::PushEffects>(recorder ? recorder->GetID() : 0));
}
void CRecTree::PopEffects() {
    AddRecord(Call<&CVideoRenderUser::PopEffects>());
}

} // namespace AV::Video

namespace AV::Audio {

CAudioRenderUser* CRecTree::BeginComposite(const CTRange* range) {
    return Begin(std::unique_ptr<CRecTree>(new CRecTree(this)), Call<&CAudioRenderUser::BeginComposite>(range));
}
void CRecTree::EndComposite(std::int32_t) {
    AddRecord(Call<&CAudioRenderUser::EndComposite>(0)); // only who renders at once keeps levels
    Close();
}
void CRecTree::Compose(const CString& fileName, std::int32_t stream, CTPos sourceStart, CTPos sourceEnd, bool repeat,
                       const CAudioStreamInfo* streamInfo, std::int32_t requestTag, bool mediaTime) {
    AddRecord(Call<&CAudioRenderUser::Compose>(fileName, stream, sourceStart, sourceEnd, repeat, streamInfo, requestTag,
                                               mediaTime));
}
void CRecTree::PushGain(const CGain& gain) {
    AddRecord(Call<&CAudioRenderUser::PushGain>(gain));
}
void CRecTree::PopGain() {
    AddRecord(Call<&CAudioRenderUser::PopGain>());
}
void CRecTree::PushInvert(bool invert) {
    AddRecord(Call<&CAudioRenderUser::PushInvert>(invert));
}
void CRecTree::PopInvert() {
    AddRecord(Call<&CAudioRenderUser::PopInvert>());
}
void CRecTree::PushVolumeEnvelope(const CEnvelope<double>* envelope) {
    AddRecord(Call<&CAudioRenderUser::PushVolumeEnvelope>(envelope));
}
void CRecTree::PopVolumeEnvelope() {
    AddRecord(Call<&CAudioRenderUser::PopVolumeEnvelope>());
}
void CRecTree::PushStereoPan(double pan) {
    AddRecord(Call<&CAudioRenderUser::PushStereoPan>(pan));
}
void CRecTree::PopStereoPan() {
    AddRecord(Call<&CAudioRenderUser::PopStereoPan>());
}
void CRecTree::PushStereoPanEnvelope(const CEnvelope<double>* envelope) {
    AddRecord(Call<&CAudioRenderUser::PushStereoPanEnvelope>(envelope));
}
void CRecTree::PopStereoPanEnvelope() {
    AddRecord(Call<&CAudioRenderUser::PopStereoPanEnvelope>());
}
void CRecTree::PushPanMode(std::int32_t mode) {
    AddRecord(Call<&CAudioRenderUser::PushPanMode>(mode));
}
void CRecTree::PopPanMode() {
    AddRecord(Call<&CAudioRenderUser::PopPanMode>());
}
CAudioEffectUser* CRecTree::CreateEffectsComposite() {
    return Begin(std::make_unique<FX::Audio::CRecTree>(this), Call<&CAudioRenderUser::CreateEffectsComposite>());
}
void CRecTree::ReleaseEffectsComposite(CAudioEffectUser* effects) {
    if (auto* const recorder = dynamic_cast<FX::Audio::CRecTree*>(effects)) {
        AddRecord(Call<&CAudioRenderUser::ReleaseEffectsComposite>(recorder->GetID()));
        recorder->Release();
    }
}
void CRecTree::PushEffects(CAudioEffectUser* effects) {
    const auto* const recorder = dynamic_cast<FX::Audio::CRecTree*>(effects);
    AddRecord(Call<&CAudioRenderUser::PushEffects>(recorder ? recorder->GetID() : 0));
}
void CRecTree::PopEffects() {
    AddRecord(Call<&CAudioRenderUser::PopEffects>());
}

} // namespace AV::Audio

// --- Stored names ----------------------------------------------------------------------------------------------------
namespace {

template<auto Operation>
void Enter(const std::string& qualifiedName) {
    static const std::string stored = "class OrvanAV::Rec::" + qualifiedName;
    static const std::string plain = stored.substr(stored.rfind(':') + 1);
    const Persist::Class<TCall<Operation>> entered(stored.c_str(), plain.c_str());
}

[[maybe_unused]] const bool areEntered = [] {
    Enter<&CVideoEffectUser::BeginComposite>("FX::CBeginComposite");
    Enter<&CVideoEffectUser::EndComposite>("FX::CEndComposite");
    Enter<&CVideoEffectUser::PushOpacity>("FX::CPushOpacity");
    Enter<&CVideoEffectUser::PopOpacity>("FX::CPopOpacity");
    Enter<&CVideoEffectUser::PushOpacityEnvelope>("FX::CPushOpacityEnvelope");
    Enter<&CVideoEffectUser::PopOpacityEnvelope>("FX::CPopOpacityEnvelope");
    Enter<&CVideoEffectUser::PushParamsBaseFormat>("FX::CPushParamsBaseFormat");
    Enter<&CVideoEffectUser::PopParamsBaseFormat>("FX::CPopParamsBaseFormat");
    Enter<&CVideoEffectUser::PushScale>("FX::CPushScale");
    Enter<&CVideoEffectUser::PopScale>("FX::CPopScale");
    Enter<&CVideoEffectUser::AddEffect>("FX::CAddEffect");
    Enter<&CRenderUser::PushTimelineTransform>("AV::CPushTimelineTransform");
    Enter<&CRenderUser::PopTimelineTransform>("AV::CPopTimelineTransform");
    Enter<&CRenderUser::PushClipRange>("AV::CPushClipRange");
    Enter<&CRenderUser::PopClipRange>("AV::CPopClipRange");
    Enter<&CVideoRenderUser::BeginComposite>("AV::Video::CBeginComposite");
    Enter<&CVideoRenderUser::EndComposite>("AV::Video::CEndComposite");
    Enter<&CVideoRenderUser::Compose>("AV::Video::CCompose");
    Enter<&CVideoRenderUser::ComposeProcedural>("AV::Video::CComposeProcedural");
    Enter<&CVideoRenderUser::BeginCompositeSource>("AV::Video::CBeginCompositeSource");
    Enter<&CVideoRenderUser::EndCompositeSource>("AV::Video::CEndCompositeSource");
    Enter<&CVideoRenderUser::PushSamplingRate>("AV::Video::CPushSamplingRate");
    Enter<&CVideoRenderUser::PopSamplingRate>("AV::Video::CPopSamplingRate");
    Enter<&CVideoRenderUser::PushTemporalResampling>("AV::Video::CPushTemporalResampling");
    Enter<&CVideoRenderUser::PopTemporalResampling>("AV::Video::CPopTemporalResampling");
    Enter<&CVideoRenderUser::PushBlendMode>("AV::Video::CPushBlendMode");
    Enter<&CVideoRenderUser::PopBlendMode>("AV::Video::CPopBlendMode");
    Enter<&CVideoRenderUser::PushOpacity>("AV::Video::CPushOpacity");
    Enter<&CVideoRenderUser::PopOpacity>("AV::Video::CPopOpacity");
    Enter<&CVideoRenderUser::PushOpacityEnvelope>("AV::Video::CPushOpacityEnvelope");
    Enter<&CVideoRenderUser::PopOpacityEnvelope>("AV::Video::CPopOpacityEnvelope");
    Enter<&CVideoRenderUser::PushCompositor>("AV::Video::CPushCompositor");
    Enter<&CVideoRenderUser::PopCompositor>("AV::Video::CPopCompositor");
    Enter<&CVideoRenderUser::PushAnimator>("AV::Video::CPushAnimator");
    Enter<&CVideoRenderUser::PopAnimator>("AV::Video::CPopAnimator");
    Enter<&CVideoRenderUser::PushSizeMode>("AV::Video::CPushSizeMode");
    Enter<&CVideoRenderUser::PopSizeMode>("AV::Video::CPopSizeMode");
    Enter<&CVideoRenderUser::PushCropEnvelope>("AV::Video::CPushCropEnvelope");
    Enter<&CVideoRenderUser::PopCropEnvelope>("AV::Video::CPopCropEnvelope");
    Enter<&CVideoRenderUser::PushMotionEnvelope>("AV::Video::CPushMotionEnvelope");
    Enter<&CVideoRenderUser::PopMotionEnvelope>("AV::Video::CPopMotionEnvelope");
    Enter<&CVideoRenderUser::PushSpatialResampling>("AV::Video::CPushSpatialResampling");
    Enter<&CVideoRenderUser::PopSpatialResampling>("AV::Video::CPopSpatialResampling");
    Enter<&CVideoRenderUser::PushDeInterlaceMethod>("AV::Video::CPushDeInterlaceMethod");
    Enter<&CVideoRenderUser::PopDeInterlaceMethod>("AV::Video::CPopDeInterlaceMethod");
    Enter<&CVideoRenderUser::PushScrollDirection>("AV::Video::CPushScrollDirection");
    Enter<&CVideoRenderUser::PopScrollDirection>("AV::Video::CPopScrollDirection");
    Enter<&CVideoRenderUser::PushParamsBaseFormat>("AV::Video::CPushParamsBaseFormat");
    Enter<&CVideoRenderUser::PopParamsBaseFormat>("AV::Video::CPopParamsBaseFormat");
    Enter<&CVideoRenderUser::PushSpatialScale>("AV::Video::CPushSpatialScale");
    Enter<&CVideoRenderUser::PopSpatialScale>("AV::Video::CPopSpatialScale");
    Enter<&CVideoRenderUser::CreateEffectsComposite>("AV::Video::CCreateEffectsComposite");
    Enter<&CVideoRenderUser::ReleaseEffectsComposite>("AV::Video::CReleaseEffectsComposite");
    Enter<&CVideoRenderUser::PushEffects>("AV::Video::CPushEffects");
    Enter<&CVideoRenderUser::PopEffects>("AV::Video::CPopEffects");
    Enter<&CAudioEffectUser::BeginComposite>("FX::Audio::CBeginComposite");
    Enter<&CAudioEffectUser::EndComposite>("FX::Audio::CEndComposite");
    Enter<&CAudioEffectUser::PushMixEnvelope>("FX::Audio::CPushMixEnvelope");
    Enter<&CAudioEffectUser::PopMixEnvelope>("FX::Audio::CPopMixEnvelope");
    Enter<&CAudioEffectUser::AddEffect>("FX::Audio::CAddEffect");
    Enter<&CAudioRenderUser::BeginComposite>("AV::Audio::CBeginComposite");
    Enter<&CAudioRenderUser::EndComposite>("AV::Audio::CEndComposite");
    Enter<&CAudioRenderUser::Compose>("AV::Audio::CCompose");
    Enter<&CAudioRenderUser::PushGain>("AV::Audio::CPushGain");
    Enter<&CAudioRenderUser::PopGain>("AV::Audio::CPopGain");
    Enter<&CAudioRenderUser::PushInvert>("AV::Audio::CPushInvert");
    Enter<&CAudioRenderUser::PopInvert>("AV::Audio::CPopInvert");
    Enter<&CAudioRenderUser::PushVolumeEnvelope>("AV::Audio::CPushVolumeEnvelope");
    Enter<&CAudioRenderUser::PopVolumeEnvelope>("AV::Audio::CPopVolumeEnvelope");
    Enter<&CAudioRenderUser::PushStereoPan>("AV::Audio::CPushStereoPan");
    Enter<&CAudioRenderUser::PopStereoPan>("AV::Audio::CPopStereoPan");
    Enter<&CAudioRenderUser::PushStereoPanEnvelope>("AV::Audio::CPushStereoPanEnvelope");
    Enter<&CAudioRenderUser::PopStereoPanEnvelope>("AV::Audio::CPopStereoPanEnvelope");
    Enter<&CAudioRenderUser::PushPanMode>("AV::Audio::CPushPanMode");
    Enter<&CAudioRenderUser::PopPanMode>("AV::Audio::CPopPanMode");
    Enter<&CAudioRenderUser::CreateEffectsComposite>("AV::Audio::CCreateEffectsComposite");
    Enter<&CAudioRenderUser::ReleaseEffectsComposite>("AV::Audio::CReleaseEffectsComposite");
    Enter<&CAudioRenderUser::PushEffects>("AV::Audio::CPushEffects");
    Enter<&CAudioRenderUser::PopEffects>("AV::Audio::CPopEffects");
    return true;
}();

} // namespace
} // namespace OrvanAV::Rec
