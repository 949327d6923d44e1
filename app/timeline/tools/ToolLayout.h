#pragma once

// The strips of both sections: the area in which the mouse edits. It takes all input for them and gives it to the tool.

#include "app/timeline/Strip.h"

namespace Timeline {
class CTimeObject;
}

namespace TimelineUI {

class SelectTool;
struct TimePoint;

class ToolLayout : public TimelineLayout {
public:
    ToolLayout();
    ~ToolLayout() override;
    bool Create(Box* parent) override;
    void SetRect(const CRect& rect, int videoHeight, int gap);
    StripsLayout& GetStrips(Section section) { return section == Section::Audio ? m_audio : m_video; }
    using TimelineLayout::GetTimeline;

    // --- What lies where ---
    Section GetSectionAt(CPoint point) const {
        return point.y >= m_audio.GetRect().top ? Section::Audio : Section::Video;
    }
    Strip* GetStripAt(CPoint point);                      // null outside the rows
    std::unique_ptr<Selection> SelectionAt(CPoint point); // the same
    // With the point in its own coordinates. Null when it is of another kind.
    template<class Kind>
    std::pair<Kind*, CPoint> GetStripAs(CPoint point) {
        auto* const strip = dynamic_cast<Kind*>(GetStripAt(point));
        return {strip, strip ? LocalToDescendant(point, *strip) : point};
    }
    TrackMediaStrip* FindTrackStrip(const Timeline::CTimeObject* track) const; // or null

    TimePoint ToTimePoint(const StripsLayout& pane, CPoint point) const;
    CPoint ToPoint(const StripsLayout& pane, const TimePoint& point) const;
    Kernel::CInterval<int> GetRowSpan(const Strip& strip) const; // in the heights of TimePoints

    // --- For tools, handlers and drops ---
    // Scrolls while a drag is near the edges of a section, and with `extend` also beyond the end of the film. The
    // answer is the nearest point inside.
    CPoint AutoScroll(const StripsLayout& pane, CPoint point, int verticalMargin, bool extend);
    CPoint AutoScroll(CPoint point); // only sideways, over both sections
    void ShowMenu(const CString& name, CPoint point) const;
    bool IsDragging() const;

    Box* HitTest(CPoint) override { return this; }
    bool CanHaveFocus() const override { return true; }
    void OnHint(HintObject& hint) override;
    void OnDraw(CDC& dc) override;
    void OnLButtonDown(UINT keys, CPoint point) override;
    void OnMouseMove(UINT keys, CPoint point) override;
    void OnMouseHover() override;
    void OnLButtonUp(UINT keys, CPoint point) override;
    void OnLButtonDblClk(UINT keys, CPoint point) override;
    void OnRButtonDown(UINT keys, CPoint point) override;
    void OnCaptureLost() override;
    bool OnKeyDown(UINT key, UINT repeated, UINT flags) override;
    bool OnKeyUp(UINT key, UINT repeated, UINT flags) override;
    bool OnWMCommand(UINT id) override;
    HCURSOR GetCursorAndHint(CPoint point, CString& hint) override;

private:
    CPoint AutoScroll(const CRect& rect, CPoint point, int verticalMargin, bool extend, Section section);
    bool ShowAttributesMenu(CPoint point); // false: there is no button for it

    StripsLayout m_video;
    StripsLayout m_audio;
    const std::unique_ptr<SelectTool> m_tool;
};

void DrawBand(CDC& dc, CRect rect); // that selects; nothing while it has no width or height

} // namespace TimelineUI
