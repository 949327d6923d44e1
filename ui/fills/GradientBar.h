#pragma once

// A gradient as a band, with a slider below it for each stop. A click adds a stop, a drag moves it, a right click or
// the Delete key removes it; the first and the last one stay. The parent gets CN_VALUE_CHANGED when the user has
// changed the stops or chosen another.

#include "ui/fills/FillPreview.h"

class GradientBar : public FillPreview {
public:
    void SetGradient(const OrvanGDI::CFillGradient& gradient); // or a transparency; gets two stops if it has fewer
    const OrvanGDI::ColourIntPairs& GetStops() const { return m_stops; } // by position

    int GetCurrentIndex() const { return m_current; }
    const OrvanGDI::CColourIntPair& GetCurrentStop() const { return GetStop(m_current); }
    bool IsInner(int index) const { return index > 0 && index + 1 < GetCount(); }
    void SetCurrentColour(const OrvanGDI::CColour& colour);
    void MoveCurrentStop(int position); // if it is an inner one

    CRect GetSliderRect(int index) const;

private:
    CRect GetPictureRect() const override;
    void DrawHandles(CDC& dc) const override;
    void DrawSlider(CDC& dc, int index) const;

    void OnLButtonDown(UINT keys, CPoint point);
    void OnMouseMove(UINT keys, CPoint point);
    void OnLButtonUp(UINT keys, CPoint point);
    void OnRButtonUp(UINT keys, CPoint point);
    void OnKeyDown(UINT key, UINT repeats, UINT flags);
    DECLARE_MESSAGE_MAP()

    int GetCount() const { return static_cast<int>(m_stops.size()); }
    const OrvanGDI::CColourIntPair& GetStop(int index) const { return m_stops.at(static_cast<std::size_t>(index)); }
    int HitTest(const CPoint& point) const; // -1: no slider
    int GetPosition(int x) const;
    void Insert(const OrvanGDI::CColourIntPair& stop, int near); // becomes the current one
    void DeleteCurrentStop();
    void ShowStops();

    OrvanGDI::ColourIntPairs m_stops;
    int m_current = 0;
    bool m_transparency = false;
};
