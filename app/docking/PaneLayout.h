#pragma once

// Where the panes stand in the main window, worked out without any window:
//
//   +--------+------------------+---------+---------+
//   | how to | preview          | group 1 | group 0 |
//   |        +------------------+---------+---------+
//   |        | timeline (or above them)             |
//   +--------+--------------------------------------+

#include "app/docking/PaneState.h"

#include <map>
#include <set>

class PaneLayout {
public:
    static constexpr int CollapsedHeight = 30; // of a pane that only shows its caption
    enum Side { Right = -1, Left = 1 };        // the step to the next group there
    // An edge that can be dragged: one of these, or the number of the group whose left edge it is.
    enum Splitter : int { Splitter_None = -1, Splitter_Timeline = -2, Splitter_HowTo = -3 };

    explicit PaneLayout(int margin) : m_margin(margin) {} // at the left and the top

    const PaneState& GetState() const { return m_state; }
    void SetState(const PaneState& state); // afterwards each pane has one slot, whatever the file said
    void SetClientRect(const CRect& rect) { m_client = rect; }
    bool IsTimelineAbove() const { return m_timelineAbove; }
    void SetTimelineAbove(bool above) { m_timelineAbove = above; }

    // --- One pane, by the number of one that has a slot ---
    const PaneSlotState& GetSlot(int id) const;
    bool IsDocked(int id) const; // takes room in the main window
    bool IsCollapsed(int id) const;
    void SetVisible(int id, bool visible); // one that comes is opened; for one that goes, another
    void SetFloating(int id, bool floating);
    void SetFloatingRect(int id, const CRect& rect);
    void SetAway(int id, bool away); // it keeps its slot, but is shown elsewhere or not at all
    bool IsInGroup(int id) const { return FindGroup(id) >= 0; }
    bool CanMove(int id, Side side) const;
    void Move(int id, Side side); // out of company into a column of its own; from there into the next one

    // --- Places ---
    std::map<int, CRect> Place() const; // of the docked panes
    CRect GetViewBorders() const;       // how much is taken from the timeline on each side
    int SplitterForEdge(int id, bool bottomEdge) const;
    void DragSplitter(int splitter, CPoint point);

private:
    struct Sizes {
        int timelineHeight;
        int leftWidth;
        std::vector<int> widths; // of the groups
    };

    Sizes ComputeSizes() const;
    PaneSlotState& ChangeSlot(int id) { return const_cast<PaneSlotState&>(GetSlot(id)); }
    bool IsDocked(const PaneSlotState& slot) const;
    std::vector<int> GetDocked(int group) const;     // from the top; none outside the groups
    int FindGroup(int id) const;                     // -1: in none
    int FindVisibleGroup(int from, Side side) const; // the next one beside that; -1: none
    int FindLeftmostGroup() const { return FindVisibleGroup(static_cast<int>(m_state.groups.size()), Right); }
    void Open(int id);
    void KeepOneOpen();

    const int m_margin;
    PaneState m_state;
    std::set<int> m_away;
    CRect m_client;
    bool m_timelineAbove = false;
};
