#include "app/document/Markers.h"

#include "app/document/Film.h"
#include "app/document/Media.h"
#include "platform/base/Resources.h"
#include "platform/kernel/PtrMap.h"

#include <algorithm>

namespace Timeline {

using namespace OrvanAV;

namespace {

constexpr CTPos First = std::numeric_limits<std::int64_t>::min(), Last = std::numeric_limits<std::int64_t>::max();
constexpr UINT SelectionStartText = 724, SelectionEndText = 725;

const Persist::Class<CMarker> enteredMarker{"class Timeline::CMarker", "CMarker"};

} // namespace

// --- CMarker ---------------------------------------------------------------------------------------------------------
bool CMarker::IsInfinitePos() const {
    return m_position == First || m_position == Last;
}

CTPos CMarker::GetPos() const {
    const Film* const film = CurrentFilm();
    if (m_kind == KindSelectionStart) {
        if (IsInfinitePos()) {
            return 0;
        }
        const CMarker* const end = film ? film->markers.FindSelectionMarker(false) : nullptr;
        if (end && end->GetPos() < m_position) {
            return end->GetPos();
        }
    } else if (m_kind == KindSelectionEnd && IsInfinitePos()) {
        return film && film->timeline ? film->timeline->GetRange().GetRight() : CTPos();
    }
    if (!m_source) {
        return m_position;
    }
    // Where the start of the clip was cut off, it begins with what is left: before that is another clip.
    const CTRange clip = m_source->GetTimelineRange();
    return std::clamp(m_source->GetTimelineXForm().ApplyTo(m_position, Round_Nearest), clip.GetLeft(), clip.GetRight());
}

void CMarker::SetPos(CTPos position) {
    m_position = position;
    if (m_source) {
        const CTRange clip = m_source->GetRange();
        m_position = std::clamp(m_source->GetTimelineXForm().GetInverse().ApplyTo(position, Round_Nearest),
                                clip.GetLeft(), clip.GetRight());
    }
}

bool CMarker::IsCutOff() const {
    if (!m_source) {
        return false;
    }
    const CTRange clip = m_source->GetRange();
    return m_position > clip.GetRight() ||
           (m_position < clip.GetLeft() && std::ranges::any_of(m_source->GetMarkers(), [&](const CMarker* other) {
                return other->m_kind == m_kind && other->m_position > m_position && other->m_position <= clip.GetLeft();
            }));
}

void CMarker::Serialize(CArchive& archive) {
    std::int32_t version = 15;
    OCFF::SerializeSchema(archive, version);
    SerializeName(archive);
    OCFF::Serialize(archive, m_position);
    OCFF::Serialize(archive, m_posterPosition);
    if (version >= 14) {
        OCFF::SerializeAs<std::int32_t>(archive, m_kind);
        m_kind = m_kind >= KindMarker && m_kind <= KindSelectionEnd ? m_kind : KindMarker; // the file may be damaged
    } else {
        bool chapter = false;
        archive >> chapter;
        m_kind = chapter ? KindChapter : KindMarker;
    }
    if (version >= 13) {
        OCFF::Serialize(archive, m_chapterOption);
    }
    if (archive.IsStoring()) {
        archive.WriteObject(m_source);
    } else if (version >= 15) {
        m_source = dynamic_cast<CSource*>(archive.ReadObject(RUNTIME_CLASS(CSource)));
    }
}

// --- CMarkers --------------------------------------------------------------------------------------------------------
void CMarkers::Add(CMarker* marker) {
    if (marker) {
        m_markers.push_back(marker);
    }
}

void CMarkers::Insert(std::size_t index, CMarker* marker) {
    m_markers.insert(m_markers.begin() + std::min(index, m_markers.size()), marker);
}

bool CMarkers::Remove(const CMarker* marker) {
    const auto found = std::find(m_markers.begin(), m_markers.end(), marker);
    if (found == m_markers.end()) {
        return false;
    }
    m_markers.erase(found);
    return true;
}

void CMarkers::DeleteAll() {
    for (const CMarker* marker : std::exchange(m_markers, {})) {
        delete marker;
    }
}

CMarker* CMarkers::FindSelectionMarker(bool start) const {
    const CMarker::Kind kind = start ? CMarker::KindSelectionStart : CMarker::KindSelectionEnd;
    const auto found =
        std::find_if(m_markers.begin(), m_markers.end(), [&](const CMarker* m) { return m->GetKind() == kind; });
    return found == m_markers.end() ? nullptr : *found;
}

bool CMarkers::HasSelection() const {
    return std::any_of(m_markers.begin(), m_markers.end(),
                       [](const CMarker* marker) { return marker->IsFixedKind() && !marker->IsInfinitePos(); });
}

CTRange CMarkers::GetRange() const {
    if (m_markers.empty()) {
        return {};
    }
    CTPos first = Last, last = First;
    for (const CMarker* marker : m_markers) {
        const CTPos position = marker->GetPos();
        first = std::min(first, position);
        last = std::max(last, position);
    }
    return {first, last};
}

std::unique_ptr<CMarker> CMarkers::CreateUnsetEnd(bool start) {
    auto marker = std::make_unique<CMarker>(start ? First : Last,
                                            start ? CMarker::KindSelectionStart : CMarker::KindSelectionEnd);
    marker->SetName(Resources::FindText(start ? SelectionStartText : SelectionEndText));
    return marker;
}

void CMarkers::AddMissingSelectionMarkers() {
    for (const bool start : {true, false}) {
        if (!FindSelectionMarker(start)) {
            Add(CreateUnsetEnd(start).release());
        }
    }
}

void CMarkers::Serialize(CArchive& archive) {
    const Persist::CPtrMapsSession session(archive);
    std::int32_t version = 10, count = static_cast<std::int32_t>(m_markers.size());
    OCFF::Serialize(archive, version);
    OCFF::Serialize(archive, count);
    if (archive.IsStoring()) {
        for (const CMarker* marker : m_markers) {
            archive << marker;
        }
        return;
    }
    DeleteAll();
    for (; count > 0; --count) {
        CMarker* marker = nullptr;
        archive >> marker;
        Add(marker);
    }
    if (version < 2) {
        AddMissingSelectionMarkers();
    }
}

// --- MarkerSet -------------------------------------------------------------------------------------------------------
void MarkerSet::Assign(const CMarkers& markers) {
    std::vector<std::pair<CTPos, CMarker*>> sorted; // their times are worked out only once
    for (CMarker* marker : markers.GetAll()) {
        if (!marker->IsInfinitePos() && !marker->IsCutOff()) { // infinite: an end of the selection that is not set
            sorted.emplace_back(marker->GetPos(), marker);
        }
    }
    std::stable_sort(sorted.begin(), sorted.end(), [](const auto& a, const auto& b) { return a.first < b.first; });
    m_markers.clear();
    for (const auto& [position, marker] : sorted) {
        m_markers.push_back(marker);
    }
}

CMarker* MarkerSet::FindNext(CTPos position) const {
    const auto found =
        std::find_if(m_markers.begin(), m_markers.end(), [&](const CMarker* m) { return m->GetPos() > position; });
    return found == m_markers.end() ? nullptr : *found;
}

CMarker* MarkerSet::FindPrevious(CTPos position) const {
    const auto found =
        std::find_if(m_markers.rbegin(), m_markers.rend(), [&](const CMarker* m) { return m->GetPos() < position; });
    return found == m_markers.rend() ? nullptr : *found;
}

} // namespace Timeline
