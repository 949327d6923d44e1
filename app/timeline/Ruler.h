#pragma once

// The scale above the strips, in the unit that the user has chosen. A click or drag on it moves the caret; the flags of
// markers stand in its upper part.

#include "app/timeline/Layout.h"

namespace Timeline {
class CMarker;
}

namespace TimelineUI {

class Ruler : public TimelineLayout {
public:
    CRect GetFlagRect(const Timeline::CMarker& marker) const;

    void OnDraw(CDC& dc) override;
    void OnLButtonDown(UINT keys, CPoint point) override;
    void OnMouseMove(UINT keys, CPoint point) override;
    void OnLButtonUp(UINT keys, CPoint point) override;
    void OnRButtonDown(UINT keys, CPoint point) override;
    HCURSOR GetCursorAndHint(CPoint point, CString& hint) override;

private:
    Timeline::CMarker* FindMarkerAt(CPoint point) const; // or null
    void SeekTo(OrvanAV::CTPos position);
};

} // namespace TimelineUI
