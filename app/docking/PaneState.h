#pragma once

// How the user has arranged the panes, as it is kept from one run to the next.

#include "app/docking/PaneId.h"
#include "platform/base/Rect.h"
#include "platform/kernel/Persist.h"

#include <vector>

// Below this height the storyboard starts small, or nothing is left for the preview.
inline constexpr int LowScreen = 640;

struct PaneSlotState {
    std::int32_t id = -1;
    bool floating = false;
    bool visible = true;
    CRect rect{}; // on the screen, where it floats or floated last; empty: it never did

    void Serialize(CArchive& archive);
};

// A column of panes. One of them is open; the others only show their captions.
struct PaneGroupState {
    std::vector<PaneSlotState> slots{}; // from the top
    std::int32_t width = 200;
    std::int32_t current = 0; // -1: none

    void Serialize(CArchive& archive);
};

// A new one is the arrangement of the first day. Sizes are those that the user wants; a small window shrinks them.
class PaneState : public CPersist {
public:
    static PaneState ForScreen(CSize size); // of the first day; on a small one the picture needs the room

    void Serialize(CArchive& archive) override;

    // From the right. The properties have a column of their own, so that they are seen whatever is dragged from where.
    std::vector<PaneGroupState> groups{{{{Pane_Media}, {Pane_Galleries}}, 310}, {{{Pane_Properties}}, 320}};
    PaneSlotState howTo{Pane_HowTo};     // the column at the left
    PaneSlotState preview{Pane_Preview}; // takes what the others leave
    std::int32_t leftWidth = 255;
    std::int32_t timelineHeight = 300;
};
