#include "app/docking/PaneLayout.h"

#include <algorithm>
#include <cassert>
#include <cmath>

namespace {

constexpr int LeastTimelineHeight = 100;
constexpr int LeastPreviewWidth = 235;     // for all its buttons
constexpr double LeastPreviewShare = 0.28; // of the window
constexpr int LeastForTheRest = 180;       // above the timeline
constexpr int LeastGroupWidth = 50;
constexpr int LeastHowToWidth = 100; // a narrower one is folded up
constexpr int MostPixels = 30'000;

int Limited(int size) {
    return std::clamp(size, 0, MostPixels);
}

void Limit(CRect& rect) {
    const auto limited = [](int place) { return std::clamp(place, -MostPixels, MostPixels); };
    rect = {limited(rect.left), limited(rect.top), limited(rect.right), limited(rect.bottom)};
}

int IndexOf(const PaneGroupState& group, int id) {
    const auto found = std::ranges::find(group.slots, id, &PaneSlotState::id);
    return found == group.slots.end() ? -1 : static_cast<int>(found - group.slots.begin());
}

// The pane that is open in the group; Pane_View, which is in no group, when none is.
int GetCurrentId(const PaneGroupState& group) {
    return group.current >= 0 && group.current < std::ssize(group.slots) ? group.slots[group.current].id : Pane_View;
}

} // namespace

void PaneLayout::SetState(const PaneState& state) {
    std::vector<PaneSlotState> missing = {{Pane_Media}, {Pane_Galleries}, {Pane_Properties}};
    m_state = state;
    m_state.groups.clear();
    for (const PaneGroupState& stored : state.groups) {
        PaneGroupState group{{}, Limited(stored.width)};
        for (PaneSlotState slot : stored.slots) {
            if (std::erase_if(missing, [&](const PaneSlotState& other) { return other.id == slot.id; })) {
                Limit(slot.rect);
                group.slots.push_back(slot);
            }
        }
        group.current = IndexOf(group, GetCurrentId(stored));
        if (!group.slots.empty()) {
            m_state.groups.push_back(group);
        }
    }
    if (m_state.groups.empty()) {
        m_state.groups = PaneState().groups;
    } else {
        std::ranges::copy(missing, std::back_inserter(m_state.groups.front().slots));
    }
    m_state.howTo.id = Pane_HowTo;
    m_state.preview.id = Pane_Preview;
    Limit(m_state.howTo.rect);
    Limit(m_state.preview.rect);
    m_state.leftWidth = Limited(state.leftWidth);
    m_state.timelineHeight = Limited(state.timelineHeight);
    KeepOneOpen();
}

// --- Slots and groups ------------------------------------------------------------------------------------------------
int PaneLayout::FindGroup(int id) const {
    const auto found = std::ranges::find_if(m_state.groups, [&](const auto& group) { return IndexOf(group, id) >= 0; });
    return found == m_state.groups.end() ? -1 : static_cast<int>(found - m_state.groups.begin());
}

const PaneSlotState& PaneLayout::GetSlot(int id) const {
    if (const int index = FindGroup(id); index >= 0) {
        const PaneGroupState& group = m_state.groups[index];
        return group.slots[IndexOf(group, id)];
    }
    assert(id == Pane_Preview || id == Pane_HowTo);
    return id == Pane_Preview ? m_state.preview : m_state.howTo;
}

bool PaneLayout::IsDocked(const PaneSlotState& slot) const {
    return slot.visible && !slot.floating && !m_away.contains(slot.id);
}
bool PaneLayout::IsDocked(int id) const {
    return IsDocked(GetSlot(id));
}

bool PaneLayout::IsCollapsed(int id) const {
    const int group = FindGroup(id);
    return group >= 0 && !GetSlot(id).floating && GetCurrentId(m_state.groups[group]) != id;
}

