#pragma once

// Named points in time: marks, chapters of a disc, and the two ends of what the user has selected. A marker stands on
// the timeline, or hangs on a clip and moves with it.

#include "app/document/TimeObject.h"

#include <set>
#include <vector>

namespace Timeline {

class CSource;

class CMarker : public CPersist, public CRenamable {
    DECLARE_VISITED()
public:
    enum Kind : std::int32_t { // stored
        KindMarker,
        KindChapter,
        KindSelectionStart,
        KindSelectionEnd
    };

    explicit CMarker(OrvanAV::CTPos position = {}, Kind kind = KindMarker) : m_position(position), m_kind(kind) {}
    void Serialize(CArchive& archive) override;

    Kind GetKind() const { return m_kind; }
    void SetKind(Kind kind) { m_kind = kind; }
    bool IsFixedKind() const { return m_kind == KindSelectionStart || m_kind == KindSelectionEnd; }
    CString GetName() const override { return IsFixedKind() ? TranslatedName(GetStoredName()) : GetStoredName(); }

    OrvanAV::CTPos GetPos() const; // on the timeline, never outside its clip; a selection's ends never cross
    void SetPos(OrvanAV::CTPos position);
    // Its moment is not in the film: the end of the clip was cut off before it, or the start up to a later marker. Such
    // a marker is not shown. It comes back with its moment.
    bool IsCutOff() const;
    OrvanAV::CTPos GetStoredPos() const { return m_position; } // in the time of its clip, if it has one
    void SetStoredPos(OrvanAV::CTPos position) { m_position = position; }
    OrvanAV::CTPos GetDisplayPos() const { return IsFixedKind() ? GetPos() : m_position; }
    bool IsInfinitePos() const; // an end of the selection that is not set: it counts as the film's own end

    CSource* GetSource() const { return m_source; } // the clip that it hangs on, or null
    void SetSource(CSource* source) { m_source = source; }
    OrvanAV::CTPos GetPosterPos() const { return m_posterPosition; } // the picture of a chapter
    void SetPosterPos(OrvanAV::CTPos position) { m_posterPosition = position; }
    std::int32_t GetChapterOption() const { return m_chapterOption; } // 1: back to the menu at its end
    void SetChapterOption(std::int32_t option) { m_chapterOption = option; }

private:
    OrvanAV::CTPos m_position;
    OrvanAV::CTPos m_posterPosition;
    Kind m_kind;
    std::int32_t m_chapterOption = 0;
    CSource* m_source = nullptr;
};

// All markers of a film, in the order in which they were added.
class CMarkers {
public:
    CMarkers() = default;
    ~CMarkers() { DeleteAll(); }
    CMarkers(const CMarkers&) = delete;
    CMarkers& operator=(const CMarkers&) = delete;
    void Serialize(CArchive& archive);

    const std::vector<CMarker*>& GetAll() const { return m_markers; }
    void Add(CMarker* marker); // null is ignored
    void Insert(std::size_t index, CMarker* marker);
    bool Remove(const CMarker* marker); // it lives on; false when it is not here
    void Swap(std::vector<CMarker*>& other) { m_markers.swap(other); }
    void DeleteAll();
    void Assign(std::vector<CMarker*> markers) { m_markers = std::move(markers); } // deletes none

    CMarker* FindSelectionMarker(bool start) const; // or null
    bool HasSelection() const;                      // one of its ends is set
    OrvanAV::CTRange GetRange() const;              // from the first to the last marker
    void AddMissingSelectionMarkers();
    static std::unique_ptr<CMarker> CreateUnsetEnd(bool start); // of what the user has selected

private:
    std::vector<CMarker*> m_markers;
};

// The markers that are shown, by their time.
class MarkerSet {
public:
    void Assign(const CMarkers& markers);

    auto begin() const { return m_markers.begin(); }
    auto end() const { return m_markers.end(); }
    std::size_t GetCount() const { return m_markers.size(); }
    CMarker* FindNext(OrvanAV::CTPos position) const;     // the first one after it, or null
    CMarker* FindPrevious(OrvanAV::CTPos position) const; // the last one before it, or null

private:
    std::vector<CMarker*> m_markers;
};

} // namespace Timeline
