#pragma once

// The recorders: each writes down what is called on one interface. To describe a film, make a root, describe on it,
// take its list with GetRecList, and delete it.

#include "engine/description/Record.h"

namespace OrvanAV::Rec {

// Effect stacks. They belong to the recorder on which they were created.
namespace FX {

class CRecTree : public Rec::CRecTree, public CVideoEffectUser {
public:
    explicit CRecTree(Rec::CRecTree* parent) : Rec::CRecTree(parent) {}
    void Release() { Close(); }

    CVideoEffectUser* BeginComposite() override;
    void EndComposite() override;
    void PushOpacity(double opacity) override;
    void PopOpacity() override;
    void PushOpacityEnvelope(const CEnvelope<double>* envelope) override;
    void PopOpacityEnvelope() override;
    void PushParamsBaseFormat(const CDIBFormat& format) override;
    void PopParamsBaseFormat() override;
    void PushScale(double scale) override;
    void PopScale() override;
    void AddEffect(const CEnvelope<CEffectParams*>* params, std::uint32_t key, Kernel::CRefCount* op) override;
};

namespace Audio {

class CRecTree : public Rec::CRecTree, public CAudioEffectUser {
public:
    explicit CRecTree(Rec::CRecTree* parent) : Rec::CRecTree(parent) {}
    void Release() { Close(); }

    CAudioEffectUser* BeginComposite() override;
    void EndComposite() override;
    void PushMixEnvelope(const CEnvelope<double>* envelope) override;
    void PopMixEnvelope() override;
    void AddEffect(const CEnvelope<CAudioEffectParams*>* params, std::uint32_t key) override;
};

} // namespace Audio
} // namespace FX

namespace AV {

// What pictures and sound have in common.
class CRecTree : public Rec::CRecTree, public virtual CRenderUser {
public:
    void PushTimelineTransform(const CTimeXForm& transform) override;
    void PopTimelineTransform() override;
    void PushClipRange(const CTRange& range) override;
    void PopClipRange() override;

protected:
    CRecTree() = default;
    explicit CRecTree(Rec::CRecTree* parent) : Rec::CRecTree(parent) {}
};

namespace Video {

class CRecTree : public AV::CRecTree, public CVideoRenderUser {
public:
    CRecTree() = default;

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
    void PushBlendMode(LayerBlend mode) override;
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

private:
    explicit CRecTree(Rec::CRecTree* parent) : AV::CRecTree(parent) {}
};

} // namespace Video

namespace Audio {

class CRecTree : public AV::CRecTree, public CAudioRenderUser {
public:
    CRecTree() = default;

    CAudioRenderUser* BeginComposite(const CTRange* range) override;
    void EndComposite(std::int32_t meterKey) override;
    void Compose(const CString& fileName, std::int32_t stream, CTPos sourceStart, CTPos sourceEnd, bool repeat,
                 const CAudioStreamInfo* streamInfo, std::int32_t requestTag, bool mediaTime) override;
    void PushGain(const CGain& gain) override;
    void PopGain() override;
    void PushInvert(bool invert) override;
    void PopInvert() override;
    void PushVolumeEnvelope(const CEnvelope<double>* envelope) override;
    void PopVolumeEnvelope() override;
    void PushStereoPan(double pan) override;
    void PopStereoPan() override;
    void PushStereoPanEnvelope(const CEnvelope<double>* envelope) override;
    void PopStereoPanEnvelope() override;
    void PushPanMode(std::int32_t mode) override;
    void PopPanMode() override;
    CAudioEffectUser* CreateEffectsComposite() override;
    void ReleaseEffectsComposite(CAudioEffectUser* effects) override;
    void PushEffects(CAudioEffectUser* effects) override;
    void PopEffects() override;

private:
    explicit CRecTree(Rec::CRecTree* parent) : AV::CRecTree(parent) {}
};

} // namespace Audio
} // namespace AV
} // namespace OrvanAV::Rec
