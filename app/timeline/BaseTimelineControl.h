#pragma once

// A window along a time axis: zoom, scrolling, and following the film while it plays. One map leads from times to
// pixels, counted from the left edge of the time box: x = scale * time + translation.

#include "app/preview/BaseControl.h"
#include "engine/foundation/TimeTransform.h"
#include "platform/windows/Controls.h"

namespace OrvanAV {
class CRenderEngine;
}

namespace TimelineUI {

class BaseTimeLayout;

class BaseTimelineControl : public BaseControl {
public:
    BaseTimelineControl();
    bool Create(CWnd* parent, UINT id);

    // --- The axis ---
    int TimeToX(OrvanAV::CTPos position) const; // far outside the window, only somewhere outside
    OrvanAV::CTPos XToTime(int x) const;
    OrvanAV::CTDur PixelsToTime(int pixels) const;
    OrvanAV::CTRange GetVisibleRange() const;
    const OrvanAV::CTimeXForm& GetXForm() const { return m_xform; }
    OrvanAV::CTPos GetCaretPos() const;

    // --- Zoom ---
    void ZoomBy(double steps, bool fine = false, const int* anchorX = nullptr); // about the caret while it can be seen
    void ZoomToRange(const OrvanAV::CTRange& range);
    void ZoomToSelection() { ZoomToRange(GetSelectionRange()); }
    bool CanZoomToSelection() const { return !GetSelectionRange().IsEmpty(); }

    // --- Scrolling. The user's own ends the following until the film plays again. ---
    void SetScrollPos(int x, bool extend, bool stopFollowing, bool relative);
    void ScrollToPos(OrvanAV::CTPos position, bool onlyWhenOutside, bool stopFollowing);
    void ScrollToCaret() { ScrollToPos(GetCaretPos(), false, false); }
    void EndAutoScroll();
    bool SetHorizontalStep(int step, int extend) override;

protected:
    static constexpr UINT ScrollBarId = 1;

    virtual BaseTimeLayout& GetTimeBox() = 0;
    const BaseTimeLayout& GetTimeBox() const { return const_cast<BaseTimelineControl*>(this)->GetTimeBox(); }
    virtual OrvanAV::CRenderEngine* GetRenderEngine() const = 0;
    virtual void OnViewChanged() {}                                   // another part is shown, or at another scale
    virtual OrvanAV::CTRange GetSelectionRange() const { return {}; } // of what is selected

    void SetXForm(const OrvanAV::CTimeXForm& xform);
    void UpdateScrollBar();
    bool ClampScroll(); // after the film has become shorter
    void StartCaretFollowing();
    void StopCaretFollowing();
    void SetDuration(OrvanAV::CTDur duration) { m_duration = duration; } // how far one can scroll
    CScrollBar& GetScrollBar() { return m_scrollBar; }

    void AutoScrollStep() override;
    void OnHScroll(UINT code, UINT position, CScrollBar* bar);
    void OnTimer(UINT_PTR id);
    DECLARE_MESSAGE_MAP()

private:
    int GetWidth() const;
    int GetScrollPos() const;
    int GetMaxScroll() const;
    void SetXFormClamped(double scale, OrvanAV::CDouble128 translate);

    CScrollBar m_scrollBar;
    OrvanAV::CTimeXForm m_xform;
    OrvanAV::CTDur m_duration;
    bool m_following = true;
    const bool m_scrollDuringPlay;
};

} // namespace TimelineUI
