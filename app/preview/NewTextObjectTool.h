#pragma once

// Adds a text to a title: where the user clicks, or as large as is dragged.

#include "ui/canvas/Tool.h"

namespace Timeline {
class CDrawSource;
}

class CNewTextObjectTool : public Tool {
public:
    explicit CNewTextObjectTool(Timeline::CDrawSource& title) : m_title(title) {}

    int GetButtonImage() const override { return 5; }
    UINT GetTooltipId() const override;

    void OnLButtonDown(UINT flags, CPoint point) override;
    void OnMouseMove(UINT flags, CPoint point) override;
    void OnLButtonUp(UINT flags, CPoint point) override;
    bool OnSetCursor() override;
    bool IsDragging() const override { return m_dragging; }
    void CancelDrag() override;
    void DrawFeedback(CDC* dc) override;

private:
    Timeline::CDrawSource& m_title;
    bool m_dragging = false;
};

// Puts a new text over the others of a title, as an undo step, and lets the user type in its place. The point is the
// middle of its first baseline, in project coordinates as the title stands at the caret.
void AddTextObject(Timeline::CDrawSource& title, const CString& text, int points, const O2DDblPoint& at);
