#include "app/edits/MarkerCmds.h"

#include "app/document/Film.h"
#include "app/document/Hints.h"
#include "app/edits/SelectionHolder.h"
#include "app/edits/Texts.h"
#include "ui/program/Program.h"

using namespace OrvanAV;
using namespace Timeline;

// --- Properties ------------------------------------------------------------------------------------------------------
MarkerPropertiesCmd::MarkerPropertiesCmd(const MarkerSelection& markers, bool isChapter, std::int32_t option)
    : MarkerCmd(markers), m_new(isChapter ? CMarker::KindChapter : CMarker::KindMarker, option) {}

CString MarkerPropertiesCmd::GetDescription(int) const {
    return LoadResourceString(Text_MarkerProperties);
}

bool MarkerPropertiesCmd::IsNoOp() const {
    return std::ranges::all_of(m_selection, [this](const CMarker* marker) {
        return Properties(marker->GetKind(), marker->GetChapterOption()) == m_new;
    });
}

void MarkerPropertiesCmd::Change() {
    for (CMarker* marker : m_selection) {
        m_values.Keep(marker, m_new);
    }
    Exchange();
}

void MarkerPropertiesCmd::Exchange() {
    m_values.Exchange([](const CMarker& marker) { return Properties(marker.GetKind(), marker.GetChapterOption()); },
                      [](CMarker& marker, const Properties& properties) {
                          marker.SetKind(properties.first);
                          marker.SetChapterOption(properties.second);
                      });
}

// --- Place -----------------------------------------------------------------------------------------------------------
void MoveMarkerCmd::SetPosition(CTPos position, bool useDisplayPos) {
    m_position = std::max(position, CTPos(0));
    m_useDisplayPos = useDisplayPos;
}

CString MoveMarkerCmd::GetDescription(int) const {
    return LoadResourceString(Text_MoveMarker);
}

CTPos MoveMarkerCmd::GetPos(const CMarker& marker) const {
    return m_useDisplayPos ? marker.GetDisplayPos() : marker.GetPos();
}

bool MoveMarkerCmd::IsNoOp() const {
    return MarkerCmd::IsNoOp() ||
           (m_position ? std::ranges::all_of(m_selection,
                                             [this](const CMarker* marker) { return GetPos(*marker) == *m_position; })
                       : m_offset == 0);
}

bool MoveMarkerCmd::CanMerge(OCCmd* newer) const {
    const auto* const other = dynamic_cast<const MoveMarkerCmd*>(newer);
    return other && other->m_selection.HoldsSame(m_selection) &&
           other->m_position.has_value() == m_position.has_value();
}

void MoveMarkerCmd::Change() {
    for (CMarker* marker : m_selection) {
        const CTPos position = m_position.value_or(GetPos(*marker) + m_offset);
        m_positions.Keep(marker, marker->GetStoredPos());
        if (m_useDisplayPos) {
            marker->SetStoredPos(position);
        } else {
            marker->SetPos(position);
        }
    }
}

void MoveMarkerCmd::Exchange() {
    m_positions.Exchange([](const CMarker& marker) { return marker.GetStoredPos(); },
                         [](CMarker& marker, CTPos position) { marker.SetStoredPos(position); });
}

void MoveMarkerCmd::TellBefore() const {
    Notify(Hint_BeforeMarkerChange);
}
void MoveMarkerCmd::TellAfter() const {
    Notify(Hint_AfterMarkerChange);
}

void ChapterPropertiesCmd::Exchange() {
    CMarker& marker = *m_selection.GetAt(0);
    const CTPos old = marker.GetPosterPos();
    marker.SetPosterPos(m_position);
    m_position = old;
}

// --- Coming and going ------------------------------------------------------------------------------------------------
void MarkerExchangeCmd::SwapMarkers(const MarkerSelection& coming, const MarkerSelection& going) {
    std::vector<CMarker*> all = coming.GetAll();
    all.insert(all.end(), going.begin(), going.end());
    Unselect(going);
    m_lists.Save(all);
    for (CMarker* marker : going) {
        CurrentFilm()->markers.Remove(marker);
        if (marker->GetSource()) {
            std::erase(marker->GetSource()->GetMarkers(), marker);
        }
    }
    for (CMarker* marker : coming) {
        CurrentFilm()->markers.Add(marker);
        if (marker->GetSource()) {
            marker->GetSource()->GetMarkers().push_back(marker);
        }
    }
    m_coming.Set(coming, false);
    m_going.Set(going, true);
}

void MarkerExchangeCmd::Exchange() {
    Unselect(m_going.IsOut() ? m_coming.Get() : m_going.Get());
    m_lists.Exchange();
    m_coming.Exchange();
    m_going.Exchange();
}

void MarkerExchangeCmd::TellBefore() const {
    Notify(Hint_BeforeMarkerChange);
}
void MarkerExchangeCmd::TellAfter() const {
    Notify(Hint_AfterMarkerChange);
}

InsertMarkerCmd::InsertMarkerCmd(const MarkerSelection& markers, CTDur shift) : MarkerExchangeCmd(markers) {
    m_selection.ReplaceByCopies();
    for (CMarker* marker : m_selection) {
        marker->SetStoredPos(marker->GetStoredPos() + shift);
    }
    m_coming.Set(m_selection, true);
}

CString InsertMarkerCmd::GetDescription(int) const {
    return LoadResourceString(Text_InsertMarker);
}

bool InsertMarkerCmd::IsValid() const {
    const auto collides = [](const CMarker& fresh, const CMarker& old) {
        if (fresh.GetKind() == CMarker::KindSelectionStart && old.GetKind() == CMarker::KindSelectionEnd) {
            return fresh.GetPos() >= old.GetPos();
        }
        if (fresh.GetKind() == CMarker::KindSelectionEnd && old.GetKind() == CMarker::KindSelectionStart) {
            return old.GetPos() >= fresh.GetPos();
        }
        return fresh.IsFixedKind() == old.IsFixedKind() && fresh.GetKind() != CMarker::KindSelectionStart &&
               !old.IsInfinitePos() && !old.IsCutOff() && fresh.GetPos() == old.GetPos();
    };
    return std::ranges::none_of(m_selection, [&](const CMarker* fresh) {
        return std::ranges::any_of(CurrentFilm()->markers.GetAll(),
                                   [&](const CMarker* old) { return collides(*fresh, *old); });
    });
}

void InsertMarkerCmd::Change() {
    MarkerSelection replaced;
    for (const CMarker* marker : m_selection) {
        if (marker->IsFixedKind()) {
            replaced.Add(CurrentFilm()->markers.FindSelectionMarker(marker->GetKind() == CMarker::KindSelectionStart));
        }
    }
    SwapMarkers(m_selection, replaced);
}

CString DeleteMarkerCmd::GetDescription(int) const {
    return LoadResourceString(Text_DeleteMarker);
}

void DeleteMarkerCmd::Change() {
    MarkerSelection unset;
    for (const CMarker* marker : m_selection) {
        if (marker->IsFixedKind()) {
            unset.Add(CMarkers::CreateUnsetEnd(marker->GetKind() == CMarker::KindSelectionStart).release());
        }
    }
    SwapMarkers(unset, m_selection);
}
