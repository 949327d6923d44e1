#pragma once

#include "platform/geometry/Transforms.h"
#include "platform/story/Story.h"

class CWnd;

namespace OuiStory {

struct ClickRegion {
    enum Type : std::int32_t { Text = 0 };
};

// Selects text with the mouse: a click sets the caret, dragging selects, a double click selects a word. Points are in
// the window.
class CControllerMouse {
public:
    CControllerMouse(CWnd* window, Story::CSelection* selection, Story::CColumn* column);

    void SetColumn(Story::CColumn* column) { m_column = column; }
    void SetLtColumnToDevice(const O2DLtPlanar& toWindow) { m_toWindow = toWindow; }

    void OnLButtonDown(UINT flags, const CPoint& point, ClickRegion::Type region = ClickRegion::Text);
    void OnLButtonUp(UINT flags, const CPoint& point);
    void OnLButtonDblClk(UINT flags, const CPoint& point, ClickRegion::Type region = ClickRegion::Text);
    void OnMouseMove(UINT flags, const CPoint& point);
    // The other button leaves the selection to menus.
    void OnRButtonDown(UINT, const CPoint&, ClickRegion::Type = ClickRegion::Text) {}
    void OnRButtonUp(UINT, const CPoint&) {}
    void OnRButtonDblClk(UINT, const CPoint&, ClickRegion::Type = ClickRegion::Text) {}

private:
    O2DDblPoint ToColumn(const CPoint& point) const { return m_toWindow.GetInverse().ApplyTo(O2DDblPoint(point)); }
    const Story::CLinePart& GetLine(const O2DDblPoint& at) const; // the nearest one, in the column
    int GetPlace(const CPoint& point) const;

    CWnd* const m_window;
    const Kernel::CPtr<Story::CSelection> m_selection;
    Kernel::CPtr<Story::CColumn> m_column;
    O2DLtPlanar m_toWindow;
    bool m_dragging = false;
};

} // namespace OuiStory
