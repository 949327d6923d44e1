#include "app/document/Visitor.h"

#include "app/document/Animation.h"
#include "app/document/DrawObjects.h"
#include "app/document/Effects.h"
#include "app/document/Markers.h"
#include "app/document/Selection.h"
#include "app/document/Timeline.h"
#include "app/document/Transition.h"

namespace Timeline {

namespace {

Visit_Result Strongest(std::initializer_list<Visit_Result> results) {
    return results.size() == 0 ? Visit_Continue : std::max(results);
}

// For both constnesses and both kinds of trees.
template<class Node>
Visit_Result Walk(CVisitor& visitor, Node* node, int depth, bool reverse) {
    const Visit_Result result = node->Accept(visitor);
    if (result != Visit_Continue || depth == 0) {
        return result == Visit_Stop ? Visit_Stop : Visit_Continue;
    }
    Node* next = node->GetChild();
    if (reverse && next) {
        next = next->Rightmost();
    }
    while (Node* const child = next) {
        next = reverse ? child->GetLeftSibling() : child->GetRightSibling(); // before the visit, which may detach it
        Visit_Result below;
        if constexpr (std::is_base_of_v<CTimeObject, std::remove_const_t<Node>>) {
            below = reverse ? visitor.TraverseReverse(child, depth - 1) : visitor.Traverse(child, depth - 1);
        } else {
            below = visitor.Traverse(child, depth - 1);
        }
        if (below == Visit_Stop) {
            return Visit_Stop;
        }
    }
    return Visit_Continue;
}

} // namespace

Visit_Result CVisitor::Traverse(CTimeObject* object, int depth) {
    return Walk(*this, object, depth, false);
}
Visit_Result CVisitor::Traverse(const CTimeObject* object, int depth) {
    return Walk(*this, object, depth, false);
}
Visit_Result CVisitor::Traverse(CEffectBase* effect, int depth) {
    return Walk(*this, effect, depth, false);
}
Visit_Result CVisitor::Traverse(const CEffectBase* effect, int depth) {
    return Walk(*this, effect, depth, false);
}
Visit_Result CVisitor::TraverseReverse(CTimeObject* object, int depth) {
    return Walk(*this, object, depth, true);
}
Visit_Result CVisitor::TraverseReverse(const CTimeObject* object, int depth) {
    return Walk(*this, object, depth, true);
}

// --- Each class, and where a visit goes on to. All of its bases see it, and the strongest answer counts. -------------
#define VISIT(Name, ...)                                                                                               \
    Visit_Result C##Name::Accept(CVisitor& visitor) {                                                                  \
        return visitor.Visit##Name(this);                                                                              \
    }                                                                                                                  \
    Visit_Result C##Name::Accept(CVisitor& visitor) const {                                                            \
        return visitor.Visit##Name(this);                                                                              \
    }                                                                                                                  \
    Visit_Result CVisitor::Visit##Name([[maybe_unused]] C##Name* object) {                                             \
        return Strongest({__VA_ARGS__});                                                                               \
    }                                                                                                                  \
    Visit_Result CVisitor::Visit##Name([[maybe_unused]] const C##Name* object) {                                       \
        return Strongest({__VA_ARGS__});                                                                               \
    }

VISIT(Ownable)
VISIT(Mutable)
VISIT(Soloable, VisitMutable(object))
VISIT(Namable)
VISIT(Renamable, VisitNamable(object))

VISIT(TimeObject, VisitRenamable(object))
VISIT(BaseTrack, VisitTimeObject(object))
VISIT(Track, VisitBaseTrack(object))
VISIT(Source, VisitTimeObject(object))
VISIT(Group, VisitBaseTrack(object))
VISIT(Timeline, VisitTimeObject(object))

VISIT(MediaObject, VisitSoloable(object))
VISIT(AudioObject, VisitMediaObject(object))
VISIT(VideoObject, VisitMediaObject(object))
VISIT(AudioMaster, VisitAudioGroup(object))
VISIT(AudioGroup, VisitGroup(object), VisitAudioObject(object))
VISIT(AudioTrack, VisitTrack(object), VisitAudioObject(object))
VISIT(AudioSource, VisitSource(object), VisitAudioObject(object))
VISIT(VideoMaster, VisitVideoGroup(object))
VISIT(VideoGroup, VisitGroup(object), VisitVideoObject(object))
VISIT(VideoTrack, VisitTrack(object), VisitVideoObject(object))
VISIT(VideoSource, VisitSource(object), VisitVideoObject(object))
VISIT(FileSource)
VISIT(ProcSource)
VISIT(VideoFileSource, VisitVideoSource(object), VisitFileSource(object))
VISIT(AudioFileSource, VisitAudioSource(object), VisitFileSource(object))
VISIT(VideoProcSource, VisitVideoSource(object), VisitProcSource(object))
VISIT(DrawSource, VisitVideoSource(object))
VISIT(DrawObject, VisitBaseTrack(object), VisitVideoObject(object))
VISIT(TextObject, VisitDrawObject(object))