std::vector<int> PaneLayout::GetDocked(int group) const {
    std::vector<int> ids;
    if (group >= 0 && group < std::ssize(m_state.groups)) {
        for (const PaneSlotState& slot : m_state.groups[group].slots) {
            if (IsDocked(slot)) {
                ids.push_back(slot.id);
            }
        }
    }
    return ids;
}

int PaneLayout::FindVisibleGroup(int from, Side side) const {
    for (int group = from + side; group >= 0 && group < std::ssize(m_state.groups); group += side) {
        if (!GetDocked(group).empty()) {
            return group;
        }
    }
    return -1;
}

// --- Changes ---------------------------------------------------------------------------------------------------------
void PaneLayout::KeepOneOpen() {
    for (int index = 0; index < std::ssize(m_state.groups); ++index) {
        PaneGroupState& group = m_state.groups[index];
        const std::vector<int> docked = GetDocked(index);
        if (std::ranges::count(docked, GetCurrentId(group)) == 0) {
            group.current = docked.empty() ? -1 : IndexOf(group, docked.front());
        }
    }
}

void PaneLayout::Open(int id) {
    if (const int index = FindGroup(id); index >= 0 && IsDocked(id)) {
        m_state.groups[index].current = IndexOf(m_state.groups[index], id);
    }
    KeepOneOpen();
}

void PaneLayout::SetVisible(int id, bool visible) {
    ChangeSlot(id).visible = visible;
    Open(id);
}

void PaneLayout::SetFloating(int id, bool floating) {
    ChangeSlot(id).floating = floating;
    Open(id);
}

void PaneLayout::SetFloatingRect(int id, const CRect& rect) {
    ChangeSlot(id).rect = rect;
}

void PaneLayout::SetAway(int id, bool away) {
    if (away) {
        m_away.insert(id);
    } else {
        m_away.erase(id);
    }
    KeepOneOpen();
}

bool PaneLayout::CanMove(int id, Side side) const {
    const int group = FindGroup(id);
    return group >= 0 && IsDocked(id) && (GetDocked(group).size() > 1 || FindVisibleGroup(group, side) >= 0);
}

void PaneLayout::Move(int id, Side side) {
    if (!CanMove(id, side)) {
        return;
    }
    std::vector<PaneGroupState>& groups = m_state.groups;
    int from = FindGroup(id);
    int to = from + side;
    if (GetDocked(from).size() == 1) {
        to = FindVisibleGroup(from, side);
    } else if (to < 0 || to >= std::ssize(groups) || !GetDocked(to).empty()) {
        to = std::max(from, to);
        groups.insert(groups.begin() + to, {{}, groups[from].width});
        from += side == Right;
    }

    const int current = GetCurrentId(groups[from]);
    groups[to].slots.push_back(GetSlot(id));
    groups[from].slots.erase(groups[from].slots.begin() + IndexOf(groups[from], id));
    groups[from].current = IndexOf(groups[from], current);
    if (groups[from].slots.empty()) {
        groups.erase(groups.begin() + from);
    }
    Open(id);
}

// --- Places ----------------------------------------------------------------------------------------------------------
// Where the window is too narrow, all columns shrink alike.
PaneLayout::Sizes PaneLayout::ComputeSizes() const {
    const int groups = static_cast<int>(m_state.groups.size());
    int wanted = IsDocked(Pane_HowTo) ? m_state.leftWidth : 0;
    for (int group = 0; group < groups; ++group) {
        wanted += GetDocked(group).empty() ? 0 : m_state.groups[group].width;
    }
    const double preview = std::max<double>(LeastPreviewWidth, m_client.Width() * LeastPreviewShare);
    const double factor = wanted ? std::min(1.0, (m_client.Width() - preview) / wanted) : 1;
    const auto shrunk = [&](int width) {
        return std::max(LeastGroupWidth, static_cast<int>(std::floor(width * factor + 0.5)));
    };

    Sizes sizes{std::max(LeastTimelineHeight, std::min(m_state.timelineHeight, m_client.Height() - LeastForTheRest)),
                m_margin,
                {}};
    if (IsDocked(Pane_HowTo)) {
        const int width = shrunk(m_state.leftWidth);
        sizes.leftWidth = width < LeastHowToWidth ? CollapsedHeight + m_margin : width;
    }
    for (int group = 0; group < groups; ++group) {
        sizes.widths.push_back(GetDocked(group).empty() ? 0 : shrunk(m_state.groups[group].width));
    }
    return sizes;
}

