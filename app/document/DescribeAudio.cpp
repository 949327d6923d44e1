// How the film's sound is described to the render engine.

#include "app/document/DescribeAudio.h"

#include "app/document/Effects.h"
#include "app/document/EnvelopeKinds.h"
#include "app/document/Timeline.h"
#include "app/document/Transition.h"
#include "app/document/Visitor.h"
#include "engine/parameters/NumberEnvelope.h"

namespace Timeline {

using namespace OrvanAV;

namespace {

// The video clips whose sound is on no track, by the group that plays them. It is there while a whole film is
// described.
class EmbeddedSounds : public CVisitor {
public:
    explicit EmbeddedSounds(const CTimeline& timeline) {
        if (const CAudioMaster* const master = timeline.GetAudioMaster()) {
            m_master = master;
            Traverse(static_cast<const CTimeObject*>(master));
            Traverse(static_cast<const CTimeObject*>(timeline.GetVideoMaster()));
        }
        active = this;
    }
    ~EmbeddedSounds() override { active = nullptr; }

    static void Describe(const CAudioGroup& group, CAudioRenderUser& user) {
        if (active) {
            for (const CVideoFileSource* const clip : active->m_clips[&group]) {
                clip->RenderEmbeddedAudio(&user);
            }
        }
    }

private:
    using CVisitor::VisitAudioGroup;
    using CVisitor::VisitVideoFileSource;

    Visit_Result VisitAudioGroup(const CAudioGroup* group) override {
        m_groups.push_back(group);
        return Visit_Continue;
    }
    Visit_Result VisitVideoFileSource(const CVideoFileSource* clip) override {
        if (const CEmbeddedAudio* const sound = clip->GetEmbeddedAudio()) {
            const CAppStateID& target = sound->GetTarget(); // null, or of a group that is gone: the master
            const auto group = std::find_if(m_groups.begin(), m_groups.end(), [&](const CAudioGroup* candidate) {
                return target != CAppStateID() && candidate->GetObjectID() == target;
            });
            m_clips[group == m_groups.end() ? m_master : *group].push_back(clip);
        }
        return Visit_Continue;
    }

    static inline EmbeddedSounds* active = nullptr;

    const CAudioGroup* m_master = nullptr;
    std::vector<const CAudioGroup*> m_groups;
    std::map<const CAudioGroup*, std::vector<const CVideoFileSource*>> m_clips;
};

// While some children are soloed, only these are described.
void DescribeChildren(const CTimeObject& parent, CAudioRenderUser& user) {
    bool isSoloing = false;
    for (const bool isCounting : {true, false}) {
        for (const CTimeObject* child = parent.GetChild(); child; child = child->GetRightSibling()) {
            const auto* const sound = dynamic_cast<const CAudioObject*>(child);
            if (sound && isCounting) {
                isSoloing |= sound->IsSoloed();
            } else if (sound && (!isSoloing || sound->IsSoloed())) {
                sound->RenderAudio(&user);
            }
        }
    }
}

void PushLevels(const CAudioObject& object, CAudioRenderUser& user) {
    user.PushPanMode(object.GetPanMode());
    static_cast<const CAudioEnvelopeGroup*>(object.GetEnvelopeGroup())->PushEnvelopes(&user);
    static_cast<const CAudioEffectGroup*>(object.GetEffectGroup())->PushEffects(&user);
    user.PushStereoPan(object.GetPan());
    user.PushGain(object.GetGain());
    user.PushInvert(object.IsInverted());
}
void PopLevels(const CAudioObject& object, CAudioRenderUser& user) {
    user.PopInvert();
    user.PopGain();
    user.PopStereoPan();
    static_cast<const CAudioEffectGroup*>(object.GetEffectGroup())->PopEffects(&user);
    static_cast<const CAudioEnvelopeGroup*>(object.GetEnvelopeGroup())->PopEnvelopes(&user);
    user.PopPanMode();
}

// The fades at both ends of a clip. One that fades by factors and one that moves a fader need an envelope each.
class Fades {
public:
    explicit Fades(const CSource& clip) {
        const auto* const in = static_cast<const CAudioTransition*>(clip.GetInTransition());
        const auto* const out = static_cast<const CAudioTransition*>(clip.GetOutTransition());
        const CTDur inLength = in ? in->GetEffectiveDuration() : CTDur();
        const CTDur outLength = out ? out->GetEffectiveDuration() : CTDur();
        const CTPos start = clip.GetRange().GetLeft(), end = clip.GetRange().GetRight();
        if (inLength > 0) {
            OrvanAV::CVolumeEnvelope<double>& fade = Use(*in);
            fade.AddKey(start, Silent(*in), in->GetMode());
            const bool isMet = outLength > 0 && start + inLength >= end - outLength;
            if (!isMet || in->IsFadeCurve() != out->IsFadeCurve()) {
                fade.AddKey(start + inLength, Full(*in), KeyInterpolation_Hold);
            }
        }
        if (outLength > 0) {
            OrvanAV::CVolumeEnvelope<double>& fade = Use(*out);
            fade.AddKey(end - outLength, Full(*out), out->GetMode());
            fade.AddKey(end, Silent(*out), KeyInterpolation_Hold);
        }
    }