VISIT(Envelope, VisitNamable(object), VisitMutable(object), VisitOwnable(object))
VISIT(DoubleEnvelope, VisitEnvelope(object))
VISIT(NodeEnvelope, VisitDoubleEnvelope(object))
VISIT(KeyframeEnvelope, VisitEnvelope(object))
VISIT(VideoEnvelope)
VISIT(AudioEnvelope)
VISIT(OpacityEnvelope, VisitNodeEnvelope(object), VisitVideoEnvelope(object))
VISIT(MixEnvelope, VisitNodeEnvelope(object), VisitAudioEnvelope(object))
VISIT(MuteAudioEnvelope, VisitNodeEnvelope(object), VisitAudioEnvelope(object))
VISIT(MuteVideoEnvelope, VisitNodeEnvelope(object), VisitVideoEnvelope(object))
VISIT(CropEnvelope, VisitKeyframeEnvelope(object), VisitVideoEnvelope(object))
VISIT(MotionEnvelope, VisitKeyframeEnvelope(object), VisitVideoEnvelope(object))
VISIT(VolumeEnvelope, VisitNodeEnvelope(object), VisitAudioEnvelope(object))
VISIT(PanEnvelope, VisitNodeEnvelope(object), VisitAudioEnvelope(object))
VISIT(EnvelopeGroup, VisitNamable(object), VisitMutable(object), VisitOwnable(object))
VISIT(VideoEnvelopeGroup, VisitEnvelopeGroup(object))
VISIT(AudioEnvelopeGroup, VisitEnvelopeGroup(object))

VISIT(Transition, VisitOwnable(object), VisitNamable(object))
VISIT(AudioTransition, VisitTransition(object))
VISIT(VideoTransition, VisitTransition(object))
VISIT(Animation, VisitOwnable(object), VisitNamable(object))
VISIT(Marker)

VISIT(EffectBase, VisitOwnable(object), VisitSoloable(object))
VISIT(EffectGroup, VisitEffectBase(object), VisitRenamable(object))
VISIT(Effect, VisitEffectBase(object), VisitNamable(object))
VISIT(VideoEffectGroup2, VisitEffectGroup(object))
VISIT(VideoEffect2, VisitEffect(object))
VISIT(AudioEffectGroup, VisitEffectGroup(object))
VISIT(AudioEffect, VisitEffect(object))

VISIT(SelectionToken)

// --- Attributes ------------------------------------------------------------------------------------------------------
namespace {

// Visits what there is until a visit does not say "continue".
template<class T>
Visit_Result Then(Visit_Result result, T* attribute, CVisitor& visitor) {
    return result == Visit_Continue && attribute ? attribute->Accept(visitor) : result;
}

} // namespace

Visit_Result CAttributeTraverser::VisitSource(CSource* source) {
    const Visit_Result in = Then(VisitTimeObject(source), source->GetInTransition(), *this);
    return Then(in, source->GetOutTransition(), *this);
}

Visit_Result CAttributeTraverser::VisitMediaObject(CMediaObject* object) {
    Visit_Result result = VisitSoloable(object);
    for (int kind = 0; kind < CEnvelopeGroup::SlotCount && object->GetEnvelopeGroup(); ++kind) {
        result = Then(result, object->GetEnvelopeGroup()->GetEnvelope(kind), *this);
    }
    return result;
}

Visit_Result CAttributeTraverser::VisitAudioObject(CAudioObject* object) {
    return Then(VisitMediaObject(object), object->GetEffectGroup(), *this);
}
Visit_Result CAttributeTraverser::VisitVideoObject(CVideoObject* object) {
    return Then(VisitMediaObject(object), object->GetEffectGroup(), *this);
}

Visit_Result CAttributeTraverser::VisitEffectGroup(CEffectGroup* group) {
    Visit_Result result = CVisitor::VisitEffectGroup(group);
    for (CEffectBase* child = group->GetChild(); child; child = child->GetRightSibling()) {
        result = Then(result, child, *this);
    }
    return result;
}

Visit_Result CEnvelopeTraverser::VisitVideoProcSource(CVideoProcSource* source) {
    Visit_Result result = Then(CVisitor::VisitVideoProcSource(source), &source->GetParamsEnvelope(), *this);
    result = Then(result, source->GetAnimation(false), *this);
    return Then(result, source->GetAnimation(true), *this);
}

Visit_Result CEnvelopeTraverser::VisitTextObject(CTextObject* object) {
    Visit_Result result = Then(VisitDrawObject(object), &object->GetTextEnvelope(), *this);
    result = Then(result, object->GetAnimation(false), *this);
    return Then(result, object->GetAnimation(true), *this);
}

Visit_Result CEnvelopeTraverser::VisitTransition(CTransition* transition) {
    return Then(CVisitor::VisitTransition(transition), transition->GetEnvelope(), *this);
}
Visit_Result CEnvelopeTraverser::VisitAnimation(CAnimation* animation) {
    return Then(CVisitor::VisitAnimation(animation), animation->GetEnvelope(), *this);
}
Visit_Result CEnvelopeTraverser::VisitEffectGroup(CEffectGroup* group) {
    return Then(CAttributeTraverser::VisitEffectGroup(group), &group->GetGroupEnvelope(), *this);
}
Visit_Result CEnvelopeTraverser::VisitEffect(CEffect* effect) {
    return Then(CVisitor::VisitEffect(effect), &effect->GetEnvelope(), *this);
}

// --- What is dragged -------------------------------------------------------------------------------------------------
CSelectionToken::CSelectionToken(const Selection& selection, int flag) : m_selection(selection.Clone()), m_flag(flag) {}
CSelectionToken::~CSelectionToken() = default;

} // namespace Timeline
