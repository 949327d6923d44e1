#pragma once

// A window along a time axis: zoom, scrolling, and following the film while it plays. One map leads from times to
// pixels, counted from the left edge of the time box: x = scale * time + translation.

#include "app/timeline/BaseControl.h"
#include "engine/foundation/TimeTransform.h"
#include "platform/windows/Controls.h"

namespace OrvanAV {
class CRenderEngine;
}

namespace TimelineUI {

class BaseTimeLayout;

class BaseTimelineControl : public BaseControl {
public:
    bool Create(CWnd* parent, UINT id);

    // --- The axis ---
    int TimeToX(OrvanAV::CTPos position) const; // far outside the window, only somewhere outside
    OrvanAV::CTPos XToTime(int x) const;
    OrvanAV::CTDur PixelsToTime(int pixels) const;
    OrvanAV::CTRange GetVisibleRange() const;
    const OrvanAV::CTimeXForm& GetXForm() const { return m_xform; }
    OrvanAV::CTPos GetCaretPos() const;
    void MoveCaret(OrvanAV::CTPos position);
    void Follow(bool playing); // while the film plays, the line that moves with it stays in view
    virtual OrvanAV::CRenderEngine* GetRenderEngine() const = 0; // plays the film, and makes its posters and waveforms

    // --- Zoom ---
    void ZoomBy(double steps, bool fine = false, const int* anchorX = nullptr); // about the caret while it can be seen
    void ZoomToRange(const OrvanAV::CTRange& range);
    void ZoomToFit(); // all of the duration, between the margins
    void ZoomToSelection() { ZoomToRange(GetSelectionRange()); }
    bool CanZoomToSelection() const { return !GetSelectionRange().IsEmpty(); }

    // --- Scrolling ---
    enum class AtEnd { Stop, GoOn }; // there is always room for more
    // By the user. It ends the following until the film plays again.
    void ScrollTo(int x, AtEnd atEnd = AtEnd::Stop);
    void ScrollBy(int pixels, AtEnd atEnd = AtEnd::Stop) { ScrollTo(GetScrollPos() + pixels, atEnd); }
    void ScrollToPos(OrvanAV::CTPos position); // into the middle, unless it can be seen
    void ScrollToCaret();                      // into the middle
    void EndAutoScroll();
    bool SetHorizontalStep(int step, int extend) override;

protected:
    static constexpr UINT ScrollBarId = 1;
    static constexpr double FirstScale = 1e-9; // pixels a tick

    virtual BaseTimeLayout& GetTimeBox() = 0;
    const BaseTimeLayout& GetTimeBox() const { return const_cast<BaseTimelineControl*>(this)->GetTimeBox(); }
    virtual void OnViewChanged() {}                                   // another part is shown, or at another scale
    virtual OrvanAV::CTRange GetSelectionRange() const { return {}; } // of what is selected
    virtual bool CanScrollPastEnd() const { return true; }

    void SetXForm(const OrvanAV::CTimeXForm& xform);
    void UpdateScrollBar();
    bool ClampScroll();                                                  // after the film has become shorter
    void SetDuration(OrvanAV::CTDur duration) { m_duration = duration; } // how far one can scroll
    void SetMargin(int pixels) { m_margin = pixels; }                    // before the start and after the end
    int GetMaxScroll() const;                                            // 0: all of it can be seen
    CScrollBar& GetScrollBar() { return m_scrollBar; }

    void AutoScrollStep() override;
    void OnHScroll(UINT code, UINT position, CScrollBar* bar);
    void OnTimer(UINT_PTR id);
    DECLARE_MESSAGE_MAP()

private:
    int GetWidth() const;
    int GetScrollPos() const;
    void SetScrollPos(int x, AtEnd atEnd);
    void BeginViewAt(OrvanAV::CTPos left);
    void SetXFormClamped(double scale, OrvanAV::CDouble128 translate);

    CScrollBar m_scrollBar;
    OrvanAV::CTimeXForm m_xform{FirstScale, 0};
    OrvanAV::CTDur m_duration;
    int m_margin = 0;
    bool m_following = true;
};

} // namespace TimelineUI
