#pragma once

// Plays the film as fast as its thumb is pulled away from the middle: to the right forwards, to the left backwards. Let
// go, it shows how fast the film plays.

#include "platform/windows/Wnd.h"

class PlaySpeedSlider : public CWnd {
public:
    bool Create(CWnd* parent, UINT id);
    CSize GetPreferredSize() const;
    void SetSpeed(double speed); // of the film

protected:
    void OnPaint();
    bool OnEraseBkgnd(CDC*) { return true; }
    void OnMouseMove(UINT keys, CPoint point);
    void OnMouseLeave();
    void OnLButtonDown(UINT keys, CPoint point);
    void OnLButtonUp(UINT keys, CPoint point);

    DECLARE_MESSAGE_MAP()

private:
    double SpeedAt(int x) const;
    int XOf(double speed) const;

    double m_shown = 0;
    double m_speed = 0;
};
