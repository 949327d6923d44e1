#include "app/document/Hints.h"
#include "app/document/KestravaDoc.h"
#include "app/edits/Paster.h"
#include "app/edits/Selected.h"
#include "app/shell/MainFrame.h"
#include "ui/program/AppAttributesMgr.h"
#include "ui/program/BaseCmdTarget.h"
#include "ui/program/Ids.h"

#include <algorithm>

// The Arrange menu: how the timeline behaves during edits, and the order of tracks and groups.

using namespace Timeline;

namespace {

constexpr struct {
    UINT command;
    const char16_t* setting;
} Switches[] = {{ID_SNAPPING, u"Snapping On"},
                {ID_LINKING, u"Linking"},
                {ID_ALIGN_TO_FRAMES, u"Quantize To Frames"},
                {ID_MOVE_CARET_WHEN_PASTING, u"Move Caret When Pasting"},
                {ID_RIPPLING, u"Rippling"},
                {ID_AUTO_TRANSITIONS, u"AutoTransitions"}};

constexpr UINT RippleModes[] = {ID_RIPPLE_AFFECTED_TRACKS, ID_RIPPLE_RELATED, ID_RIPPLE_RELATED_AND_MARKERS,
                                ID_RIPPLE_ALL}; // by their stored numbers

const char16_t* GetSetting(UINT command) {
    return std::ranges::find(Switches, command, [](const auto& entry) { return entry.command; })->setting;
}
int GetRippleMode(UINT command) {
    return static_cast<int>(std::ranges::find(RippleModes, command) - RippleModes);
}

// Where a row goes: beside this object, or into it.
struct Destination {
    CTimeObject* object = nullptr;
    VPaster::PlaceMode place = VPaster::Into;
};

// The one track or group that is selected, or null.
CTimeObject* GetSelectedRow() {
    if (const auto* const tracks = GetSelectedAs<TrackSelection>()) {
        return tracks->GetSingle();
    }
    const auto* const groups = GetSelectedAs<GroupSelection>();
    return groups ? groups->GetSingle() : nullptr;
}

Destination FindDestination(UINT command) {
    CTimeObject* const row = GetSelectedRow();
    if (!row || row->IsTopLevel()) {
        return {};
    }
    CTimeObject* const above = row->GetLeftSibling();
    CTimeObject* const below = row->GetRightSibling();
    switch (command) {
    case ID_ARRANGE_TO_TOP:
        return {above ? row->Leftmost() : nullptr, VPaster::Before};
    case ID_ARRANGE_UP:
        return {above, VPaster::Before};
    case ID_ARRANGE_DOWN:
        return {below, VPaster::After};
    case ID_ARRANGE_TO_BOTTOM:
        return {below ? row->Rightmost() : nullptr, VPaster::After};
    case ID_ARRANGE_INTO_GROUP:
        if (above && above->IsGroup()) {
            CTimeObject* const child = above->GetChild();
            return child ? Destination{child->Rightmost(), VPaster::After} : Destination{above, VPaster::Into};
        }
        return below && below->IsGroup() ? Destination{below, VPaster::Into} : Destination{};
    default: // out of the group, to the side that is nearer
        return {row->GetParent()->IsTopLevel() ? nullptr : row->GetParent(),
                !above && below ? VPaster::Before : VPaster::After};
    }
}

class CArrangeCmdTarget : public BaseCmdTarget {
    void OnSwitch(UINT command);
    void OnUpdateSwitch(CCmdUI* item);
    void OnRippleMode(UINT command) {
        GetAppAttributesMgr().Set(u"RippleMode", GetRippleMode(command));
        GetAppAttributesMgr().Set(u"Rippling", true);
    }
    void OnUpdateRippleMode(CCmdUI* item) {
        item->Enable(!IsStoryboardMode());
        item->SetRadio(GetAppAttributesMgr().GetInt(u"RippleMode") == GetRippleMode(item->m_nID));
    }
    void OnRippleMenu() { GetMainFrame()->ShowMenuBelowButton(u"RippleMode", ID_RIPPLING); }
    void OnMove(UINT command);
    void OnUpdateMove(CCmdUI* item) { item->Enable(FindDestination(item->m_nID).object != nullptr); }

    DECLARE_MESSAGE_MAP()
};

BEGIN_MESSAGE_MAP(CArrangeCmdTarget, BaseCmdTarget)
ON_COMMAND_AND_UPDATE(ID_SNAPPING, Switch)
ON_COMMAND_AND_UPDATE(ID_LINKING, Switch)
ON_COMMAND_AND_UPDATE(ID_ALIGN_TO_FRAMES, Switch)
ON_COMMAND_AND_UPDATE(ID_MOVE_CARET_WHEN_PASTING, Switch)
ON_COMMAND_AND_UPDATE(ID_RIPPLING, Switch)
ON_CONTROL(OUITwoPartButton::Arrow, ID_RIPPLING, OnRippleMenu)
ON_COMMAND_AND_UPDATE(ID_AUTO_TRANSITIONS, Switch)
ON_COMMAND_AND_UPDATE(ID_RIPPLE_AFFECTED_TRACKS, RippleMode)
ON_COMMAND_AND_UPDATE(ID_RIPPLE_RELATED, RippleMode)
ON_COMMAND_AND_UPDATE(ID_RIPPLE_RELATED_AND_MARKERS, RippleMode)
ON_COMMAND_AND_UPDATE(ID_RIPPLE_ALL, RippleMode)
ON_COMMAND_AND_UPDATE(ID_ARRANGE_TO_TOP, Move)
ON_COMMAND_AND_UPDATE(ID_ARRANGE_UP, Move)
ON_COMMAND_AND_UPDATE(ID_ARRANGE_DOWN, Move)
ON_COMMAND_AND_UPDATE(ID_ARRANGE_TO_BOTTOM, Move)
ON_COMMAND_AND_UPDATE(ID_ARRANGE_INTO_GROUP, Move)
ON_COMMAND_AND_UPDATE(ID_ARRANGE_OUT_OF_GROUP, Move)
END_MESSAGE_MAP()

const BaseCmdTarget::Add<CArrangeCmdTarget> add(BaseCmdTarget::Arrange);

void CArrangeCmdTarget::OnSwitch(UINT command) {
    const bool links = command == ID_LINKING; // changes which clips count as selected
    if (links) {
        GetOpenDocument()->SendHint(Hint_BeforeLinking);
    }
    GetAppAttributesMgr().Toggle(GetSetting(command));
    if (links) {
        GetOpenDocument()->SendHint(Hint_AfterLinking);
    }
}

void CArrangeCmdTarget::OnUpdateSwitch(CCmdUI* item) {
    const bool isUsable = !IsStoryboardMode() || item->m_nID == ID_AUTO_TRANSITIONS;
    const bool isShown = isUsable || item->m_nID != ID_RIPPLING; // clips of the storyboard never move other tracks
    item->Enable(isUsable);
    item->SetCheck(isShown && GetAppAttributesMgr().GetBool(GetSetting(item->m_nID)));
}

void CArrangeCmdTarget::OnMove(UINT command) {
    if (const Destination destination = FindDestination(command); destination.object) {
        const std::unique_ptr<Selection> row = GetSelected()->Clone();
        VPaster paster(*row, VPaster::Move, destination.place);
        destination.object->Accept(paster);
    }
}

} // namespace
