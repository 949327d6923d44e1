#pragma once

// The window that shows the film's picture. It gives the mouse and the keys to the current tool, and draws the tool's
// feedback over each new picture.

#include "app/preview/PanTool.h"
#include "app/preview/SourcePoster.h"
#include "engine/playback/VideoPreviewWindow.h"

#include <optional>

class CVideoWnd : public OrvanAV::CVideoPreviewWindow, public CToolOwner {
public:
    explicit CVideoWnd(PreviewPane& pane) : m_pane(pane) {}

    void SetViewTransform(const O2DLtGeneral& view, bool repaint) override; // from pixels of the frame to this window
    void SetTool(Tool* tool);                                               // not owned; null: none
    Tool* GetTool() const { return m_tool; }
    void SetOverlayActive(bool active); // neither feedback nor poster while the film plays
    void CancelDrag();

    // A title that is shown over the film, without the object in it that is being typed. Call it again when the title
    // has changed. Null: the next frame has it in it.
    void SetPreviewSource(Timeline::CDrawSource* title, Timeline::CDrawObject* edited);
    void SetScrollX(int x); // of that title
    void SetScrollY(int y);

    CWnd* GetWnd() override { return this; }
    bool IsOverlaySuspended() const override { return !m_overlay; }
    O2DLtGeneral GetProjectToDevice(bool withScroll) const override;
    O2DLtTranslate GetScrollTranslation() const override { return O2DLtTranslate(m_scroll).GetInverse(); }

    bool PreTranslateMessage(MSG* message) override;

protected:
    void OnAddDC(CDC* dc, const CRect& painted) override;

    int OnCreate(CREATESTRUCTW* create);
    void OnTimer(UINT_PTR id);
    LRESULT OnPosterReady(WPARAM wParam, LPARAM lParam);
    LRESULT OnNewFrame(WPARAM wParam, LPARAM lParam);
    int OnMouseActivate(CWnd* desktop, UINT hit, UINT message);
    void OnLButtonDown(UINT keys, CPoint point);
    void OnLButtonUp(UINT keys, CPoint point);
    void OnLButtonDblClk(UINT keys, CPoint point);
    void OnMButtonDown(UINT keys, CPoint point);
    void OnMButtonUp(UINT keys, CPoint point);
    void OnMouseMove(UINT keys, CPoint point);
    bool OnSetCursor(CWnd* window, UINT hit, UINT message);
    void OnKeyDown(UINT key, UINT repeated, UINT flags);
    void OnKeyUp(UINT key, UINT repeated, UINT flags);
    void OnSysKeyDown(UINT key, UINT repeated, UINT flags);
    void OnSysKeyUp(UINT key, UINT repeated, UINT flags);
    LRESULT OnComposition(WPARAM, LPARAM);
    void OnKillFocus(CWnd* next);
    void OnChar(UINT character, UINT repeated, UINT flags);

    DECLARE_MESSAGE_MAP()

private:
    Tool* GetActiveTool(); // the middle button pans, whatever the current tool is
    void RefreshPoster();
    void DrawMissingFile(CDC& dc) const;
    void DrawOverPicture(CDC& dc, const CString& text) const;

    PreviewPane& m_pane;
    Tool* m_tool = nullptr;
    std::optional<CPanTool> m_panTool;    // while the middle button is down
    std::optional<SourcePoster> m_poster; // while a title is shown
    bool m_isPosterLeaving = false;
    O2DLtGeneral m_projectToDevice;
    CPoint m_scroll;
    bool m_overlay = false;
};
