#pragma once

// PreviewPane: the film's picture, with what plays it and the tools that work on it.

#include "app/docking/Pane.h"
#include "app/preview/AppLevelsMeter.h"
#include "app/preview/ObjectTools.h"
#include "app/preview/PanTool.h"
#include "app/preview/PlaySpeedSlider.h"
#include "app/preview/TimeSlider.h"
#include "app/preview/TitlePreview.h"
#include "app/preview/VideoWnd.h"
#include "engine/foundation/StreamInfo.h"
#include "platform/uikit/HotButtonBar.h"
#include "platform/windows/Controls.h"
#include "ui/canvas/FrameView.h"
#include "ui/controls/TransportButton.h"

class PreviewPane : public TopLevelPane {
public:
    explicit PreviewPane(CFrameWnd* frame);
    ~PreviewPane() override;

    // --- How the picture is looked at. Whoever zooms or moves it ends the automatic fit ---
    void SetVideoFormat(const OrvanAV::CVideoStreamInfo* format); // null: no film
    void SetAutoFit(bool on);
    bool IsAutoFit() const { return m_autoFit; }
    void SetStretchPixels(bool on); // as wide as the film's pixels are meant to be
    bool IsStretchPixels() const { return m_stretchPixels; }
    double GetZoom() const { return m_view.GetZoom(); }
    void ZoomTo(double zoom, bool atPointer = false); // or about the middle
    void ZoomIn(bool atPointer = false) { ZoomTo(FrameView::GetNextZoom(GetZoom()), atPointer); }
    void ZoomOut(bool atPointer = false) { ZoomTo(FrameView::GetPreviousZoom(GetZoom()), atPointer); }
    const CPoint& GetScrollOffset() const { return m_view.GetScroll(); }
    void SetScrollOffset(const CPoint& offset);
    bool IsWholeFrameVisible() const { return m_view.IsWholeFrameVisible(); }

    // --- Tools: the hand moves the picture, the arrow selects, and dialogs bring others. A dialog retires
    // its tool instead of deleting it ---
    void SetContextTool(Tool* tool, bool activate); // has a button of its own
    void SetObjectTool(Tool* tool, bool activate);  // instead of the one for selecting
    void RetireTool(std::unique_ptr<Tool> tool);
    Tool* GetCurrentTool() const { return m_video.GetTool(); }
    Tool* GetObjectOrSelectTool() { return m_objectTool ? m_objectTool : &m_selectTool; }
    void SelectObjectOrSelectTool() { SetTool(GetObjectOrSelectTool()); }
    bool OnToolCommand(UINT id); // true: the current tool has dealt with it
    bool OnToolUpdateCommand(CCmdUI* item);

    CRect GetToolsRect() const; // on the screen: the buttons of the tools
    CRect GetViewCommandsRect() const;

    TitlePreview& GetTitlePreview() { return m_titlePreview; }
    CWnd& GetVideoWnd() { return m_video; }

    void ShowOnTelevision(bool show); // behind a camcorder. See IsOnTelevision whether it came to that
    bool IsOnTelevision() const;
    void ShowLevelsMeter(bool show);
    void SetPlaying(bool playing); // shows the button that pauses, or the one that plays
    void OnIdleUpdate() override;
    void TakeFocus() override { m_video.SetFocus(); }
    void OnHint(HintObject& hint) override;
    bool PreTranslateMessage(MSG* message) override;

protected:
    int OnCreate(CREATESTRUCTW* create);
    void OnSize(UINT type, int width, int height);
    void OnPaint();
    LRESULT OnColourAroundPicture(WPARAM, LPARAM);
    void OnTimer(UINT_PTR id);
    bool OnMouseWheel(UINT keys, SHORT delta, CPoint screen);
    void OnContextMenu(CWnd* window, CPoint screen);
    void OnTool(UINT id);
    void OnSaveFrameMenu();
    void OnChooseMonitor();
    DECLARE_MESSAGE_MAP()

private:
    void CreateButtons();
    void ApplyTelevisionSettings();
    void SetPreviewOptions(const OrvanAV::CPreviewOptions& options);
    void ConnectEngine();
    void RecalcLayout();
    bool FillsScreen() const;
    void UpdateLayout(); // of the picture
    void ApplyView();
    void ShowTime(OrvanAV::CTPos time);
    void ShowSpeed();
    void ShowFrameStatus();

    void SetTool(Tool* tool);

    CVideoWnd m_video{*this};
    OrvanAV::CRenderEngine* m_engine = nullptr; // that draws into it
    FrameView m_view;
    std::optional<OrvanAV::CVideoStreamInfo> m_format;
    bool m_autoFit = true;
    bool m_stretchPixels;
    const HACCEL m_keys[2];

    CPanTool m_panTool{*this};
    CSelectDrawObjectTool m_selectTool;
    Tool* m_contextTool = nullptr;
    Tool* m_objectTool = nullptr;
    TitlePreview m_titlePreview{m_video};
    std::vector<std::unique_ptr<Tool>>
        m_retiredTools; // until idle: one that has changed the selection is still at work

    PngHotButton m_contextButton, m_selectButton, m_panButton, m_monitorButton;
    PngHotToolbarButton m_zoomIn, m_zoomOut, m_fit, m_borders, m_saveFrame, m_fullScreen;
    TransportButton m_goToStart, m_previous, m_play, m_stop, m_next, m_goToEnd;
    OUIHotButtonBar m_toolBar, m_zoomBar, m_screenBar, m_transportBar;
    PlaySpeedSlider m_speed;
    CTimeSlider m_time;
    AppLevelsMeter m_levels;
    CStatic m_frameStatus, m_timeStatus;
};
