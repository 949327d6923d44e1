#pragma once

// The window that shows one track as a row of pictures, in the place of the timeline.

#include "app/timeline/BaseControl.h"
#include "ui/controls/SimpleScrollBar.h"

namespace Timeline {
class CTrack;
}

namespace Storyboard {

class Layout;

class Control : public BaseControl, private CSimpleScrollBarListener {
public:
    Control();
    ~Control() override;
    bool Create(CWnd* parent, UINT id); // hidden

    Layout& GetLayout() const { return *m_layout; }
    Timeline::CTrack* GetTrack() const; // null while the timeline is shown
    void SetTrack(Timeline::CTrack* track);
    bool IsWrapped() const;
    void SetWrap(bool wrap); // in several rows, that scroll up and down

    void OnHint(HintObject& hint) override;
    void Paste(const Selection& copied) override;
    std::optional<SelectionMenu> FindSelectionMenu() override;
    bool PreTranslateMessage(MSG* message) override;

    // --- Scrolling ---
    void SetExtent(int extent);
    void EnsureVisible(const CRect& unscrolled);
    void AutoScrollTo(CPoint point); // that something is dragged to

protected:
    void AutoScrollStep() override;
    void OnHScrollPos(int position, CSimpleScrollBar*) override;
    void OnVScrollPos(int position, CSimpleScrollBar*) override;

    void OnSize(UINT type, int width, int height);
    void OnPaint();
    bool OnMouseWheel(UINT keys, SHORT delta, CPoint screen);
    LRESULT OnPosterReady(WPARAM record, LPARAM clip);
    DECLARE_MESSAGE_MAP()

private:
    CSimpleScrollBar& GetScrollBar() { return IsWrapped() ? m_vertical : m_horizontal; }
    void Relayout();

    const std::unique_ptr<Layout> m_layout;
    CSimpleScrollBar m_vertical{this, true};
    CSimpleScrollBar m_horizontal{this, false};
    HACCEL m_keys;
};

} // namespace Storyboard
