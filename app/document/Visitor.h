#pragma once

// Every question about the film (which clips use this file, which is the video master) is a small class derived from
// CVisitor that overrides what it wants to see. What is not overridden goes on to the bases of the object's class, so
// VisitVideoObject alone sees video tracks, clips, groups and titles.

#include "app/document/TimeObject.h"

class Selection;

// All classes that visitors meet: V(Name) for class CName.
// clang-format off
#define VISITED_CLASSES(V)                                                                                             \
    V(Ownable) V(Mutable) V(Soloable) V(Namable) V(Renamable)                                                          \
    V(TimeObject) V(BaseTrack) V(Track) V(Source) V(Group) V(Timeline)                                                 \
    V(MediaObject) V(AudioObject) V(VideoObject) V(AudioMaster) V(AudioGroup) V(AudioTrack) V(AudioSource)             \
    V(VideoMaster) V(VideoGroup) V(VideoTrack) V(VideoSource)                                                          \
    V(FileSource) V(ProcSource) V(VideoFileSource) V(AudioFileSource) V(VideoProcSource)                               \
    V(DrawSource) V(DrawObject) V(TextObject)                                                                          \
    V(Envelope) V(DoubleEnvelope) V(NodeEnvelope) V(KeyframeEnvelope) V(VideoEnvelope) V(AudioEnvelope)                \
    V(OpacityEnvelope) V(MixEnvelope) V(MuteAudioEnvelope) V(MuteVideoEnvelope) V(CropEnvelope) V(MotionEnvelope)      \
    V(VolumeEnvelope) V(PanEnvelope) V(EnvelopeGroup) V(VideoEnvelopeGroup) V(AudioEnvelopeGroup)                      \
    V(Transition) V(AudioTransition) V(VideoTransition) V(Animation) V(Marker) V(EffectBase) V(EffectGroup) V(Effect)  \
    V(VideoEffectGroup2) V(VideoEffect2) V(AudioEffectGroup) V(AudioEffect) V(SelectionToken)
// clang-format on

namespace Timeline {

#define FORWARD_DECLARE(Name) class C##Name;
VISITED_CLASSES(FORWARD_DECLARE)
#undef FORWARD_DECLARE

class CVisitor {
public:
    virtual ~CVisitor() = default;

    // Visits the object, then what is below it, `depth` levels deep; -1 for all. Visit_Stop when a visit said so, else
    // Visit_Continue. A visit may take the object that it is given out of the tree, and delete it.
    virtual Visit_Result Traverse(CTimeObject* object, int depth = -1);
    virtual Visit_Result Traverse(const CTimeObject* object, int depth = -1);
    virtual Visit_Result Traverse(CEffectBase* effect, int depth = -1);
    virtual Visit_Result Traverse(const CEffectBase* effect, int depth = -1);
    virtual Visit_Result TraverseReverse(CTimeObject* object, int depth = -1); // children from the last to the first
    virtual Visit_Result TraverseReverse(const CTimeObject* object, int depth = -1);

    // Visit_Result VisitTrack(CTrack*), VisitTrack(const CTrack*) and so on
#define DECLARE_VISIT(Name)                                                                                            \
    virtual Visit_Result Visit##Name(C##Name* object);                                                                 \
    virtual Visit_Result Visit##Name(const C##Name* object);
    VISITED_CLASSES(DECLARE_VISIT)
#undef DECLARE_VISIT
};

// Also sees what belongs to the objects: transitions, envelopes, effects.
class CAttributeTraverser : public CVisitor {
public:
    using CVisitor::VisitAudioObject;
    using CVisitor::VisitEffectGroup;
    using CVisitor::VisitMediaObject;
    using CVisitor::VisitSource;
    using CVisitor::VisitVideoObject;
    Visit_Result VisitSource(CSource* source) override;
    Visit_Result VisitMediaObject(CMediaObject* object) override;
    Visit_Result VisitAudioObject(CAudioObject* object) override;
    Visit_Result VisitVideoObject(CVideoObject* object) override;
    Visit_Result VisitEffectGroup(CEffectGroup* group) override;
};

// Also sees the envelopes of titles, effects, transitions and animations.
class CEnvelopeTraverser : public CAttributeTraverser {
public:
    using CAttributeTraverser::VisitEffectGroup;
    using CVisitor::VisitAnimation;
    using CVisitor::VisitEffect;
    using CVisitor::VisitTextObject;
    using CVisitor::VisitTransition;
    using CVisitor::VisitVideoProcSource;
    Visit_Result VisitVideoProcSource(CVideoProcSource* source) override;
    Visit_Result VisitTextObject(CTextObject* object) override;
    Visit_Result VisitTransition(CTransition* transition) override;
    Visit_Result VisitAnimation(CAnimation* animation) override;
    Visit_Result VisitEffectGroup(CEffectGroup* group) override;
    Visit_Result VisitEffect(CEffect* effect) override;
};

// What is dragged into the timeline. It is visited as the objects are.
class CToken {
public:
    virtual ~CToken() = default;
    virtual Visit_Result Accept(CVisitor& visitor) = 0;
    virtual Visit_Result Accept(CVisitor& visitor) const = 0;
    virtual bool IsGalleryToken() const { return false; }
};

class CSelectionToken : public CToken {
    DECLARE_VISITED()
public:
    CSelectionToken(const Selection& selection, int flag); // keeps a copy; flag 1: from the timeline itself
    ~CSelectionToken() override;

    Selection* GetSelection() const { return m_selection.get(); }
    int GetFlag() const { return m_flag; }

private:
    const std::unique_ptr<Selection> m_selection;
    const int m_flag;
};

class CGalleryToken : public CSelectionToken {
public:
    explicit CGalleryToken(const Selection& selection) : CSelectionToken(selection, 0) {}
    bool IsGalleryToken() const override { return true; }
};

} // namespace Timeline
