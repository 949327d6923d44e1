#include "app/document/Selections.h"

#include "app/document/SelectionCreators.h"
#include "app/document/SelectionVisitor.h"
#include "app/document/Timeline.h"
#include "platform/kernel/PtrMap.h"

using namespace OrvanAV;
using namespace Timeline;

#define DEFINE_SELECTION(Kind)                                                                                         \
    std::unique_ptr<Selection> Kind::Clone() const {                                                                   \
        return std::make_unique<Kind>(*this);                                                                          \
    }                                                                                                                  \
    bool Kind::Accept(SelectionVisitor& visitor) const {                                                               \
        return visitor.Visit##Kind(*this);                                                                             \
    }
#define STORED(Kind)                                                                                                   \
    DEFINE_SELECTION(Kind)                                                                                             \
    namespace {                                                                                                        \
    const Persist::Class<Kind> entered##Kind{"class " #Kind, #Kind};                                                   \
    }
DEFINE_SELECTION(TimeObjectSelection)
DEFINE_SELECTION(EffectBaseSelection)
DEFINE_SELECTION(EnvelopeSelection)
DEFINE_SELECTION(KeyframeSelection)
DEFINE_SELECTION(NodeSelection)
STORED(SourceSelection)
STORED(TrackSelection)
STORED(GroupSelection)
STORED(DrawObjectSelection)
STORED(EffectSelection)
STORED(EffectGroupSelection)
STORED(NodeEnvSelection)
STORED(KeyframeEnvSelection)
STORED(TransitionSelection)
STORED(AnimationSelection)
STORED(MarkerSelection)

void DeleteWithMarkers(CTimeObject* object) {
    SourceMarkerGetter getter;
    getter.Traverse(object);
    delete object;
    for (const CMarker* marker : getter.markers) {
        delete marker;
    }
}

namespace {

void SerializeVersion(CArchive& archive) {
    std::int32_t version = 1;
    OCFF::SerializeSchema(archive, version);
}

template<class T>
void WriteItems(CArchive& archive, const std::vector<T>& items) {
    archive << static_cast<std::int32_t>(items.size());
    for (const T& item : items) {
        archive.WriteObject(&*item);
    }
}

std::int32_t ReadCount(CArchive& archive) {
    std::int32_t count = 0;
    archive >> count;
    archive.CheckCount(static_cast<std::uint32_t>(count), 2);
    return count;
}

// The selection gets them when all could be read.
template<class T>
std::vector<std::unique_ptr<T>> ReadItems(CArchive& archive) {
    std::vector<std::unique_ptr<T>> items;
    for (std::int32_t count = ReadCount(archive); count > 0; --count) {
        if (std::unique_ptr<T> item = archive.ReadOwned<T>()) {
            items.push_back(std::move(item));
        }
    }
    return items;
}

template<class T>
void GiveTo(PtrSelection<T>& selection, std::vector<std::unique_ptr<T>> items) {
    selection.Clear();
    for (std::unique_ptr<T>& item : items) {
        selection.Add(item.release());
    }
}

template<class T>
std::vector<std::unique_ptr<T>> SerializeObjects(CArchive& archive, const PtrSelection<T>& selection) {
    SerializeVersion(archive);
    if (archive.IsStoring()) {
        WriteItems(archive, selection.GetAll());
        return {};
    }
    auto items = ReadItems<T>(archive);
    for (const std::unique_ptr<T>& item : items) {
        item->ClearAppStateIndices(); // they are those of another film
    }
    return items;
}

template<class T>
void SerializeTimeObjects(CArchive& archive, PtrSelection<T>& selection) {
    auto items = SerializeObjects(archive, selection);
    if (archive.IsLoading()) {
        GiveTo(selection, std::move(items));
    }
}

// Writes copies that prepare(copy, original) has changed.
template<class T, class F>
void SerializeCopies(CArchive& archive, PtrSelection<T>& selection, F prepare) {
    SerializeVersion(archive);
    if (archive.IsLoading()) {
        GiveTo(selection, ReadItems<T>(archive));
        return;
    }
    std::vector<std::unique_ptr<T>> copies; // all live until the last is written: the archive knows them by address
    for (const T* item : selection) {
        auto copy = item->Clone();
        copies.emplace_back(static_cast<T*>(copy.release()));
        prepare(*copies.back(), *item);
    }
    WriteItems(archive, copies);
}

CTimeXForm GetOwnerScale(const COwnable& attribute) {
    const CTimeObject* const owner = attribute.GetOwnerObject();
    return {owner ? owner->GetTimelineXForm().GetScale() : 1, 0};
}

void SerializeEnd(EndAttribute& copy, const EndAttribute& original) {
    const CTimeXForm scale = GetOwnerScale(original);
    copy.SetDuration(scale.ApplyTo(original.GetDuration(), Round_HalfUp));
    if (copy.GetEnvelope()) {
        copy.GetEnvelope()->TransformTimes(scale);
    }
}

void ToTimeline(CEffectBase& effect, const CTimeXForm& change) {
    effect.GetEnvelope().TransformTimes(change);
    for (CEffectBase* child = effect.GetChild(); child; child = child->GetRightSibling()) {
        ToTimeline(*child, change);
    }
}

template<class T>
void SerializeEffects(CArchive& archive, PtrSelection<T>& selection) {
    SerializeCopies(archive, selection, [](T& copy, const T& original) {
        if (const CTimeObject* const owner = original.GetOwnerObject()) {
            ToTimeline(copy, owner->GetTimelineXForm());
        }
    });
}

template<class T>
void SerializeEnvelopes(CArchive& archive, PtrSelection<T>& selection) {
    SerializeCopies(archive, selection,
                    [](T& copy, const T& original) { copy.TransformTimes(original.GetTimelineXForm()); });
}

void SerializePosition(CArchive& archive, const Selection& selection, CTPos& position) {
    const CTimeObject* const owner = selection.GetOwner();
    if (archive.IsStoring() && owner && owner->IsSource()) {
        CTPos start = owner->GetTimelineRange().GetLeft();
        OCFF::Serialize(archive, start);
    } else {
        OCFF::Serialize(archive, position);
    }
}

template<class T>
void RemoveWhatLiesInOthers(PtrSelection<T>& selection) {
    std::vector<T*> outermost;
    for (T* item : selection) {
        if (std::ranges::none_of(selection, [&](const T* other) { return item->IsChildOf(other); })) {
            outermost.push_back(item);
        }
    }
    selection.Clear();
    selection.AddAll(outermost);
}

} // namespace

