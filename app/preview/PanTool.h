#pragma once

// Moves the picture about, where it is larger than its window.

#include "ui/canvas/Tool.h"

class PreviewPane;

class CPanTool : public Tool {
public:
    explicit CPanTool(PreviewPane& pane) : m_pane(pane) {}

    int GetButtonImage() const override { return 1; }
    void OnLButtonDown(UINT flags, CPoint point) override;
    void OnLButtonUp(UINT flags, CPoint point) override;
    void OnMouseMove(UINT flags, CPoint point) override;
    bool OnSetCursor() override;
    bool IsDragging() const override { return m_dragging; }
    void CancelDrag() override;

private:
    PreviewPane& m_pane;
    CPoint m_offset; // of the picture, when the button went down
    bool m_dragging = false;
};
