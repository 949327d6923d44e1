// How the film's pictures are described to the render engine. What is pushed is popped again, kind by kind.

#include "app/document/Animation.h"
#include "app/document/DescribeAudio.h"
#include "app/document/DrawObjects.h"
#include "app/document/Effects.h"
#include "app/document/EnvelopeKinds.h"
#include "app/document/Glimpse.h"
#include "app/document/Timeline.h"
#include "app/document/Transition.h"
#include "app/document/TreeIterator.h"
#include "engine/description/RenderUsers.h"
#include "engine/effects/SourceParams.h"
#include "engine/text/AnimatorParams.h"

#include <algorithm>

namespace Timeline {

using namespace OrvanAV;

namespace {

using CompositorEnvelope = CParamsEnvelope<CCompositorParams, CCompositorOp>;
using AnimatorEnvelope = CParamsEnvelope<CAnimatorParams, CParamsTarget>;

// While some of them are soloed, only these are described.
std::vector<const CVideoObject*> GetDescribed(const std::vector<const CTimeObject*>& objects) {
    std::vector<const CVideoObject*> pictures;
    for (const CTimeObject* object : objects) {
        if (const auto* const picture = dynamic_cast<const CVideoObject*>(object)) {
            pictures.push_back(picture);
        }
    }
    if (std::ranges::any_of(pictures, &CVideoObject::IsSoloed)) {
        std::erase_if(pictures, [](const CVideoObject* picture) { return !picture->IsSoloed(); });
    }
    return pictures;
}

// The last child lies at the bottom.
void DescribeChildren(const CTimeObject& parent, CVideoRenderUser& user) {
    std::vector<const CTimeObject*> children;
    for (const CTimeObject* child = parent.GetChild(); child; child = child->GetRightSibling()) {
        children.push_back(child);
    }
    std::reverse(children.begin(), children.end());
    for (const CVideoObject* const picture : GetDescribed(children)) {
        picture->RenderVideo(&user);
    }
}

CTimeXForm Shift(CTPos by) {
    return {1, CDouble128(by.GetSamples())};
}

// Each answers whether there is anything to push, so that the pop does the same.
bool FillTransition(const CTransition* transition, CompositorEnvelope& params) {
    return transition && !transition->GetLocalRange().IsEmpty() && transition->FillCompositorEnvelope(params) &&
           params.GetDefaultParams();
}
bool FillAnimation(const CAnimation* animation, bool evenMuted, AnimatorEnvelope& params) {
    return animation && (evenMuted || !animation->IsMuted()) && !animation->GetLocalRange().IsEmpty() &&
           animation->FillAnimatorEnvelope(params) && params.GetDefaultParams();
}

void PushTransition(const CTransition* transition, bool out, CVideoRenderUser& user) {
    CompositorEnvelope params;
    if (FillTransition(transition, params)) {
        const CTRange range = transition->GetLocalRange();
        user.PushSpatialScale(transition->GetEnvelope()->GetSpatialScale());
        user.PushCompositor(&params, &range, transition->GetMode(), out, nullptr);
        user.PopSpatialScale();
    }
}
void PopTransition(const CTransition* transition, CVideoRenderUser& user) {
    CompositorEnvelope params;
    if (FillTransition(transition, params)) {
        user.PopCompositor();
    }
}

void PushAnimation(const CAnimation* animation, bool out, bool evenMuted, CVideoRenderUser& user) {
    AnimatorEnvelope params;
    if (FillAnimation(animation, evenMuted, params)) {
        const CTRange range = animation->GetLocalRange();
        user.PushSpatialScale(animation->GetEnvelope()->GetSpatialScale());
        user.PushAnimator(&params, &range, animation->GetMode(), out);
        user.PopSpatialScale();
    }
}
void PopAnimation(const CAnimation* animation, bool evenMuted, CVideoRenderUser& user) {
    AnimatorEnvelope params;
    if (FillAnimation(animation, evenMuted, params)) {
        user.PopAnimator();
    }
}

void ComposeParams(const CKeyframeEnvelope& envelope, CVideoRenderUser& user) {
    CParamsEnvelope<CSourceParams, CSourceOp> params;
    FillEngineEnvelope(envelope, params);
    user.PushSpatialScale(envelope.GetSpatialScale());
    user.ComposeProcedural(&params, nullptr);
    user.PopSpatialScale();
}

} // namespace

// --- All objects -----------------------------------------------------------------------------------------------------
void CVideoObject::RenderVideo(CVideoRenderUser* user) const {
    if (!IsMuted()) {
        PushVideoState(user);
        ComposeVideo(user);
        PopVideoState(user);
    }
}

void CVideoObject::PushVideoState(CVideoRenderUser* user) const {
    user->PushOpacity(m_opacity);
    user->PushBlendMode(m_blendMode);
    m_envelopes->PushEnvelopes(user);
    m_effects->PushEffects(user);
}

void CVideoObject::ComposeVideo(CVideoRenderUser* user) const {
    if (CVideoRenderUser* const layers = user->BeginComposite(nullptr)) {
        DescribeChildren(*GetTimeObject(), *layers);
        layers->EndComposite();
    }
}

void CVideoObject::PopVideoState(CVideoRenderUser* user) const {
    m_effects->PopEffects(user);
    m_envelopes->PopEnvelopes(user);
    user->PopBlendMode();
    user->PopOpacity();
}

// Its own opacity, times those of its track and groups.
static double GetOpacityInFilm(const CTimeObject& object) {
    double opacity = 1;
    for (CTreeIterator_Ancestors<const CVideoObject, const CTimeObject> i(object); i.Get(); i.Next()) {
        opacity *= i.Get()->GetOpacity();
    }
    return opacity;
}

// As if the timeline began with the object.
void CVideoObject::RenderVideoAlone(CVideoRenderUser* user, bool withEffects, bool withEnvelopes) const {
    const CTimeObject& object = *GetTimeObject();
    if (withEnvelopes) {
        m_envelopes->PushEnvelopes(user);
    }
    if (withEffects) {
        user->PushOpacity(GetOpacityInFilm(object));
        m_effects->PushEffects(user);
    }
    // In one: where the clip stands does not show in it, and pictures that were made before it moved still serve.
    user->PushTimelineTransform(object.GetTimelineXForm() + Shift(-object.GetTimelineRange().GetLeft()));
    const bool isClipped = !dynamic_cast<const CVideoFileSource*>(this) && !object.GetRange().IsEmpty();
    if (isClipped) {
        user->PushClipRange(object.GetRange());
    }
    ComposeVideo(user);
    if (isClipped) {
        user->PopClipRange();
    }
    user->PopTimelineTransform();
    if (withEffects) {
        m_effects->PopEffects(user);
        user->PopOpacity();
    }
    if (withEnvelopes) {
        m_envelopes->PopEnvelopes(user);
    }
}

// --- Tracks ----------------------------------------------------------------------------------------------------------
void CVideoTrack::PushVideoState(CVideoRenderUser* user) const {
    user->PushTimelineTransform(GetTimeMap());
    CVideoObject::PushVideoState(user);
}

// Where two clips are a little apart, but there is no gap, the last picture is still seen.
static void DescribeRow(const std::vector<const CVideoObject*>& clips, const CTimeline* timeline,
                        CVideoRenderUser& user) {
    const CVideoObject* last = nullptr; // of those so far, the one that ends last
    CTPos end;
    for (const CVideoObject* const clip : clips) {
        const CTRange range = clip->GetTimeObject()->GetRangeInParent();
        if (const CTDur apart = range.GetLeft() - end; apart > 0 && dynamic_cast<const CVideoFileSource*>(last) &&
                                                       timeline && !timeline->IsGap(end, range.GetLeft())) {
            user.PushClipRange({end, range.GetLeft()});
            user.PushTimelineTransform(Shift(CTPos(apart)));
            last->RenderVideo(&user);
            user.PopTimelineTransform();
            user.PopClipRange();
        }
        clip->RenderVideo(&user);
        if (range.GetRight() > end) {
            last = clip;
            end = range.GetRight();
        }
    }
}

// Clips in the order in which they begin; of two that begin together, the one that ends first lies on top.
void CVideoTrack::ComposeVideo(CVideoRenderUser* user) const {
    CVideoRenderUser* const layers = user->BeginComposite(nullptr);
    if (!layers) {
        return;
    }
    std::optional<CTRange> part = Glimpse::GetPart();
    if (part) {
        GetTimelineXForm().GetInverse().ApplyMax(*part);
    }
    std::vector<std::pair<CTRange, const CTimeObject*>> clips;
    for (const CTimeObject* child = GetChild(); child; child = child->GetRightSibling()) {
        if (const CTRange range = child->GetRangeInParent(); !part || part->Overlaps(range)) {
            clips.emplace_back(range, child);
        }
    }
    std::stable_sort(clips.begin(), clips.end(), [](const auto& a, const auto& b) {
        return a.first.GetLeft() != b.first.GetLeft() ? a.first.GetLeft() < b.first.GetLeft()
                                                      : b.first.GetRight() < a.first.GetRight();
    });
    std::vector<const CTimeObject*> ordered;
    for (const auto& [range, clip] : clips) {
        ordered.push_back(clip);
    }
    DescribeRow(GetDescribed(ordered), GetTimeline(), *layers);
    layers->EndComposite();
}

void CVideoTrack::PopVideoState(CVideoRenderUser* user) const {
    CVideoObject::PopVideoState(user);
    user->PopTimelineTransform();
}

// --- Clips -----------------------------------------------------------------------------------------------------------
void CVideoSource::PushVideoState(CVideoRenderUser* user) const {
    user->PushTimelineTransform(GetTimeMap());
    user->PushClipRange(GetRange());
    CVideoObject::PushVideoState(user);
    PushTransition(GetInTransition(), false, *user);
    PushTransition(GetOutTransition(), true, *user);
}

void CVideoSource::PopVideoState(CVideoRenderUser* user) const {
    PopTransition(GetOutTransition(), *user);
    PopTransition(GetInTransition(), *user);
    CVideoObject::PopVideoState(user);
    user->PopClipRange();
    user->PopTimelineTransform();
}

void CVideoFileSource::PushVideoState(CVideoRenderUser* user) const {
    user->PushSizeMode(SizeMode_Crop);
    CVideoSource::PushVideoState(user);
}

void CVideoFileSource::ComposeVideo(CVideoRenderUser* user) const {
    const CVideoStreamInfo* const stream = GetStreamInfo();
    if (IsOffline() || !stream) {
        return;
    }
    PushSourceTime(*this, *this, *user);
    user->PushSpatialResampling(static_cast<ResampleOption::Type>(m_spatialResampling));
    user->PushDeInterlaceMethod(static_cast<DeInterlaceMethod>(m_deInterlaceMethod));
    user->PushTemporalResampling(m_temporalResampling);
    user->PushSamplingRate(stream->IsVariableRate() ? m_undersampling : stream->GetFrameRate() * m_undersampling);
    const CTRange media = GetMediaRange(false);
    user->Compose(GetFileName(), GetStreamIndex(), media.GetLeft(), media.GetRight(), GetRepeatMode() == RepeatLoop,
                  stream, GetTag(), false);
    user->PopSamplingRate();
    user->PopTemporalResampling();
    user->PopDeInterlaceMethod();
    user->PopSpatialResampling();
    PopSourceTime(*this, *user);
}

void CVideoFileSource::PopVideoState(CVideoRenderUser* user) const {
    CVideoSource::PopVideoState(user);
    user->PopSizeMode();
}

void CVideoFileSource::RenderVideoAlone(CVideoRenderUser* user, bool withEffects, bool withEnvelopes) const {
    if (withEffects) {
        user->PushSizeMode(SizeMode_Crop);
    }
    CVideoObject::RenderVideoAlone(user, withEffects, withEnvelopes);
    if (withEffects) {
        user->PopSizeMode();
    }
}

// --- Made pictures and titles ----------------------------------------------------------------------------------------
void CVideoProcSource::PushVideoState(CVideoRenderUser* user) const {
    CVideoSource::PushVideoState(user);
    PushAnimation(GetAnimation(false), false, true, *user);
    PushAnimation(GetAnimation(true), true, true, *user);
}
void CVideoProcSource::ComposeVideo(CVideoRenderUser* user) const {
    ComposeParams(m_params, *user);
}
void CVideoProcSource::PopVideoState(CVideoRenderUser* user) const {
    PopAnimation(GetAnimation(true), true, *user);
    PopAnimation(GetAnimation(false), true, *user);
    CVideoSource::PopVideoState(user);
}

void CDrawSource::PushVideoState(CVideoRenderUser* user) const {
    CVideoSource::PushVideoState(user);
    user->PushScrollDirection(static_cast<ScrollDirection>(m_scrollDirection));
}
void CDrawSource::ComposeVideo(CVideoRenderUser* user) const {
    if (CVideoRenderUser* const parts = user->BeginCompositeSource(nullptr)) {
        DescribeChildren(*this, *parts);
        parts->EndCompositeSource();
    }
}
void CDrawSource::PopVideoState(CVideoRenderUser* user) const {
    user->PopScrollDirection();
    CVideoSource::PopVideoState(user);
}

void CDrawObject::PushVideoState(CVideoRenderUser* user) const {
    user->PushTimelineTransform(GetTimeMap());
    CVideoObject::PushVideoState(user);
    PushAnimation(GetAnimation(false), false, false, *user);
    PushAnimation(GetAnimation(true), true, false, *user);
}
void CDrawObject::PopVideoState(CVideoRenderUser* user) const {
    PopAnimation(GetAnimation(true), false, *user);
    PopAnimation(GetAnimation(false), false, *user);
    CVideoObject::PopVideoState(user);
    user->PopTimelineTransform();
}

void CTextObject::ComposeVideo(CVideoRenderUser* user) const {
    ComposeParams(m_text, *user);
}

} // namespace Timeline
