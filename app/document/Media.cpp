#include "app/document/Media.h"

#include "app/document/Effects.h"
#include "app/document/Markers.h"
#include "app/document/Positions.h"
#include "app/document/SourceRangeMap.h"
#include "app/document/Timeline.h"
#include "app/document/Transition.h"
#include "app/document/Visitor.h"
#include "platform/base/Resources.h"
#include "platform/kernel/PtrMap.h"

namespace Timeline {

using namespace OrvanAV;

IMPLEMENT_DYNAMIC(CBaseTrack, CTimeObject)
IMPLEMENT_DYNAMIC(CGroup, CBaseTrack)
IMPLEMENT_DYNAMIC(CTrack, CBaseTrack)
IMPLEMENT_DYNAMIC(CSource, CTimeObject)

namespace {

CString ShowName(const CString& stored) {
    constexpr UINT Given[] = {81, 229, 230, 231, 232, 476, 477, 790, 800}; // "Narration", "Audio Track"
    const CString name =
        stored.Left(NamePattern(stored).numbers[0].IsEmpty() ? stored.GetLength() : stored.ReverseFind(u' '));
    return std::ranges::any_of(Given, [&](UINT id) { return name == Resources::FindText(id); }) ? TranslatedName(stored)
                                                                                                : stored;
}

} // namespace

CString CGroup::GetName() const {
    return ShowName(GetStoredName());
}
CString CTrack::GetName() const {
    return ShowName(GetStoredName());
}

CTrack* CGroup::FindTrack(const CString& name) const {
    struct Finder : CVisitor {
        explicit Finder(const CString& name) : name(name) {}
        Visit_Result VisitTrack(const CTrack* track) override {
            if (track->GetStoredName().CompareNoCase(name) != 0) {
                return Visit_Continue;
            }
            found = track;
            return Visit_Stop;
        }
        const CString& name;
        const CTrack* found = nullptr;
    } finder(name);
    finder.Traverse(this);
    return const_cast<CTrack*>(finder.found);
}

OverlapMap CTrack::GetOverlaps() const {
    const SourceRangeMap sources(*this);
    const CTimeXForm toTimeline = GetTimelineXForm();
    const auto inOwnTime = [&](CTDur duration, const CSource& source) {
        return (source.GetTimeMap() + toTimeline).GetInverse().ApplyTo(duration, Round_Nearest);
    };
    // A clip that ends between two frames is followed by one that begins on a frame: that is no transition.
    const CTimeline* const timeline = GetTimeline();
    const CTDur least = timeline && IsVideoTrack() ? timeline->GetVideoUnitDuration().GetSamples() / 2 : 0;
    OverlapMap overlaps;
    const SourceRangeMap::Entry* earlier = nullptr; // the clip so far that ends last
    for (const SourceRangeMap::Entry& later : sources) {
        if (earlier && later.range.GetRight() < earlier->range.GetRight()) {
            continue; // it lies inside the other one
        }
        const CTDur overlap = earlier ? earlier->range.GetRight() - later.range.GetLeft() : CTDur();
        if (overlap > least) {
            // A picture that comes over another one hides it by itself; sounds have to fade both.
            CTransition* const out = earlier->source->GetOutTransition();
            CTransition* const in = later.source->GetInTransition();
            overlaps[out] = IsAudioTrack()
                                ? std::pair<CTDur, int>(inOwnTime(overlap, *earlier->source), MirrorMode(in->GetMode()))
                                : std::pair<CTDur, int>(0, out->GetMode());
            overlaps[in] = {inOwnTime(overlap, *later.source), in->GetMode()};
        }
        if (!earlier || later.range.GetRight() > earlier->range.GetRight()) {
            earlier = &later;
        }
    }
    return overlaps;
}

// --- Clips -----------------------------------------------------------------------------------------------------------
CSource::CSource() = default;

CSource::CSource(const CSource& other)
    : CBaseObject(other), CTimeObject(other), m_range(other.m_range), m_linkID(other.m_linkID) {
    for (const bool out : {false, true}) {
        m_transitions[out] = other.m_transitions[out]->Clone();
    }
    LinkTransitions();
    for (const CMarker* marker : other.m_markers) {
        auto* const copy = new CMarker(*marker);
        copy->SetSource(this);
        m_markers.push_back(copy);
    }
}

CSource::~CSource() = default;

bool CSource::ShowsMarkers() const {
    return !std::ranges::all_of(m_markers, &CMarker::IsCutOff);
}

void CSource::InitTransitions(std::unique_ptr<CTransition> in, std::unique_ptr<CTransition> out) {
    m_transitions[false] = std::move(in);
    m_transitions[true] = std::move(out);
    LinkTransitions();
}

void CSource::LinkTransitions() {
    for (const bool out : {false, true}) {
        m_transitions[out]->SetOut(out);
        m_transitions[out]->SetOwner(this);
        m_transitions[out]->SetPartner(m_transitions[!out].get());
    }
}

std::unique_ptr<CTransition> CSource::SetTransition(std::unique_ptr<CTransition> transition, bool out) {
    if (!transition) {
        transition = CreateTransition();
    }
    transition->SetOverlap(m_transitions[out]->IsOverlap());
    std::swap(m_transitions[out], transition);
    LinkTransitions();
    transition->SetPartner(nullptr);
    return transition;
}

std::unique_ptr<CObjectPosition> CSource::CreatePosition() {
    return std::make_unique<CObjectPosition>(*this);
}

std::unique_ptr<CSource> CSource::CreateSplitPart(CTPos position, bool first) const {
    if (position <= m_range.GetLeft() || position >= m_range.GetRight()) {
        return nullptr;
    }
    std::unique_ptr<CSource> part = CloneAs<CSource>(*this);
    part->SetClipRange(first ? CTRange(m_range.GetLeft(), position) : CTRange(position, m_range.GetRight()));
    return part;
}

void CSource::Serialize(CArchive& archive) {
    std::int32_t version = 11, markerCount = static_cast<std::int32_t>(m_markers.size());
    OCFF::Serialize(archive, version);
    CTimeObject::Serialize(archive);
    OCFF::Serialize(archive, m_range);
    if (archive.IsStoring()) {
        archive.WriteObject(m_transitions[false].get());
        archive.WriteObject(m_transitions[true].get());
        archive << m_linkID << markerCount;
        for (const CMarker* marker : m_markers) {
            archive << marker;
        }
        return;
    }
    for (std::unique_ptr<CTransition>& transition : m_transitions) {
        transition = archive.ReadOwned<CTransition>();
        if (!transition) {
            transition = CreateTransition();
        }
    }
    LinkTransitions();
    archive >> m_linkID;
    m_markers.clear();
    if (version >= 11) {
        archive >> markerCount;
        for (; markerCount > 0; --markerCount) {
            CMarker* marker = nullptr;
            archive >> marker;
            if (marker) {
                m_markers.push_back(marker);
            }
        }
    }
}

// Older films count the distances of tied keys from the start of the media, wherever the clip begins. The keys stay.
void CSource::TieKeysToEnds() {
    struct Tier : CEnvelopeTraverser { // transitions and animations have always counted from their own start
        Visit_Result VisitTransition(CTransition*) override { return Visit_Continue; }
        Visit_Result VisitAnimation(CAnimation*) override { return Visit_Continue; }
        Visit_Result VisitEnvelope(CEnvelope* envelope) override {
            envelope->UpdateKeyOffsetsFromOwner();
            return Visit_Continue;
        }
    };
    Tier().Traverse(this);
}

// --- Sound and picture -----------------------------------------------------------------------------------------------
CTimeXForm CMediaObject::GetScaleMedia2Std() const {
    return GetStreamInfo() ? GetStreamInfo()->GetScaleMedia2Std() : CTimeXForm();
}

bool CMediaObject::UpdateRange(const CTRange& range) {
    const bool envelopes = GetEnvelopeGroup()->UpdateRange(range);
    return GetEffectGroup()->ApplyKeyModes(range) || envelopes;
}

void CMediaObject::ResetRange() {
    GetEnvelopeGroup()->ResetRange();
    GetEffectGroup()->ClearKeyModes();
}

CSoloable* CMediaObject::GetSoloed() const {
    const CTimeObject* const parent = GetTimeObject()->GetParent();
    if (!parent || !parent->GetParent()) {
        return nullptr; // the film's picture never silences its sound
    }
    for (const CTimeObject* child = parent->GetChild(); child; child = child->GetRightSibling()) {
        if (const CMediaObject* const sibling = child->GetMediaObject(); sibling && sibling->IsSoloed()) {
            return const_cast<CMediaObject*>(sibling);
        }
    }
    return nullptr;
}

bool CMediaObject::CanSolo() const {
    const CTimeObject* const parent = GetTimeObject()->GetParent();
    return parent && parent->GetParent() && parent->GetChildCount() >= 2;
}

CAudioObject::CAudioObject()
    : m_envelopes(std::make_unique<CAudioEnvelopeGroup>(this)), m_effects(std::make_unique<CAudioEffectGroup>(this)) {
    m_envelopes->SetEnvelope(std::make_unique<CVolumeEnvelope>());
    m_envelopes->SetEnvelope(std::make_unique<CPanEnvelope>());
}

CAudioObject::CAudioObject(const CAudioObject& other) : CBaseObject(other), CMediaObject(other) {
    CAudioObject::AssignMedia(other);
}

CAudioObject::~CAudioObject() = default;

void CAudioObject::AssignMedia(const CMediaObject& media) {
    const auto* const other = dynamic_cast<const CAudioObject*>(&media);
    if (!other || other == this) {
        return;
    }
    SetMuted(other->IsMuted());
    SetSoloed(other->IsSoloed());
    m_streamInfo = other->m_streamInfo ? other->m_streamInfo->Clone() : nullptr;
    m_gain = other->m_gain;
    m_panMode = other->m_panMode;
    m_pan = other->m_pan;
    m_invert = other->m_invert;
    m_envelopes = std::make_unique<CAudioEnvelopeGroup>(*other->m_envelopes);
    m_envelopes->SetOwner(this);
    m_effects = std::make_unique<CAudioEffectGroup>(*other->m_effects);
    m_effects->SetOwner(this);
}

void CAudioObject::SetStreamInfo(const CMediaStreamInfo& info) {
    if (const auto* const audio = dynamic_cast<const CAudioStreamInfo*>(&info)) {
        m_streamInfo = audio->Clone();
    }
}

CEnvelopeGroup* CAudioObject::GetEnvelopeGroup() const {
    return m_envelopes.get();
}
CEffectGroup* CAudioObject::GetEffectGroup() const {
    return m_effects.get();
}

namespace {

// What may be missing in a damaged film, or in an old one, is made new: an object always has both groups.
template<class Group>
void SerializeGroup(CArchive& archive, std::unique_ptr<Group>& group, CBaseObject* owner) {
    if (archive.IsStoring()) {
        archive.WriteObject(group.get());
        return;
    }
    group = archive.ReadOwned<Group>();
    if (!group) {
        group = std::make_unique<Group>();
    }
    group->SetOwner(owner);
}

template<class Info>
void SerializeStreamInfo(CArchive& archive, std::unique_ptr<Info>& info) {
    if (archive.IsStoring()) {
        archive.WriteObject(info.get());
    } else {
        info = archive.ReadOwned<Info>();
    }
}

} // namespace

void CAudioObject::SerializeAudio(CArchive& archive) {
    std::int32_t version = 10;
    OCFF::Serialize(archive, version);
    SerializeSolo(archive);
    SerializeStreamInfo(archive, m_streamInfo);
    OCFF::Serialize(archive, m_gain);
    OCFF::Serialize(archive, m_pan);
    OCFF::Serialize(archive, m_invert);
    SerializeGroup(archive, m_envelopes, this);
    OCFF::Serialize(archive, m_panMode);
    if (version >= 2) {
        SerializeGroup(archive, m_effects, this);
    } else {
        m_effects = std::make_unique<CAudioEffectGroup>(this);
    }
}

CVideoObject::CVideoObject()
    : m_effects(std::make_unique<CVideoEffectGroup2>(this)), m_envelopes(std::make_unique<CVideoEnvelopeGroup>(this)) {
    m_envelopes->SetEnvelope(std::make_unique<COpacityEnvelope>());
    m_envelopes->SetEnvelope(std::make_unique<CMotionEnvelope>());
}

CVideoObject::CVideoObject(const CVideoObject& other) : CBaseObject(other), CMediaObject(other) {
    CVideoObject::AssignMedia(other);
}

CVideoObject::~CVideoObject() = default;

void CVideoObject::AssignMedia(const CMediaObject& media) {
    const auto* const other = dynamic_cast<const CVideoObject*>(&media);
    if (!other || other == this) {
        return;
    }
    SetMuted(other->IsMuted());
    SetSoloed(other->IsSoloed());
    m_effects = std::make_unique<CVideoEffectGroup2>(*other->m_effects);
    m_effects->SetOwner(this);
    m_envelopes = std::make_unique<CVideoEnvelopeGroup>(*other->m_envelopes);
    m_envelopes->SetOwner(this);
    m_streamInfo = other->m_streamInfo ? other->m_streamInfo->Clone() : nullptr;
    m_opacity = other->m_opacity;
    m_blendMode = other->m_blendMode;
}

void CVideoObject::SetStreamInfo(const CMediaStreamInfo& info) {
    if (const auto* const video = dynamic_cast<const CVideoStreamInfo*>(&info)) {
        m_streamInfo = video->Clone();
    }
}

CEnvelopeGroup* CVideoObject::GetEnvelopeGroup() const {
    return m_envelopes.get();
}
CEffectGroup* CVideoObject::GetEffectGroup() const {
    return m_effects.get();
}

void CVideoObject::SerializeVideo(CArchive& archive) {
    std::int32_t version = 10;
    OCFF::Serialize(archive, version);
    SerializeSolo(archive);
    SerializeStreamInfo(archive, m_streamInfo);
    OCFF::Serialize(archive, m_opacity);
    if (version >= 2) {
        SerializeGroup(archive, m_effects, this);
    } else {
        std::unique_ptr<CVideoEffectGroup> old = archive.ReadOwned<CVideoEffectGroup>();
        m_effects = old ? std::make_unique<CVideoEffectGroup2>(*old) : std::make_unique<CVideoEffectGroup2>();
        Persist::Discard(archive, std::move(old));
        m_effects->SetOwner(this);
    }
    SerializeGroup(archive, m_envelopes, this);
    OCFF::SerializeAs<std::int32_t>(archive, m_blendMode);
}

// --- Streams of the objects above ------------------------------------------------------------------------------------
const CVideoStreamInfo* GetNearestVideoStreamInfo(const CTimeObject& object) {
    CTreeIterator_Ancestors<const CVideoObject, const CTimeObject> node(object);
    while (node.Get() && !node.Get()->GetStreamInfo()) {
        node.Next();
    }
    return node.Get() ? node.Get()->GetStreamInfo() : nullptr;
}

const CVideoStreamInfo* GetOutermostVideoStreamInfo(const CTimeObject& object) {
    const CVideoStreamInfo* last = nullptr;
    CTreeIterator_Ancestors<const CVideoObject, const CTimeObject> node(object);
    for (; node.Get(); node.Next()) {
        last = node.Get()->GetStreamInfo() ? node.Get()->GetStreamInfo() : last;
    }
    return last;
}

} // namespace Timeline
