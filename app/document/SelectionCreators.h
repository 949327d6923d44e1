#pragma once

// Visitors that gather objects of the film. Offer them a part of its tree, or a selection:
//   SourceSelection clips;
//   SourceSelectionCreator(clips).Traverse(track);

#include "app/document/Selections.h"

#include <set>

// SourceSelectionCreator and so on: each visits objects, and adds those of its class to a selection.
#define DECLARE_SELECTION_CREATOR(Name)                                                                                \
    class Name##SelectionCreator : public Timeline::CVisitor {                                                         \
    public:                                                                                                            \
        explicit Name##SelectionCreator(PtrSelection<Timeline::C##Name>& target) : m_target(target) {}                 \
        Timeline::Visit_Result Visit##Name(Timeline::C##Name* object) override {                                       \
            m_target.Add(object);                                                                                      \
            return Timeline::Visit_Continue;                                                                           \
        }                                                                                                              \
                                                                                                                       \
    private:                                                                                                           \
        PtrSelection<Timeline::C##Name>& m_target;                                                                     \
    };
DECLARE_SELECTION_CREATOR(TimeObject)
DECLARE_SELECTION_CREATOR(Source)
DECLARE_SELECTION_CREATOR(EffectBase)
DECLARE_SELECTION_CREATOR(Envelope)
DECLARE_SELECTION_CREATOR(VideoObject)
DECLARE_SELECTION_CREATOR(AudioObject)
DECLARE_SELECTION_CREATOR(Marker)
#undef DECLARE_SELECTION_CREATOR

// All clips that share a link with one of the given clips, these included.
class LinkedSelectionCreator : public Timeline::CVisitor {
public:
    LinkedSelectionCreator(const SourceSelection& clips, SourceSelection& target);
    Timeline::Visit_Result VisitSource(Timeline::CSource* clip) override;

private:
    std::set<std::int32_t> m_links;
    SourceSelection& m_target;
};
void AddLinkedClips(SourceSelection& clips); // from the whole film

// A selection of the kind that suits the objects, which are of one kind.
class SelectionResolver : public Timeline::CVisitor {
public:
    std::unique_ptr<Selection> Take() { return std::move(m_result); } // null when there was nothing

    Timeline::Visit_Result VisitSource(Timeline::CSource* object) override { return Add<SourceSelection>(object); }
    Timeline::Visit_Result VisitTrack(Timeline::CTrack* object) override { return Add<TrackSelection>(object); }
    Timeline::Visit_Result VisitGroup(Timeline::CGroup* object) override { return Add<GroupSelection>(object); }
    Timeline::Visit_Result VisitDrawObject(Timeline::CDrawObject* object) override {
        return Add<DrawObjectSelection>(object);
    }
    Timeline::Visit_Result VisitEffect(Timeline::CEffect* object) override { return Add<EffectSelection>(object); }
    Timeline::Visit_Result VisitEffectGroup(Timeline::CEffectGroup* object) override {
        return Add<EffectGroupSelection>(object);
    }
    Timeline::Visit_Result VisitNodeEnvelope(Timeline::CNodeEnvelope* object) override {
        return Add<NodeEnvSelection>(object);
    }
    Timeline::Visit_Result VisitKeyframeEnvelope(Timeline::CKeyframeEnvelope* object) override {
        return Add<KeyframeEnvSelection>(object);
    }
    Timeline::Visit_Result VisitTransition(Timeline::CTransition* object) override {
        return Add<TransitionSelection>(object);
    }
    Timeline::Visit_Result VisitAnimation(Timeline::CAnimation* object) override {
        return Add<AnimationSelection>(object);
    }
    Timeline::Visit_Result VisitMarker(Timeline::CMarker* object) override { return Add<MarkerSelection>(object); }

private:
    template<class Kind, class Object>
    Timeline::Visit_Result Add(Object* object) {
        auto* same = dynamic_cast<Kind*>(m_result.get());
        if (!same) {
            auto fresh = std::make_unique<Kind>();
            same = fresh.get();
            m_result = std::move(fresh);
        }
        same->Add(object);
        return Timeline::Visit_Continue;
    }

    std::unique_ptr<Selection> m_result;
};

// A selection of one object, of its class: a SourceSelection for a clip.
template<class Object>
std::unique_ptr<Selection> SelectionOf(Object& object) {
    SelectionResolver resolver;
    object.Accept(resolver);
    return resolver.Take();
}

// All tracks, from top to bottom.
class TrackEnum : public Timeline::CVisitor {
public:
    std::vector<Timeline::CTrack*> pictures, sounds;
    std::vector<Timeline::CTrack*>& Of(bool video) { return video ? pictures : sounds; }
    const std::vector<Timeline::CTrack*>& Of(bool video) const { return video ? pictures : sounds; }

    Timeline::Visit_Result VisitTrack(Timeline::CTrack* track) override {
        Of(track->IsVideoTrack()).push_back(track);
        return Timeline::Visit_SkipChildren;
    }
};

// Clips by what they are.
class AVSourceGetter : public Timeline::CVisitor {
public:
    SourceSelection pictures, sounds;
    const SourceSelection& Of(bool video) const { return video ? pictures : sounds; }

    Timeline::Visit_Result VisitAudioSource(Timeline::CAudioSource* clip) override;
    Timeline::Visit_Result VisitVideoSource(Timeline::CVideoSource* clip) override;
};

// The markers that hang on clips.
class SourceMarkerGetter : public Timeline::CVisitor {
public:
    std::vector<Timeline::CMarker*> markers;

    Timeline::Visit_Result VisitSource(Timeline::CSource* clip) override {
        markers.insert(markers.end(), clip->GetMarkers().begin(), clip->GetMarkers().end());
        return Timeline::Visit_Continue;
    }
};

// The same objects in the order in which the film has them, as far as they are in it.
std::unique_ptr<Selection> SortSelection(const Selection& selection);
