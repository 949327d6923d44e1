#pragma once

// A line of a header: a label, a value, and a thumb that sets it. Each change is a command to the header; a double
// click brings back the usual value.

#include "app/timeline/Layout.h"
#include "ui/controls/EnvMapper.h"

namespace TimelineUI {

class Slider : public Layout {
public:
    explicit Slider(std::unique_ptr<EnvMapper> mapper) : m_mapper(std::move(mapper)) {}
    bool Create(Box* parent, int command, UINT labelId);
    void SetColours(COLORREF light, COLORREF dark) { m_light = light, m_dark = dark; }

    double GetValue() const { return m_value; }
    void SetValue(double value);

    void SetRect(const CRect& rect) override; // without room for its track it is not shown
    void OnDraw(CDC& dc) override;
    Box* HitTest(CPoint point) override { return HitThumb(point) ? this : nullptr; } // the rest is the header's
    void OnLButtonDown(UINT keys, CPoint point) override;
    void OnMouseMove(UINT keys, CPoint point) override;
    void OnLButtonUp(UINT, CPoint) override { ReleaseCapture(); }
    void OnLButtonDblClk(UINT keys, CPoint point) override;

protected:
    virtual double SnapValue(double value) const; // to hundredths

private:
    CRect GetTrack() const;
    int ValueToPos() const;
    bool HitThumb(CPoint point) const; // anywhere along the track
    void Change(double value);

    const std::unique_ptr<EnvMapper> m_mapper;
    int m_command = 0;
    CString m_label;
    COLORREF m_light = 0, m_dark = 0;
    double m_value = 0;
    int m_lastX = 0; // of the pointer, while it drags
};

// Its values are the positions of a fader.
class GainSlider : public Slider {
public:
    GainSlider() : Slider(std::make_unique<VolumeEnvMapper>()) {}

protected:
    double SnapValue(double value) const override { return value; }
};

} // namespace TimelineUI
