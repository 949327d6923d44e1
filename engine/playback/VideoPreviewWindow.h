#pragma once

#include "engine/playback/VideoPreviewHolder.h"
#include "platform/windows/Wnd.h"

namespace OrvanAV {

// Shows the film in a child window. What lies beside the picture gets the brush that the parent answers to
// WM_CTLCOLORDLG.
class CVideoPreviewWindow : public CWnd, public CVideoPreviewHolder {
    DECLARE_MESSAGE_MAP()
public:
    void Init(CRenderEngine* engine, const CPreviewOptions& options) override;
    // New frames then come by the window's own painting, together with what OnAddDC draws over them. Too slow for
    // playing: they wait for the user-interface thread.
    void SetUseBackBuffer(bool use);
    void SetDark(bool isDark); // the film is seen elsewhere

    void MoveRect(const CRect& rect, bool repaint) override { MoveWindow(rect, repaint); }
    CRect GetRect() const override;
    void Invalidate() override { CWnd::Invalidate(); }
    void OnParentCreate(CWnd* parent, UINT id) override; // makes the window
    void OnParentShow(bool, UINT) override {}            // it hears of that itself

protected:
    HWND GetHWND() const override { return m_hWnd; }
    virtual void OnAddDC(CDC* /*dc*/, const CRect& /*painted*/) {} // to draw over the picture

    int OnCreate(CREATESTRUCTW* create);
    void OnShowWindow(bool shown, UINT status);
    void OnDestroy();
    bool OnEraseBkgnd(CDC*) { return true; }
    void OnPaint();

    LRESULT OnNewFrame(WPARAM, LPARAM);

private:
    bool m_usesBackBuffer = false;
    bool m_isDark = false;
};

} // namespace OrvanAV
