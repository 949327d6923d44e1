#pragma once

// The ruler of the timeline, in the unit that the user has chosen. The flags of markers stand in its upper part, where
// they are selected and dragged.

#include "app/timeline/BaseRuler.h"

#include <vector>

namespace Timeline {
class CMarker;
}

namespace TimelineUI {

class Ruler : public BaseRuler {
public:
    Ruler();
    ~Ruler() override;

    static std::vector<Timeline::CMarker*> GetShownMarkers(); // by their time
    CRect GetFlagRect(const Timeline::CMarker& marker) const;

    void OnHint(HintObject& hint) override;
    void OnLButtonDown(UINT keys, CPoint point) override;
    void OnMouseMove(UINT keys, CPoint point) override;
    void OnLButtonUp(UINT keys, CPoint point) override;
    void OnRButtonDown(UINT keys, CPoint point) override;
    void OnCaptureLost() override;
    bool OnKeyDown(UINT key, UINT repeated, UINT flags) override;
    HCURSOR GetCursorAndHint(CPoint point, CString& hint) override;

protected:
    const RulerUnit* GetUnit() const override;
    double GetFrameRate() const override;
    OrvanAV::CTPos SnapCaret(OrvanAV::CTPos position) const override;

private:
    class MarkerDrag;
    Timeline::CMarker* FindMarkerAt(CPoint point) const; // or null
    void CancelDrag();

    std::unique_ptr<MarkerDrag> m_drag;
    int m_grabX = 0;         // of the mouse
    bool m_hasMoved = false; // since then
};

} // namespace TimelineUI
