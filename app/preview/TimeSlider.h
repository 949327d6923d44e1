#pragma once

// A bar over the length of the film: its thumb shows the caret and can be dragged. Two marks may show a part of it.
// While it is dragged, the film stands still.

#include "engine/foundation/TimeTransform.h"
#include "platform/windows/Wnd.h"

class CTimeSlider : public CWnd {
public:
    explicit CTimeSlider(bool showMarks = false) : m_showMarks(showMarks) {}
    bool Create(CWnd* parent, UINT id);

    void SetDuration(OrvanAV::CTDur duration); // 0: nothing can be moved
    void SetMarks(const OrvanAV::CTRange& marks);
    OrvanAV::CTPos GetPos() const { return m_position; }
    void SetPosIfIdle(OrvanAV::CTPos position); // not while the user drags

protected:
    virtual void OnPosChanged(OrvanAV::CTPos position); // by the user: moves the caret

    void OnPaint();
    bool OnEraseBkgnd(CDC*) { return true; }
    void OnSize(UINT type, int width, int height);
    void OnMouseMove(UINT keys, CPoint point);
    void OnLButtonDown(UINT keys, CPoint point);
    void OnLButtonUp(UINT keys, CPoint point);
    bool OnMouseWheel(UINT keys, SHORT delta, CPoint screen);
    void OnCaptureChanged(CWnd* window);

    DECLARE_MESSAGE_MAP()

private:
    enum class Part { None, Thumb, InMark, OutMark, Track };

    Part HitTest(CPoint point) const;
    int XOf(OrvanAV::CTPos position) const;
    OrvanAV::CTPos TimeAt(int x) const;
    CRect GetThumbRect() const;
    CRect GetMarkRect(bool in) const;
    void SetPos(OrvanAV::CTPos position);
    void MoveTo(OrvanAV::CTPos position); // as the user wants

    const bool m_showMarks;
    CRect m_track;
    OrvanAV::CTDur m_duration;
    OrvanAV::CTPos m_position;
    OrvanAV::CTRange m_marks;
    Part m_dragged = Part::None;
    int m_grip = 0;        // from the mouse to the middle of what is dragged
    bool m_resume = false; // the film was playing
};
