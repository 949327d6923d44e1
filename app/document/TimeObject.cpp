#include "app/document/TimeObject.h"

#include "app/document/Film.h"
#include "app/document/Media.h"
#include "platform/kernel/PtrMap.h"

namespace Timeline {

using namespace OrvanAV;

namespace {

// Small records inside others: a version, then what it is about.
void SerializeVersion(CArchive& archive) {
    std::int32_t version = 10;
    OCFF::Serialize(archive, version);
}

} // namespace

void CNamable::SerializeName(CArchive& archive) {
    SerializeVersion(archive);
    OCFF::Serialize(archive, m_name);
}

void CMutable::SerializeMute(CArchive& archive) {
    SerializeVersion(archive);
    OCFF::Serialize(archive, m_muted);
}

void CSoloable::SerializeSolo(CArchive& archive) {
    SerializeVersion(archive);
    SerializeMute(archive);
    OCFF::Serialize(archive, m_soloed);
}

// --- Belonging to an object ------------------------------------------------------------------------------------------
CTRange CBaseObject::GetAttributeRange() const {
    const CTimeObject* const object = GetTimeObject();
    return object ? object->GetAttributeRange() : CTRange();
}

CTimeObject* COwnable::FindTimeObject() const {
    return m_owner ? m_owner->GetTimeObject() : nullptr;
}
CMediaObject* COwnable::FindMediaObject() const {
    return m_owner ? m_owner->GetMediaObject() : nullptr;
}
CTimeXForm COwnable::GetXForm() const {
    return m_owner ? m_owner->GetXForm() : CTimeXForm();
}
CTRange COwnable::GetAttributeRange() const {
    return m_owner ? m_owner->GetAttributeRange() : CTRange();
}

// --- CTimeObject -----------------------------------------------------------------------------------------------------
IMPLEMENT_DYNAMIC(CTimeObject, CObject)

CTimeObject::CTimeObject() : m_objectID(CAppStateID::Create()) {}

CTimeObject::CTimeObject(const CTimeObject& other)
    : CBaseObject(other), OCObjectTree(other), CRenamable(other), m_timeMap(other.m_timeMap) {
    if (const CTimeline* const timeline = other.GetTimeline(); timeline && timeline->GetAppStateMap()) {
        m_appStateIndex = timeline->GetAppStateMap()->Duplicate(other.m_appStateIndex);
    }
    for (const CTimeObject* child = other.GetChild(); child; child = child->GetRightSibling()) {
        AddChild(child->Clone().release());
    }
}

CTimeObject::~CTimeObject() {
    if (Film* const film = CurrentFilm(); film && m_appStateIndex != CAppStateMap::None) {
        film->appStates.Remove(m_appStateIndex);
    }
}

bool CTimeObject::IsSame(const CTimeObject& other) const {
    return GetName() == other.GetName() && m_timeMap == other.m_timeMap;
}

void CTimeObject::Serialize(CArchive& archive) {
    std::int32_t version = 10;
    OCFF::Serialize(archive, version);
    OCObjectTree::Serialize(archive);
    SerializeName(archive);
    OCFF::Serialize(archive, m_timeMap);
    if (version >= 3) {
        OCFF::Serialize(archive, m_appStateIndex);
    } else if (version == 2) {
        Persist::Discard(archive, archive.ReadOwned<CAppState>()); // it had its state with it
    }
    if (version >= 4) {
        m_objectID.Serialize(archive);
    }
}

// --- Time ------------------------------------------------------------------------------------------------------------
void CTimeObject::Transform(const CTimeXForm& change, bool inTimelineSpace) {
    const CTimeXForm above = inTimelineSpace && GetParent() ? GetParent()->GetTimelineXForm() : CTimeXForm();
    CTimeXForm back;
    if (above.GetInverse(back)) {
        m_timeMap = m_timeMap + above + change + back;
    }
}

CTRange CTimeObject::GetRange() const {
    CTRange range;
    for (const CTimeObject* child = GetChild(); child; child = child->GetRightSibling()) {
        CTRange part = child->GetRangeInParent();
        part.Normalize();
        range |= part;
    }
    return range;
}

CTimeXForm CTimeObject::GetTimelineXForm() const {
    CTimeXForm map = m_timeMap;
    for (const CTimeObject* node = GetParent(); node; node = node->GetParent()) {
        map += node->m_timeMap;
    }
    return map;
}

CTRange CTimeObject::GetRangeInParent() const {
    CTRange range = GetRange();
    m_timeMap.ApplyTo(range, Round_Nearest);
    return range;
}

CTRange CTimeObject::GetTimelineRange() const {
    CTRange range = GetRange();
    GetTimelineXForm().ApplyTo(range, Round_Nearest);
    return range;
}

CTRange CTimeObject::GetRangeIn(const CTimeObject& other) const {
    CTimeXForm back;
    if (!other.GetTimelineXForm().GetInverse(back)) {
        return {};
    }
    CTRange range = GetRange();
    (GetTimelineXForm() + back).ApplyTo(range, Round_Nearest);
    return range;
}

CTRange CTimeObject::GetAttributeRange() const {
    return {0, GetRange().GetRight()};
}

const CVideoStreamInfo* CTimeObject::GetVideoStreamInfo() const {
    return GetNearestVideoStreamInfo(*this);
}

// --- What windows remember of it -------------------------------------------------------------------------------------
CAppState* CTimeObject::GetAppState() const {
    const CTimeline* const timeline = GetTimeline();
    return timeline && timeline->GetAppStateMap() ? timeline->GetAppStateMap()->Get(m_appStateIndex) : nullptr;
}

void CTimeObject::SetAppState(std::unique_ptr<CAppState> state) {
    if (CTimeline* const timeline = GetTimeline(); timeline && timeline->GetAppStateMap()) {
        timeline->GetAppStateMap()->Remove(m_appStateIndex);
        m_appStateIndex = timeline->GetAppStateMap()->Add(std::move(state));
    }
}

void CTimeObject::ClearAppStateIndices() {
    m_appStateIndex = CAppStateMap::None;
    for (CTimeObject* child = GetChild(); child; child = child->GetRightSibling()) {
        child->ClearAppStateIndices();
    }
}

} // namespace Timeline
