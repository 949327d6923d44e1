#pragma once

// CKestravaView: the document's one view. It shows the timeline or the storyboard, keeps what is selected, passes the
// document's hints on and gives every command to whom it concerns.

#include "app/docking/Pane.h"
#include "app/edits/SelectionHolder.h"
#include "app/shell/ToolbarWnd.h"
#include "app/timeline/TimelineControl.h"
#include "platform/windows/View.h"
#include "ui/controls/RulerUnit.h"
#include "ui/program/BaseCmdTarget.h"

namespace Storyboard {
class Control;
}

class CKestravaView : public CView {
    DECLARE_DYNCREATE(CKestravaView)
public:
    enum RulerUnits { Units_Time, Units_TimeAndFrames, Units_Frames, Units_Samples };

    CKestravaView();
    ~CKestravaView() override;

    // --- Controls ---
    TimelineUI::Control* GetTimelineControl() { return &m_timeline; }
    Storyboard::Control* GetStoryboardControl() { return m_storyboard.get(); }
    BaseControl* GetActiveControl();
    bool IsStoryboardMode() const;
    void ShowStoryboard(Timeline::CTrack* track); // null: the timeline
    void LayOut();                                // after the tool bars over the control have changed

    // --- Times as the user wants to see them ---
    int GetRulerUnits() const { return m_rulerUnits; }
    void SetRulerUnits(int units);

    void OnHint(HintObject& hint);
    void OnUpdate(CView* sender, LPARAM hint, CObject* object) override;
    bool OnCmdMsg(UINT id, int code, void* extra, HandlerInfo* info) override;

private:
    friend struct RenderHold;

    int OnCreate(CREATESTRUCTW* create);
    void OnSize(UINT type, int width, int height);
    void OnSetFocus(CWnd* before);
    void OnContextMenu(CWnd*, CPoint) {} // the controls have their own; that of the frame is about its bars
    LRESULT OnEndOfStream(WPARAM, LPARAM);
    LRESULT OnOutputFormatChanged(WPARAM, LPARAM);
    void UpdateRenderIfDue();
    void UpdateRenderSoon(); // of a long film once its windows are painted
    std::unique_ptr<RulerUnit> CreateRulerUnit() const;

    std::vector<std::unique_ptr<BaseCmdTarget>> m_targets; // the last one is asked first
    TopLevelPane m_pane;                                   // the frame around the controls
    CToolbarWnd m_toolBars[2];                             // over the timeline, over the storyboard
    TimelineUI::Control m_timeline;
    const std::unique_ptr<Storyboard::Control> m_storyboard;
    SelectionHolder m_selection;
    int m_rulerUnits;
    int m_renderHolds = 0;
    bool m_isRenderDue = false;
    bool m_isNewToTimeline = false; // the film, which is then shown whole

    DECLARE_MESSAGE_MAP()
};

CKestravaView* GetKestravaView(); // null before the main window is there
