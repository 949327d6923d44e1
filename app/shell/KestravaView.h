#pragma once

// CKestravaView: the document's one view. It shows the timeline or the storyboard, keeps what is selected, passes the
// document's hints on and gives every command to whom it concerns.

#include "app/edits/SelectionHolder.h"
#include "app/panes/Pane.h"
#include "app/preview/RulerUnit.h"
#include "app/shell/BaseCmdTarget.h"
#include "app/shell/ToolbarWnd.h"
#include "app/timeline/TimelineControl.h"
#include "platform/windows/View.h"

namespace Storyboard {
class Control;
}

class CKestravaView : public CView {
    DECLARE_DYNCREATE(CKestravaView)
public:
    enum RulerUnits { Units_Time, Units_TimeAndFrames, Units_Frames, Units_Samples };

    CKestravaView();
    ~CKestravaView() override;

    // --- What is selected ---
    Selection* GetSelection() const { return m_selection.Get(); } // null: nothing
    const SourceSelection* GetSourceSelection(bool withLinked) const {
        return m_selection.GetSourceSelection(withLinked);
    }
    void Select(std::unique_ptr<Selection> selection, int flags = 0, bool addMode = false);
    void SelectAndNotify(std::unique_ptr<Selection> selection, int flags = 0, bool addMode = false);
    void Unselect(const Selection* selection) { m_selection.Unselect(selection); } // null: all
    SelectionHolder& GetSelectionHolder() { return m_selection; }

    // --- Controls ---
    TimelineUI::Control* GetTimelineControl() { return &m_timeline; }
    Storyboard::Control* GetStoryboardControl() { return m_storyboard.get(); }
    BaseControl* GetActiveControl();
    bool IsStoryboardMode() const;
    void ShowStoryboard(Timeline::CTrack* track); // null: the timeline
    void LayOut();                                // after the tool bars over the control have changed

    // --- Times as the user wants to see them ---
    CString FormatTime(OrvanAV::CTPos time, bool nearest = false) const;
    OrvanAV::CTPos ParseTime(const CString& text) const;
    const RulerUnit* GetRulerUnit() const { return m_rulerUnit.get(); } // null before the first film
    int GetRulerUnits() const { return m_rulerUnits; }
    void SetRulerUnits(int units);

    // While one lives, the engine is not told of each edit, but once at the end: of many steps that are undone at once.
    struct RenderHold {
        RenderHold();
        ~RenderHold();
        RenderHold(const RenderHold&) = delete;
        RenderHold& operator=(const RenderHold&) = delete;
    };

    void OnHint(HintObject& hint);
    void OnUpdate(CView* sender, LPARAM hint, CObject* object) override;
    bool OnCmdMsg(UINT id, int code, void* extra, HandlerInfo* info) override;

private:
    int OnCreate(CREATESTRUCTW* create);
    void OnSize(UINT type, int width, int height);
    void OnSetFocus(CWnd* before);
    void OnContextMenu(CWnd*, CPoint) {} // the controls have their own; that of the frame is about its bars
    LRESULT OnEndOfStream(WPARAM, LPARAM);
    LRESULT OnOutputFormatChanged(WPARAM, LPARAM);
    void UpdateRenderIfDue();
    std::unique_ptr<RulerUnit> CreateRulerUnit() const;

    std::vector<std::unique_ptr<BaseCmdTarget>> m_targets; // the last one is asked first
    TopLevelPane m_pane;                                   // the frame around the controls
    CToolbarWnd m_toolBars[2];                             // over the timeline, over the storyboard
    TimelineUI::Control m_timeline;
    const std::unique_ptr<Storyboard::Control> m_storyboard;
    SelectionHolder m_selection;
    std::unique_ptr<RulerUnit> m_rulerUnit;
    int m_rulerUnits;
    int m_renderHolds = 0;
    bool m_isRenderDue = false;

    DECLARE_MESSAGE_MAP()
};

CKestravaView* GetKestravaView(); // null before the main window is there