std::map<int, CRect> PaneLayout::Place() const {
    const Sizes sizes = ComputeSizes();
    const int top = m_client.top + (m_timelineAbove ? sizes.timelineHeight : m_margin);
    const int bottom = m_client.bottom - (m_timelineAbove ? 0 : sizes.timelineHeight);
    const int left = m_client.left + sizes.leftWidth;
    const int widened = IsDocked(Pane_Preview) ? -1 : FindLeftmostGroup();

    std::map<int, CRect> places;
    int right = m_client.right;
    for (int group = 0; group < std::ssize(m_state.groups); ++group) {
        const std::vector<int> docked = GetDocked(group);
        const int columnLeft = group == widened ? left : right - sizes.widths[group];
        const int open = bottom - top - CollapsedHeight * (static_cast<int>(docked.size()) - 1);
        int y = top;
        for (const int id : docked) {
            const int height = IsCollapsed(id) ? CollapsedHeight : open;
            places[id] = {columnLeft, y, right, y + height};
            y += height;
        }
        right = columnLeft;
    }
    if (IsDocked(Pane_HowTo)) {
        places[Pane_HowTo] = {m_client.left + m_margin, m_client.top + m_margin, left, m_client.bottom};
    }
    if (IsDocked(Pane_Preview)) {
        places[Pane_Preview] = {left, top, right, bottom};
    }
    return places;
}

CRect PaneLayout::GetViewBorders() const {
    const Sizes sizes = ComputeSizes();
    const int rest = m_client.Height() - sizes.timelineHeight;
    if (!IsDocked(Pane_Preview) && FindLeftmostGroup() < 0) {
        return {sizes.leftWidth, m_margin, 0, 0};
    }
    return m_timelineAbove ? CRect(sizes.leftWidth, m_margin, 0, rest) : CRect(sizes.leftWidth, rest, 0, 0);
}

int PaneLayout::SplitterForEdge(int id, bool bottomEdge) const {
    const int group = FindGroup(id);
    if (bottomEdge) {
        const std::vector<int> column = GetDocked(group);
        const bool isLowest = id == Pane_Preview || (!column.empty() && column.back() == id);
        return (m_timelineAbove ? id == Pane_View : isLowest) ? Splitter_Timeline : Splitter_None;
    }
    switch (id) {
    case Pane_HowTo:
        return Splitter_HowTo;
    case Pane_Preview:
        return FindLeftmostGroup();
    default:
        return FindVisibleGroup(group, Right);
    }
}

void PaneLayout::DragSplitter(int splitter, CPoint point) {
    if (splitter == Splitter_HowTo) {
        m_state.leftWidth = Limited(point.x - m_client.left);
    } else if (splitter == Splitter_Timeline) {
        m_state.timelineHeight = m_timelineAbove ? point.y - m_client.top : m_client.bottom - point.y;
    } else if (const std::vector<int> column = GetDocked(splitter); !column.empty()) {
        m_state.groups[splitter].width = Limited(Place()[column.front()].right - point.x);
    }

    // What the user sees is what is wanted from now on.
    const Sizes sizes = ComputeSizes();
    m_state.timelineHeight = sizes.timelineHeight;
    if (IsDocked(Pane_HowTo)) {
        m_state.leftWidth = sizes.leftWidth;
    }
    for (std::size_t group = 0; group < sizes.widths.size(); ++group) {
        if (sizes.widths[group] > 0) {
            m_state.groups[group].width = sizes.widths[group];
        }
    }
}
