#pragma once

// How a film is described to whoever renders, records or compares it.
//
// State is pushed, applies to all that is placed until it is popped, and nests: each push has its pop on the same
// object, those of one kind in reverse order. A composite is described on the object that its Begin call returns, and
// ended by calling End on that object, which is gone then; its parent is left alone in between. A Begin that returns
// null needs nothing of the composite: describe none of it, and do not end it.
//
// Effects: CreateEffectsComposite, describe them on what it returns, PushEffects, ReleaseEffectsComposite, the content
// that they apply to, PopEffects.
//
// Everything handed over is only borrowed for the call. Times are local ones: the transforms pushed so far map them to
// the timeline. One thread describes at a time.

#include "engine/description/RenderTypes.h"
#include "engine/foundation/PictureUtilities.h"
#include "engine/foundation/TimeTransform.h"
#include "engine/parameters/KeyInterpolation.h"
#include "platform/raster/RasterTypes.h"

#include <cstdint>

class CRect;
class CString;

namespace Kernel {
class CRefCount;
}

namespace OrvanAV {

class CAnimatorParams;
class CAudioEffectParams;
class CAudioStreamInfo;
class CCompositorParams;
class CCropParams;
class CDIBFormat;
class CEffectParams;
class CGain;
class CMotionParams;
class CSourceParams;
class CVideoStreamInfo;
template<class V>
class CEnvelope;

class CAudioEffectUser;
class CAudioRenderUser;
class CRenderUser;
class CVideoEffectUser;
class CVideoRenderUser;

// A target that needs only part of a film. When a recorded description is replayed, parts that it does not need are
// left out.
class CReplayFilter {
public:
    // Whether content inside the clip range can matter. The transform maps the range to the times of the object on
    // which it was described.
    virtual bool Needs(const CTimeXForm& toComposite, const CTRange& clip) const = 0;

protected:
    ~CReplayFilter() = default;
};

class CRenderBase {
public:
    // This object as one of the interfaces below, or null.
    virtual CRenderUser* GetRenderUser() { return nullptr; }
    virtual CVideoRenderUser* GetVideoRenderUser() { return nullptr; }
    virtual CAudioRenderUser* GetAudioRenderUser() { return nullptr; }
    virtual CVideoEffectUser* GetVideoEffectUser() { return nullptr; }
    virtual CAudioEffectUser* GetAudioEffectUser() { return nullptr; }
    virtual const CReplayFilter* GetReplayFilter() const { return nullptr; } // null: all of the film matters
    virtual ~CRenderBase() = default;

protected:
    CRenderBase() = default;
    CRenderBase(const CRenderBase&) = delete;
    CRenderBase& operator=(const CRenderBase&) = delete;
};

class CRenderUser : public virtual CRenderBase {
public:
    CRenderUser* GetRenderUser() override { return this; }

    virtual void PushTimelineTransform(const CTimeXForm& transform) = 0; // from the new local times to the old ones
    virtual void PopTimelineTransform() = 0;
    virtual void PushClipRange(const CTRange& range) = 0; // nothing shows outside
    virtual void PopClipRange() = 0;
};

class CVideoRenderUser : public virtual CRenderUser {
public:
    CVideoRenderUser* GetVideoRenderUser() override { return this; }

    // Layers mixed into one picture, which is then laid over what came before. Null bounds: those of the parent.
    virtual CVideoRenderUser* BeginComposite(const CRect* bounds) = 0;
    virtual void EndComposite() = 0;
    // A stream of a file. Media times count the stream's own units, frames at a constant rate; others are ticks from
    // its start. What the stream's description says replaces what the file does; it may be null.
    virtual void Compose(const CString& fileName, std::int32_t stream, CTPos sourceStart, CTPos sourceEnd, bool repeat,
                         const CVideoStreamInfo* streamInfo, std::int32_t requestTag, bool mediaTime) = 0;
    virtual void ComposeProcedural(const CEnvelope<CSourceParams*>* params, Kernel::CRefCount* op) = 0;
    // As a composite, but the finished picture is a source like any other, and scrolls.
    virtual CVideoRenderUser* BeginCompositeSource(const CRect* bounds) = 0;
    virtual void EndCompositeSource() = 0;

    virtual void PushSamplingRate(double rate) = 0; // frames a second in which sources are stepped through
    virtual void PopSamplingRate() = 0;
    virtual void PushTemporalResampling(std::int32_t method) = 0;
    virtual void PopTemporalResampling() = 0;
    virtual void PushBlendMode(LayerBlend mode) = 0;
    virtual void PopBlendMode() = 0;
    virtual void PushOpacity(double opacity) = 0; // opacities multiply
    virtual void PopOpacity() = 0;
    virtual void PushOpacityEnvelope(const CEnvelope<double>* envelope) = 0; // null: 1
    virtual void PopOpacityEnvelope() = 0;

