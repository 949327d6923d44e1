#pragma once

// Small films, described without a document: for tests and benchmarks.

#include "engine/description/Recorders.h"
#include "engine/effects/EffectParams.h"
#include "engine/parameters/MotionParams.h"
#include "engine/transitions/XFadeParams.h"
#include "engine/video/VideoPipeline.h"

namespace OrvanAV {

// A part of a file's stream. All times are seconds.
template<class User>
void Place(User& user, double start, const CString& file, int stream, double sourceStart, double duration,
           int tag = 0) {
    user.PushTimelineTransform(CTimeXForm(1, CDouble128(CTPos(Seconds(start)).GetSamples())));
    user.PushClipRange(CTRange(CTPos(0), CTPos(Seconds(duration))));
    user.Compose(file, stream, CTPos(Seconds(sourceStart)), CTPos(Seconds(sourceStart + duration)), false, nullptr, tag,
                 false);
    user.PopClipRange();
    user.PopTimelineTransform();
}

// The first clip begins at 0. The second comes over its end, and is as long.
inline void PlaceTransition(CVideoRenderUser& user, const CCompositorParams& params, const CString& first,
                            const CString& second, double length, double fade) {
    const CParamsEnvelope<CCompositorParams, CCompositorOp> transition(&params);
    const CTRange both(CTPos(Seconds(length - fade)), CTPos(Seconds(length)));
    CVideoRenderUser* const track = user.BeginComposite(nullptr);
    Place(*track, 0, first, 0, 0, length);
    track->PushCompositor(&transition, &both, KeyInterpolation_Linear, false, nullptr);
    Place(*track, length - fade, second, 0, 0, length);
    track->PopCompositor();
    track->EndComposite();
}
inline void PlaceCrossFade(CVideoRenderUser& user, const CString& first, const CString& second, double length,
                           double fade) {
    PlaceTransition(user, Compositors::CXFadeParams(), first, second, length, fade);
}

// On a track of its own.
inline void PlaceWithEffects(CVideoRenderUser& user, const CString& file, double length,
                             const std::vector<Kernel::CPtr<CEffectParams>>& effects, double opacity = 1) {
    CVideoEffectUser* const group = user.CreateEffectsComposite();
    group->PushOpacity(opacity);
    CVideoEffectUser* const inner = group->BeginComposite();
    for (const auto& effect : effects) {
        const CParamsEnvelope<CEffectParams, CEffectOp> keys(effect);
        inner->AddEffect(&keys, 0, nullptr);
    }
    inner->EndComposite();
    group->PopOpacity();
    user.PushEffects(group);
    CVideoRenderUser* const track = user.BeginComposite(nullptr);
    Place(*track, 0, file, 0, 0, length);
    track->EndComposite();
    user.PopEffects();
    user.ReleaseEffectsComposite(group);
}

// At half its size, turned and a little transparent, it moves from the left edge of the frame to the right one.
inline void PlaceOverlay(CVideoRenderUser& user, const CString& file, double length) {
    CMotionParams params;
    params.SetS(O2DLtScale(0.5, 0.5));
    params.SetRotation(0.5);
    CParamsEnvelope<CMotionParams, CParamsTarget> motion(&params);
    for (const double part : {0.0, 1.0}) {
        decltype(motion)::Key key;
        key.time = CTPos(Seconds(part * length));
        key.value = params.Clone();
        key.value->SetPosX(part / 2 - 0.25);
        motion.AddKey(key);
    }
    user.PushOpacity(0.75);
    CVideoRenderUser* const track = user.BeginComposite(nullptr);
    track->PushMotionEnvelope(&motion);
    Place(*track, 0, file, 0, 0, length);
    track->PopMotionEnvelope();
    track->EndComposite();
    user.PopOpacity();
}

// As films are played.
inline CVideoPipeline::FrameSettings GetFrameSettings(const CVideoStreamInfo& format, double scale = 1) {
    CVideoPipeline::FrameSettings settings;
    settings.frameToTimeline = CTimeXForm(GetScaleToStandard(format.GetFrameRate()), 0);
    settings.format = format;
    settings.outputTransform = O2DLtScale(scale, scale);
    settings.outputRect = settings.outputTransform.ApplyTo(CRect({}, format.GetDIBFormat().GetFrameSize()));
    CAVQuality quality;
    InitQuality(quality, 2);
    settings.quality = quality.video;
    return settings;
}

// Of an engine whose mine answers at once. Null when it cannot be made.
inline Kernel::CPtr<CVideoFrame> RenderFrame(RenderServices& engine, const Rec::CRecList& film,
                                             const CVideoPipeline::FrameSettings& settings, int frame, int threads = 1,
                                             bool optimise = true) {
    const Kernel::CPtr<CVideoPipeline> pipeline(new CVideoPipeline(engine, nullptr));
    pipeline->SetThreadCount(threads);
    pipeline->BuildNodeTree(frame, film, settings);
    pipeline->Build(optimise, false);
    pipeline->RequestSources(nullptr, true);
    const Kernel::CPtr<CVideoFrame> made = pipeline->Pull() == CmdDone ? pipeline->GetOutputFrame() : nullptr;
    pipeline->Stop();
    return made;
}
inline Kernel::CPtr<CVideoFrame> RenderFrame(RenderServices& engine, const Rec::CRecList& film,
                                             const CVideoStreamInfo& format, int frame, int threads = 1,
                                             double scale = 1) {
    return RenderFrame(engine, film, GetFrameSettings(format, scale), frame, threads);
}

} // namespace OrvanAV
