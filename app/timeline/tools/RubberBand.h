#pragma once

// A rectangle that is dragged over the rows of a section, and selects the clips that it touches: instead of those that
// were selected, with Shift besides them, with Ctrl it turns each around.

#include "app/document/Selections.h"
#include "app/timeline/tools/Handler.h"

namespace TimelineUI {

class RubberBand {
public:
    RubberBand(ToolLayout& area, UINT keys, CPoint point);

    void Update(CPoint point);
    void Finish();
    void Cancel(); // leaves selected what it began with
    void Draw(CDC& dc) const;

private:
    SourceSelection GetTouchedClips() const;
    void Select(const SourceSelection& clips) const;

    ToolLayout& m_area;
    const StripsLayout& m_pane;
    const bool m_adds;
    SourceSelection m_initial;
    const TimePoint m_start;
    TimePoint m_current;
};

} // namespace TimelineUI