    void Push(CAudioRenderUser& user) const {
        for (const auto* const fade : m_used) {
            user.PushVolumeEnvelope(fade);
        }
    }
    void Pop(CAudioRenderUser& user) const {
        for (std::size_t i = 0; i < m_used.size(); ++i) {
            user.PopVolumeEnvelope();
        }
    }

private:
    static double Silent(const CAudioTransition& fade) { return fade.IsFadeCurve() ? 0 : -1; }
    static double Full(const CAudioTransition& fade) { return fade.IsFadeCurve() ? 1 : 0; }

    OrvanAV::CVolumeEnvelope<double>& Use(const CAudioTransition& transition) {
        auto* const fade = transition.IsFadeCurve() ? &m_factors : &m_fader;
        if (std::find(m_used.begin(), m_used.end(), fade) == m_used.end()) {
            m_used.push_back(fade);
        }
        return *fade;
    }

    OrvanAV::CVolumeEnvelope<double> m_factors{1, false};
    OrvanAV::CVolumeEnvelope<double> m_fader{1, true};
    std::vector<const OrvanAV::CVolumeEnvelope<double>*> m_used;
};

} // namespace

void DescribeSound(const CTimeline& timeline, CAudioRenderUser& user) {
    const EmbeddedSounds embedded(timeline);
    if (const CAudioMaster* const master = timeline.GetAudioMaster()) {
        master->RenderAudio(&user);
    }
}

void PushSourceTime(const CFileSource& file, const CSource& clip, CRenderUser& user) {
    if (file.IsReversed()) {
        const CTRange range = clip.GetRange();
        user.PushTimelineTransform(CTimeXForm(CTRange(range.GetRight(), range.GetLeft()), range));
    }
    user.PushTimelineTransform(CTimeXForm(1, CDouble128(file.GetMediaStart().GetSamples())));
}
void PopSourceTime(const CFileSource& file, CRenderUser& user) {
    user.PopTimelineTransform();
    if (file.IsReversed()) {
        user.PopTimelineTransform();
    }
}

void CAudioObject::RenderAudio(CAudioRenderUser* user) const {
    const CTimeObject& object = *GetTimeObject();
    if (IsMuted()) {
        return;
    }
    user->PushTimelineTransform(object.GetTimeMap());
    PushLevels(*this, *user);
    if (m_effects->GetChild()) { // they are heard on the sum of all children
        if (CAudioRenderUser* const sum = user->BeginComposite(nullptr)) {
            DescribeChildren(object, *sum);
            sum->EndComposite(0);
        }
    } else {
        DescribeChildren(object, *user);
    }
    if (const auto* const group = dynamic_cast<const CAudioGroup*>(this)) {
        EmbeddedSounds::Describe(*group, *user);
    }
    PopLevels(*this, *user);
    user->PopTimelineTransform();
}

void CAudioFileSource::RenderAudio(CAudioRenderUser* user) const {
    if (IsMuted() || IsOffline() || !GetStreamInfo()) {
        return;
    }
    const Fades fades(*this);
    const CTRange media = GetMediaRange(false);
    user->PushTimelineTransform(GetTimeMap());
    user->PushClipRange(GetRange());
    PushLevels(*this, *user);
    fades.Push(*user);
    PushSourceTime(*this, *this, *user);
    user->Compose(GetFileName(), GetStreamIndex(), media.GetLeft(), media.GetRight(), GetRepeatMode() == RepeatLoop,
                  GetStreamInfo(), GetTag(), false);
    PopSourceTime(*this, *user);
    fades.Pop(*user);
    PopLevels(*this, *user);
    user->PopClipRange();
    user->PopTimelineTransform();
}

void CVideoFileSource::RenderEmbeddedAudio(CAudioRenderUser* user) const {
    if (m_embeddedAudio && m_embeddedAudio->GetFileSource() && !IsOffline()) {
        m_embeddedAudio->Follow(*this);
        m_embeddedAudio->GetFileSource()->RenderAudio(user);
    }
}

} // namespace Timeline
