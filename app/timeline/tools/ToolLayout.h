#pragma once

// The strips of both sections. Clicks there go to the tool that the user works with.

#include "app/timeline/ClipDrag.h"
#include "app/timeline/Strip.h"
#include "app/timeline/tools/Handler.h"

namespace TimelineUI {

class BaseTimeLayout;

class ToolLayout : public TimelineLayout {
public:
    bool Create(Box* parent) override;
    void SetRect(const CRect& rect, int videoHeight, int gap);
    StripsLayout& GetStrips(bool audio) { return audio ? m_audio : m_video; }
    bool IsAudioAt(CPoint point) const { return point.y >= m_audio.GetRect().top; }

    std::unique_ptr<Selection> GetSelectionAt(CPoint point); // null outside the rows
    Strip* GetStripAt(CPoint point) { return GetPlace(point).strip; }

    // --- For tools, handlers and drops ---
    using TimelineLayout::GetTimeline;
    BaseTimeLayout& GetTimeLayout();
    TrackMediaStrip* FindTrackStrip(const Timeline::CTimeObject* track) const; // or null
    TimePoint ToTimePoint(const StripsLayout& pane, CPoint point) const;
    // Scrolls while a drag is near the edges of a section, and with `extend` also beyond the end of the film. The
    // answer is the nearest point inside.
    CPoint AutoScroll(const StripsLayout& pane, CPoint point, int verticalMargin, bool extend);
    CPoint AutoScroll(CPoint point); // only sideways, over both sections
    void ShowMenu(const CString& name, CPoint point) const;

    // The strips leave the mouse to this box.
    Box* HitTest(CPoint) override { return this; }
    void OnHint(HintObject& hint) override;
    void OnLButtonDown(UINT keys, CPoint point) override;
    void OnMouseMove(UINT keys, CPoint point) override;
    void OnLButtonUp(UINT keys, CPoint point) override;
    void OnRButtonDown(UINT keys, CPoint point) override;
    void OnCaptureLost() override { m_drag.reset(); }
    bool OnKeyDown(UINT key, UINT repeated, UINT flags) override;
    HCURSOR GetCursorAndHint(CPoint point, CString& hint) override;
    bool CanHaveFocus() const override { return true; }

private:
    struct Place {
        Strip* strip = nullptr; // null outside the rows
        CPoint inStrip;
    };
    Place GetPlace(CPoint point);
    CPoint AutoScroll(const CRect& rect, CPoint point, int verticalMargin, bool extend);
    Timeline::CSource* FindClip(CPoint point, ClipDrag::Zone& zone); // null between clips
    void Select(UINT keys, CPoint point);
    void ShowContextMenu(CPoint point);

    std::unique_ptr<ClipDrag> m_drag;
    StripsLayout m_video;
    StripsLayout m_audio;
};

} // namespace TimelineUI
