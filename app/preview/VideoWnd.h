#pragma once

// The window that shows the film's picture. It gives the mouse and the keys to the current tool, and draws the tool's
// feedback over each new picture.

#include "app/preview/PanTool.h"
#include "engine/playback/Playable.h"
#include "engine/playback/VideoPreviewWindow.h"

#include <mutex>
#include <optional>

class CVideoWnd : public OrvanAV::CVideoPreviewWindow, public CToolOwner {
public:
    explicit CVideoWnd(PreviewPane& pane);
    ~CVideoWnd() override;

    void SetViewTransform(const O2DLtGeneral& view, bool repaint) override; // from pixels of the frame to this window
    void SetTool(Tool* tool);                                               // not owned; null: none
    Tool* GetTool() const { return m_tool; }
    void SetOverlayActive(bool active); // no feedback while the film plays
    void CancelDrag();

    CWnd* GetWnd() override { return this; }
    O2DLtGeneral GetProjectToDevice() const override { return m_projectToDevice; }

    bool PreTranslateMessage(MSG* message) override;

protected:
    void OnAddDC(CDC* dc, const CRect& painted) override;

    int OnCreate(CREATESTRUCTW* create);
    void OnDestroy();
    void OnTimer(UINT_PTR id);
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
    void OnChar(UINT character, UINT repeated, UINT flags);

    DECLARE_MESSAGE_MAP()

private:
    Tool* GetActiveTool(); // the middle button pans, whatever the current tool is
    void DrawFeedback(CDC& dc);
    static void OnEngine(OrvanAV::CPlayable*, OrvanAV::NotifyMsg message, std::int64_t value, std::uintptr_t self);

    PreviewPane& m_pane;
    Tool* m_tool = nullptr;
    std::optional<CPanTool> m_panTool; // while the middle button is down
    O2DLtGeneral m_projectToDevice;
    bool m_overlay = false;
    OrvanAV::CRenderEngine* m_observed = nullptr;

    std::mutex m_lock; // guards what follows
    CRect m_painted;   // by the engine, without feedback so far
};
