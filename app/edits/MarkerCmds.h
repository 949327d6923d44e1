#pragma once

// Markers: their place, their kind, and whether they are in the film at all.

#include "app/document/KestravaCmd.h"
#include "app/edits/Exchange.h"

class MarkerCmd : public CKestravaCmd {
public:
    explicit MarkerCmd(const MarkerSelection& markers) : m_selection(markers) {}
    bool IsNoOp() const override { return m_selection.IsEmpty(); }
    const MarkerSelection* GetSelection() const override { return &m_selection; }

protected:
    MarkerSelection m_selection;
};

class MarkerPropertiesCmd : public MarkerCmd {
public:
    MarkerPropertiesCmd(const MarkerSelection& markers, bool isChapter, std::int32_t option);
    CString GetDescription(int lengthLimit) const override;
    bool IsNoOp() const override;

protected:
    void Change() override;
    void Exchange() override;

private:
    using Properties = std::pair<Timeline::CMarker::Kind, std::int32_t>;
    const Properties m_new;
    SavedValues<Timeline::CMarker, Properties> m_values;
};

class MoveMarkerCmd : public MarkerCmd {
public:
    using MarkerCmd::MarkerCmd;
    // All of them to one place, or each by an offset. A display position is stored as it is, also in the time of a
    // clip.
    void SetPosition(OrvanAV::CTPos position, bool useDisplayPos = false);
    void SetOffset(OrvanAV::CTDur offset) { m_offset = offset; }
    CString GetDescription(int lengthLimit) const override;
    bool IsNoOp() const override;
    bool CanMerge(OCCmd* newer) const override;

protected:
    void Change() override;
    void Exchange() override;
    void TellBefore() const override;
    void TellAfter() const override;

private:
    OrvanAV::CTPos GetPos(const Timeline::CMarker& marker) const;

    std::optional<OrvanAV::CTPos> m_position;
    OrvanAV::CTDur m_offset;
    bool m_useDisplayPos = false;
    SavedValues<Timeline::CMarker, OrvanAV::CTPos> m_positions; // as they are stored
};

// Which picture stands for a chapter in menus.
class ChapterPropertiesCmd : public MarkerCmd {
public:
    ChapterPropertiesCmd(Timeline::CMarker* marker, OrvanAV::CTPos posterPosition)
        : MarkerCmd(MarkerSelection(*marker)), m_position(posterPosition) {}
    CString GetDescription(int) const override { return {}; } // goes with a MoveMarkerCmd
    bool IsNoOp() const override { return m_selection.GetAt(0)->GetPosterPos() == m_position; }

protected:
    void Exchange() override;
    void TellBefore() const override {}
    void TellAfter() const override {}

private:
    OrvanAV::CTPos m_position; // the other one
};

// Some markers come into the film, others leave it.
class MarkerExchangeCmd : public MarkerCmd {
protected:
    using MarkerCmd::MarkerCmd;
    void SwapMarkers(const MarkerSelection& coming, const MarkerSelection& going); // the first time
    void Exchange() override;
    void TellBefore() const override;
    void TellAfter() const override;

    FreeMarkers m_coming, m_going;

private:
    SavedMarkerLists m_lists;
};

class InsertMarkerCmd : public MarkerExchangeCmd {
public:
    explicit InsertMarkerCmd(const MarkerSelection& markers, OrvanAV::CTDur shift = {}); // copies of them
    CString GetDescription(int lengthLimit) const override;
    bool IsValid() const override; // no two marks in one place, and the user's selection starts before it ends
    std::unique_ptr<Selection> CreateResultSelection() const override { return m_selection.Clone(); }

protected:
    void Change() override;
};

// An end of the user's selection that is deleted is replaced by one that is not set.
class DeleteMarkerCmd : public MarkerExchangeCmd {
public:
    using MarkerExchangeCmd::MarkerExchangeCmd;
    CString GetDescription(int lengthLimit) const override;

protected:
    void Change() override;
};
