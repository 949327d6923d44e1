#pragma once

// A small arrow beside a number, which opens a slider for it. The parent gets CN_SLIDER_MOVED, and reads the position.

#include "platform/uikit/Flyout.h"

class FlyoutSlider : public CWnd {
public:
    FlyoutSlider(int length, bool border) : m_flyout(length), m_length(length), m_border(border) {}
    bool Create(const CRect& rect, CWnd* parent, UINT id);

    void SetLength(int length); // of the slider, in pixels
    void SetRange(int minimum, int maximum) { m_minimum = minimum, m_maximum = maximum; }
    void SetPos(int position) { m_position = std::max(m_minimum, std::min(position, m_maximum)); }
    int GetPos() const { return m_position; }

private:
    void OnPaint();
    void OnEnable(bool) { Invalidate(); }
    void OnLButtonDown(UINT keys, CPoint point);
    void OnLButtonUp(UINT keys, CPoint point);
    void OnMouseMove(UINT keys, CPoint point);
    void OnMouseLeave() { SetHot(false); }
    void OnHScroll(UINT code, UINT, CScrollBar*);
    void OnFlyoutClosed();
    DECLARE_MESSAGE_MAP()

    void SetHot(bool hot);
    void TakePosition();

    OUISliderCtrlFlyout m_flyout;
    int m_length;
    int m_minimum = 0;
    int m_maximum = 100;
    int m_position = 0;
    const bool m_border;
    bool m_open = false;
    bool m_hot = false;
    HWND m_focusBefore = nullptr;
};
