#pragma once

// How the timeline is divided: headers at the left, the time axis beside them, pictures above, sound below. Both
// borders can be dragged.

#include "app/timeline/Header.h"
#include "app/timeline/TimeDisplay.h"
#include "app/timeline/TimeLayout.h"

namespace TimelineUI {

class MainLayout : public Layout {
public:
    static constexpr int RulerHeight = 30, Border = 5, FooterHeight = 20;

    MainLayout();
    ~MainLayout() override; // remembers how wide the headers are
    void CreateChildren();

    void SetRect(const CRect& rect) override;
    CRect GetSectionRect(Section section) const; // what shows its rows
    void SetSectionScroll(Section section, int y);

    HeadersLayout& GetHeaders(Section section) { return section == Section::Audio ? m_audioHeaders : m_videoHeaders; }
    TimeLayout& GetTimeLayout() { return m_timeLayout; }
    TimeDisplay& GetTimeDisplay() { return m_timeDisplay; }

    void OnHint(HintObject& hint) override;
    void OnDraw(CDC& dc) override;
    Box* HitTest(CPoint point) override; // the borders are its own, also where they cross the strips
    void OnLButtonDown(UINT keys, CPoint point) override;
    void OnMouseMove(UINT keys, CPoint point) override;
    void OnLButtonUp(UINT keys, CPoint point) override;
    void OnCaptureLost() override { m_drag = Drag::None; }
    HCURSOR GetCursorAndHint(CPoint point, CString& hint) override;

private:
    enum class Drag { None, HeadersWidth, VideoHeight };
    static constexpr int AllRows = 100'000;
    Drag GetBorderAt(CPoint point) const;
    Control& GetTimeline() const;

    HeadersLayout m_videoHeaders{Section::Video};
    HeadersLayout m_audioHeaders{Section::Audio};
    TimeLayout m_timeLayout;
    TimeDisplay m_timeDisplay;
    int m_headersWidth;
    int m_videoHeight = 300;
    int m_wantedVideoHeight = AllRows; // by the user
    Drag m_drag = Drag::None;
};

} // namespace TimelineUI
