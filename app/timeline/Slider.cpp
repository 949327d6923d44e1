#include "app/timeline/Slider.h"

#include "app/timeline/Texts.h"
#include "platform/uikit/Fonts.h"
#include "platform/windows/DC.h"
#include "platform/windows/Look.h"
#include "platform/windows/Picture.h"
#include "ui/controls/PaneColours.h"
#include "ui/controls/UiHelpers.h"
#include "ui/program/Program.h"

#include <cmath>
#include <utility>

namespace TimelineUI {

constexpr int ValueLeft = 42, TrackLeft = 100;
constexpr CSize ThumbSize(11, 13);

bool Slider::Create(Box* parent, int command, UINT labelId) {
    m_command = command;
    m_label = LoadResourceString(labelId);
    return Layout::Create(parent);
}

void Slider::SetRect(const CRect& rect) {
    constexpr int LeastTrack = 30;
    Layout::SetRect(rect.Width() >= TrackLeft + LeastTrack ? rect : CRect());
}

void Slider::SetValue(double value) {
    if (std::exchange(m_value, value) != value) {
        Invalidate();
    }
}

double Slider::SnapValue(double value) const {
    return std::trunc(value * 100 + std::copysign(1e-9, value)) / 100;
}

CRect Slider::GetTrack() const {
    const int middle = GetRect().Height() / 2;
    return {TrackLeft, middle - 1, GetRect().Width() - 6, middle + 1};
}

int Slider::ValueToPos() const {
    return TrackLeft + static_cast<int>(std::clamp(m_mapper->ToNormal(m_value), 0.0, 1.0) * GetTrack().Width());
}

bool Slider::HitThumb(CPoint point) const {
    CRect rect = GetTrack();
    rect.InflateRect(ThumbSize.cx / 2 + 1, ThumbSize.cy / 2);
    return rect.PtInRect(point);
}

void Slider::OnDraw(CDC& dc) {
    const CRect track = GetTrack();
    dc.Draw3dRect(&track, m_dark, m_light);
    const CPoint corner(ValueToPos() - ThumbSize.cx / 2, track.top + 1 - ThumbSize.cy / 2);
    dc.DrawPixels(LoadPicture(Resources::Picture::Png, IDB_SLIDER_THUMB)->GetPixels(), CRect(corner, ThumbSize));

    CFont* const font = dc.SelectObject(&GetSmallFont());
    const auto write = [&](const CString& text, int left, COLORREF colour) {
        CRect rect(left, 0, TrackLeft, GetRect().Height());
        dc.SetTextColor(colour);
        dc.DrawText(text, &rect, DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX);
    };
    write(m_label, 2, GetPaneHintColour());
    write(m_mapper->Format(m_value), std::max<int>(ValueLeft, 2 + dc.GetTextExtent(m_label).cx + 4),
          GetSysColor(COLOR_BTNTEXT));
    dc.SelectObject(font);
}

// --- The mouse -------------------------------------------------------------------------------------------------------
void Slider::Change(double value) {
    SetValue(value);
    OnCommand(m_command);
}

void Slider::OnLButtonDown(UINT keys, CPoint point) {
    SetCapture();
    m_lastX = ValueToPos();
    OnMouseMove(keys, point);
}

void Slider::OnMouseMove(UINT, CPoint point) {
    if (IsCaptured() && std::exchange(m_lastX, point.x) != point.x) {
        const double part = std::clamp(static_cast<double>(point.x - TrackLeft) / GetTrack().Width(), 0.0, 1.0);
        Change(m_mapper->Clamp(SnapValue(m_mapper->FromNormal(part))));
    }
}

void Slider::OnLButtonDblClk(UINT, CPoint) {
    Change(m_mapper->GetDefault());
}

} // namespace TimelineUI
