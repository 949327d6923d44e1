#include "app/document/KestravaDoc.h"
#include "app/shell/BaseCmdTarget.h"
#include "app/shell/Ids.h"
#include "app/shell/KestravaView.h"
#include "app/shell/MainFrame.h"
#include "app/shell/Shell.h"

#include <algorithm>

// The View menu: what is shown, and in which units.

namespace {

// Each item shows or hides the bar with this number.
struct Shown {
    UINT command;
    int id;
};
constexpr Shown bars[] = {{ID_VIEW_STANDARD_BAR, IDW_STANDARD_BAR}, {ID_VIEW_TASKS_BAR, IDW_TASKS_BAR}};

constexpr Shown rulerUnits[] = {{ID_RULER_TIME, CKestravaView::Units_Time},
                                {ID_RULER_TIME_AND_FRAMES, CKestravaView::Units_TimeAndFrames},
                                {ID_RULER_FRAMES, CKestravaView::Units_Frames},
                                {ID_RULER_SAMPLES, CKestravaView::Units_Samples}};

template<std::size_t N>
int Find(const Shown (&table)[N], UINT command) {
    return std::ranges::find(table, command, &Shown::command)->id;
}

class CViewCmdTarget : public BaseCmdTarget {
    static OUIToolBar& GetBar(UINT command) {
        return *GetMainFrame()->FindToolBar(static_cast<UINT>(Find(bars, command)));
    }
    static bool IsShown(const OUIToolBar& bar) { return bar.GetStyle() & WS_VISIBLE; }

    void OnBar(UINT command) { GetBar(command).ShowControlBar(!IsShown(GetBar(command))); }
    void OnUpdateBar(CCmdUI* item) { item->SetCheck(IsShown(GetBar(item->m_nID))); }

    static TimelineUI::Control& GetTimeline() { return *GetKestravaView()->GetTimelineControl(); }
    void OnZoomIn() { GetTimeline().ZoomBy(1); }
    void OnZoomOut() { GetTimeline().ZoomBy(-1); }
    void OnZoomAll() { GetTimeline().ZoomToRange({0, GetOpenDocument()->GetExtent().GetRight()}); }
    void OnZoomSelection() { GetTimeline().ZoomToSelection(); }
    void OnUpdateZoomSelection(CCmdUI* item) { item->Enable(GetTimeline().CanZoomToSelection()); }
    void OnScrollToCaret() { GetTimeline().ScrollToCaret(); }
    void OnMasters() { GetTimeline().SetShowMasters(!GetTimeline().IsShowMasters()); }
    void OnUpdateMasters(CCmdUI* item) { item->SetCheck(GetTimeline().IsShowMasters()); }

    void OnRulerUnits(UINT command) { GetKestravaView()->SetRulerUnits(Find(rulerUnits, command)); }
    void OnUpdateRulerUnits(CCmdUI* item) {
        item->SetRadio(GetKestravaView()->GetRulerUnits() == Find(rulerUnits, item->m_nID));
    }

    DECLARE_MESSAGE_MAP()
};

#define ON_SHOWN(command, handler)                                                                                     \
    ON_COMMAND(command, On##handler)                                                                                   \
    ON_UPDATE_COMMAND_UI(command, OnUpdate##handler)

BEGIN_MESSAGE_MAP(CViewCmdTarget, BaseCmdTarget)
ON_SHOWN(ID_VIEW_STANDARD_BAR, Bar)
ON_SHOWN(ID_VIEW_TASKS_BAR, Bar)
ON_COMMAND(ID_TIMELINE_ZOOM_IN, OnZoomIn)
ON_COMMAND(ID_TIMELINE_ZOOM_OUT, OnZoomOut)
ON_COMMAND(ID_TIMELINE_ZOOM_ALL, OnZoomAll)
ON_SHOWN(ID_TIMELINE_ZOOM_SELECTION, ZoomSelection)
ON_COMMAND(ID_TIMELINE_SCROLL_TO_CARET, OnScrollToCaret)
ON_SHOWN(ID_VIEW_MASTERS, Masters)
ON_SHOWN(ID_RULER_TIME, RulerUnits)
ON_SHOWN(ID_RULER_TIME_AND_FRAMES, RulerUnits)
ON_SHOWN(ID_RULER_FRAMES, RulerUnits)
ON_SHOWN(ID_RULER_SAMPLES, RulerUnits)
END_MESSAGE_MAP()

const BaseCmdTarget::Add<CViewCmdTarget> add(BaseCmdTarget::View);

} // namespace