// --- What lies on the timeline ---------------------------------------------------------------------------------------
CTRange SourceSelection::GetRange() const {
    CTRange range;
    for (const CSource* clip : *this) {
        range |= clip->GetTimelineRange();
    }
    return range;
}

void SourceSelection::Serialize(CArchive& archive) {
    auto clips = SerializeObjects(archive, *this);
    if (archive.IsStoring()) {
        TrackEnum all;
        if (!IsEmpty() && GetAt(0)->GetTimeline()) {
            all.Traverse(GetAt(0)->GetTimeline());
        }
        for (const bool video : {true, false}) {
            const auto& tracks = all.Of(video);
            std::vector<std::int32_t> offsets;
            for (const CSource* clip : *this) {
                const auto* const track = dynamic_cast<const CTrack*>(clip->GetParent());
                if ((track && track->IsVideoTrack()) == video) {
                    offsets.push_back(static_cast<std::int32_t>(std::ranges::find(tracks, track) - tracks.begin()));
                }
            }
            const std::int32_t first = offsets.empty() ? 0 : std::ranges::min(offsets);
            archive << static_cast<std::int32_t>(offsets.size());
            for (const std::int32_t offset : offsets) {
                archive << offset - first;
            }
        }
        const auto sound = std::ranges::find_if(
            *this, [](const CSource* clip) { return clip->GetParent() && !clip->GetMediaObject()->IsVideo(); });
        archive << (sound != end() ? (*sound)->GetParent()->GetStoredName() : CString());
        return;
    }
    for (const bool video : {true, false}) {
        m_trackOffsets[video].assign(static_cast<std::size_t>(ReadCount(archive)), 0);
        for (std::int32_t& offset : m_trackOffsets[video]) {
            archive >> offset;
        }
    }
    archive >> m_soundTrack;
    for (const std::unique_ptr<CSource>& clip : clips) {
        for (const bool out : {false, true}) { // none of them overlaps with anything yet
            if (CTransition* const transition = clip->GetTransition(out); transition->IsOverlap()) {
                transition->SetOverlap(false);
                transition->SetDuration(0);
            }
        }
    }
    GiveTo(*this, std::move(clips));
}

