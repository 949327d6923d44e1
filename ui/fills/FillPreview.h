#pragma once

// Shows a fill, or a transparency as black ink over squares. With a tool, a gradient has handles; the parent gets a
// plain command when one was dragged.

#include "platform/common/Cloned.h"
#include "platform/windows/Wnd.h"
#include "ui/fills/FillTool.h"

class FillPreview : public CWnd {
public:
    enum ToolMode { NoTool, WithTool };

    explicit FillPreview(ToolMode mode = NoTool) : m_mode(mode) {}
    void Init(CWnd& dialog, UINT id); // takes the place of the label with this id

    const OrvanGDI::CFill& GetFill() const { return *m_fill; }
    void SetFill(const OrvanGDI::CFill& fill);
    void SetZoom(double factor);       // below 1 there is room for handles outside the picture
    O2DLtGeneral GetTransform() const; // from the fill's controls to the window

protected:
    virtual CRect GetPictureRect() const;
    virtual void DrawHandles(CDC& dc) const;
    CRect GetArea() const;

    void OnPaint();
    bool OnEraseBkgnd(CDC*) { return true; }
    void OnLButtonDown(UINT keys, CPoint point);
    void OnMouseMove(UINT keys, CPoint point);
    void OnLButtonUp(UINT keys, CPoint point);
    void OnCaptureChanged(CWnd* window);
    DECLARE_MESSAGE_MAP()

private:
    const ToolMode m_mode;
    Cloned<OrvanGDI::CFill> m_fill{new OrvanGDI::CFillSolid(RGB(0, 0, 0))};
    std::unique_ptr<CFillTool> m_tool;
    double m_zoom = 1;
};