    // A transition, or an animation of text, that runs over the range. Null params: none.
    virtual void PushCompositor(const CEnvelope<CCompositorParams*>* params, const CTRange* range,
                                KeyInterpolation curve, bool reverse, Kernel::CRefCount* op) = 0;
    virtual void PopCompositor() = 0;
    virtual void PushAnimator(const CEnvelope<CAnimatorParams*>* params, const CTRange* range, KeyInterpolation curve,
                              bool reverse) = 0;
    virtual void PopAnimator() = 0;

    virtual void PushSizeMode(SizeMode mode) = 0;
    virtual void PopSizeMode() = 0;
    virtual void PushCropEnvelope(const CEnvelope<CCropParams*>* envelope) = 0; // for SizeMode_Crop
    virtual void PopCropEnvelope() = 0;
    virtual void PushMotionEnvelope(const CEnvelope<CMotionParams*>* envelope) = 0; // motions follow one another
    virtual void PopMotionEnvelope() = 0;
    virtual void PushSpatialResampling(ResampleOption::Type method) = 0;
    virtual void PopSpatialResampling() = 0;
    virtual void PushDeInterlaceMethod(DeInterlaceMethod method) = 0;
    virtual void PopDeInterlaceMethod() = 0;
    virtual void PushScrollDirection(ScrollDirection direction) = 0; // of the composite sources begun under it
    virtual void PopScrollDirection() = 0;

    // For which frame the parameters of what follows were made, or how much larger they have to become. The innermost
    // of both kinds applies.
    virtual void PushParamsBaseFormat(const CDIBFormat& format) = 0;
    virtual void PopParamsBaseFormat() = 0;
    virtual void PushSpatialScale(double scale) = 0;
    virtual void PopSpatialScale() = 0;

    virtual CVideoEffectUser* CreateEffectsComposite() = 0;
    virtual void ReleaseEffectsComposite(CVideoEffectUser* effects) = 0; // null is ignored
    virtual void PushEffects(CVideoEffectUser* effects) = 0;
    virtual void PopEffects() = 0;
};

class CAudioRenderUser : public virtual CRenderUser {
public:
    CAudioRenderUser* GetAudioRenderUser() override { return this; }

    virtual CAudioRenderUser* BeginComposite(const CTRange* range) = 0; // null: the range of its parent
    virtual void EndComposite(std::int32_t meterKey) = 0; // its levels are kept under the key, unless that is 0
    virtual void Compose(const CString& fileName, std::int32_t stream, CTPos sourceStart, CTPos sourceEnd, bool repeat,
                         const CAudioStreamInfo* streamInfo, std::int32_t requestTag, bool mediaTime) = 0; // as video

    virtual void PushGain(const CGain& gain) = 0; // decibels add up
    virtual void PopGain() = 0;
    virtual void PushInvert(bool invert) = 0; // inverting twice changes nothing
    virtual void PopInvert() = 0;
    virtual void PushVolumeEnvelope(const CEnvelope<double>* envelope) = 0; // null: no change, here and below
    virtual void PopVolumeEnvelope() = 0;
    virtual void PushStereoPan(double pan) = 0;
    virtual void PopStereoPan() = 0;
    virtual void PushStereoPanEnvelope(const CEnvelope<double>* envelope) = 0;
    virtual void PopStereoPanEnvelope() = 0;
    virtual void PushPanMode(std::int32_t mode) = 0;
    virtual void PopPanMode() = 0;

    virtual CAudioEffectUser* CreateEffectsComposite() = 0;
    virtual void ReleaseEffectsComposite(CAudioEffectUser* effects) = 0; // null is ignored
    virtual void PushEffects(CAudioEffectUser* effects) = 0;
    virtual void PopEffects() = 0;
};

// The effects of a video object. The key tells an effect from all others: what it remembers from frame to frame is kept
// under it, unless it is 0.
class CVideoEffectUser : public virtual CRenderBase {
public:
    CVideoEffectUser* GetVideoEffectUser() override { return this; }

    virtual CVideoEffectUser* BeginComposite() = 0;
    virtual void EndComposite() = 0;
    virtual void PushOpacity(double opacity) = 0;
    virtual void PopOpacity() = 0;
    virtual void PushOpacityEnvelope(const CEnvelope<double>* envelope) = 0; // null: 1
    virtual void PopOpacityEnvelope() = 0;
    virtual void PushParamsBaseFormat(const CDIBFormat& format) = 0;
    virtual void PopParamsBaseFormat() = 0;
    virtual void PushScale(double scale) = 0;
    virtual void PopScale() = 0;
    virtual void AddEffect(const CEnvelope<CEffectParams*>* params, std::uint32_t key, Kernel::CRefCount* op) = 0;
};

class CAudioEffectUser : public virtual CRenderBase {
public:
    CAudioEffectUser* GetAudioEffectUser() override { return this; }

    virtual CAudioEffectUser* BeginComposite() = 0;
    virtual void EndComposite() = 0;
    virtual void PushMixEnvelope(const CEnvelope<double>* envelope) = 0;
    virtual void PopMixEnvelope() = 0;
    virtual void AddEffect(const CEnvelope<CAudioEffectParams*>* params, std::uint32_t key) = 0; // null adds nothing
};

} // namespace OrvanAV