void TrackSelection::Serialize(CArchive& archive) {
    SerializeTimeObjects(archive, *this);
}
void GroupSelection::Serialize(CArchive& archive) {
    SerializeTimeObjects(archive, *this);
}
void DrawObjectSelection::Serialize(CArchive& archive) {
    SerializeTimeObjects(archive, *this);
}
void GroupSelection::RemoveNested() {
    RemoveWhatLiesInOthers(*this);
}

// --- What belongs to an object ---------------------------------------------------------------------------------------
void EffectSelection::Serialize(CArchive& archive) {
    SerializeEffects(archive, *this);
    SerializePosition(archive, *this, m_position);
}
void EffectGroupSelection::Serialize(CArchive& archive) {
    SerializeEffects(archive, *this);
    SerializePosition(archive, *this, m_position);
}
void NodeEnvSelection::Serialize(CArchive& archive) {
    SerializeEnvelopes(archive, *this);
    SerializePosition(archive, *this, m_position);
}
void KeyframeEnvSelection::Serialize(CArchive& archive) {
    SerializeEnvelopes(archive, *this);
    SerializePosition(archive, *this, m_position);
}
void TransitionSelection::Serialize(CArchive& archive) {
    SerializeCopies(archive, *this, SerializeEnd);
}
void AnimationSelection::Serialize(CArchive& archive) {
    SerializeCopies(archive, *this, SerializeEnd);
}

bool EffectSelection::IsCompatible(const Selection& other) const {
    const auto* const effects = dynamic_cast<const EffectSelection*>(&other);
    return !GetOwner() || (effects && std::ranges::all_of(*effects, [this](const CEffect* effect) {
                               return effect->GetOwnerObject() == GetOwner();
                           }));
}

void EffectGroupSelection::RemoveNested() {
    RemoveWhatLiesInOthers(*this);
}

// --- Markers ---------------------------------------------------------------------------------------------------------
void MarkerSelection::Serialize(CArchive& archive) {
    SerializeVersion(archive);
    if (archive.IsLoading()) {
        std::vector<std::unique_ptr<CMarker>> markers;
        for (std::int32_t count = ReadCount(archive); count > 0; --count) {
            if (auto marker = Persist::ReadOwned<CMarker>(archive)) {
                markers.push_back(std::move(marker));
            }
        }
        GiveTo(*this, std::move(markers));
        return;
    }
    std::vector<CMarker> free;
    free.reserve(static_cast<std::size_t>(GetCount()));
    for (const CMarker* marker : *this) {
        if (!marker->IsInfinitePos()) { // an end that is not set has no place
            free.push_back(*marker);
            free.back().SetSource(nullptr);
            free.back().SetStoredPos(marker->GetPos());
        }
    }
    const auto first = std::ranges::min_element(free, {}, &CMarker::GetStoredPos);
    const CTPos start = first == free.end() ? CTPos() : first->GetStoredPos();
    archive << static_cast<std::int32_t>(free.size());
    for (CMarker& marker : free) {
        marker.SetStoredPos(CTPos(marker.GetStoredPos() - start));
        archive << &marker;
    }
}

void MarkerSelection::ReplaceByCopies() {
    for (const CMarker* marker : std::exchange(*this, {})) {
        Add(new CMarker(*marker));
    }
}

// --- Keys ------------------------------------------------------------------------------------------------------------
void IndexSelection::Serialize(CArchive& archive) {
    SerializeVersion(archive);
    if (archive.IsStoring()) {
        archive << static_cast<std::int32_t>(m_indices.size());
    } else {
        m_indices.assign(static_cast<std::size_t>(ReadCount(archive)), 0);
    }
    for (std::int32_t& index : m_indices) {
        OCFF::Serialize(archive, index);
    }
}

bool IndexSelection::Add(int key) {
    if (Contains(key)) {
        return false;
    }
    m_indices.push_back(key);
    return true;
}

void IndexSelection::Toggle(int key) {
    if (std::erase(m_indices, key) == 0) {
        m_indices.push_back(key);
    }
}
