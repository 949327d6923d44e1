#include "ui/fills/GradientBar.h"

#include "platform/windows/DC.h"
#include "platform/windows/Look.h"
#include "ui/controls/NotifyControls.h"
#include "ui/fills/Gradients.h"

using namespace OrvanGDI;

namespace {

constexpr int SliderWidth = 13, SliderHeight = 17, SliderTip = 6;

} // namespace

BEGIN_MESSAGE_MAP(GradientBar, FillPreview)
ON_MESSAGE(WM_LBUTTONDOWN, OnLButtonDown)
ON_MESSAGE(WM_MOUSEMOVE, OnMouseMove)
ON_MESSAGE(WM_LBUTTONUP, OnLButtonUp)
ON_MESSAGE(WM_RBUTTONUP, OnRButtonUp)
ON_MESSAGE(WM_KEYDOWN, OnKeyDown)
END_MESSAGE_MAP()

// --- The stops -------------------------------------------------------------------------------------------------------
void GradientBar::SetGradient(const CFillGradient& gradient) {
    m_transparency = gradient.IsTransparency();
    m_stops = gradient.GetColourIntPairs();
    if (m_stops.size() < 2) {
        const CColour colour = m_stops.empty() ? CMonoColour(255) : m_stops[0].GetColour();
        m_stops = {{colour, 0}, {colour, GradientEnd}};
    }
    for (CColourIntPair& stop : m_stops) {
        stop.SetInt(std::clamp(stop.GetInt(), 0, GradientEnd));
    }
    std::ranges::stable_sort(m_stops, {}, &CColourIntPair::GetInt);
    m_current = m_current < GetCount() ? m_current : 0;
    ShowStops();
}

void GradientBar::ShowStops() {
    const Cloned<CFillGradient> band = CreateGradient(GradientType::Linear, m_transparency);
    band->SetColourIntPairs(m_stops);
    SetFill(*band);
}

void GradientBar::SetCurrentColour(const CColour& colour) {
    m_stops.at(static_cast<std::size_t>(m_current)).SetColour(colour);
    ShowStops();
}

// Among stops of its own position it stays as near to the given index as it can: it never pushes an end inwards.
void GradientBar::Insert(const CColourIntPair& stop, int near) {
    const auto equal = std::ranges::equal_range(m_stops, stop.GetInt(), {}, &CColourIntPair::GetInt);
    const auto place = m_stops.insert(std::clamp(m_stops.begin() + near, equal.begin(), equal.end()), stop);
    m_current = static_cast<int>(place - m_stops.begin());
    ShowStops();
}

void GradientBar::MoveCurrentStop(int position) {
    if (IsInner(m_current)) {
        const CColourIntPair moved(GetCurrentStop().GetColour(), std::clamp(position, 0, GradientEnd));
        m_stops.erase(m_stops.begin() + m_current);
        Insert(moved, m_current);
    }
}

void GradientBar::DeleteCurrentStop() {
    if (IsInner(m_current)) {
        m_stops.erase(m_stops.begin() + m_current--);
    }
    ShowStops();
    NotifyParentOfChange(*this);
}

// --- Places ----------------------------------------------------------------------------------------------------------
CRect GradientBar::GetPictureRect() const {
    CRect band = GetArea();
    band.DeflateRect(SliderWidth / 2, 0);
    band.bottom -= SliderHeight;
    return band;
}

CRect GradientBar::GetSliderRect(int index) const {
    const CRect band = GetPictureRect();
    const int x = band.left + GetStop(index).GetInt() * band.Width() / GradientEnd;
    return {CPoint(x - SliderWidth / 2, band.bottom + 1), CSize(SliderWidth, SliderHeight)};
}

int GradientBar::GetPosition(int x) const {
    const CRect band = GetPictureRect();
    return std::clamp((x - band.left) * GradientEnd / band.Width(), 0, GradientEnd);
}

// Inner sliders come first: one that lies on an end can be dragged off it.
int GradientBar::HitTest(const CPoint& point) const {
    int end = -1;
    for (int i = 0; i < GetCount(); ++i) {
        if (GetSliderRect(i).PtInRect(point)) {
            if (IsInner(i)) {
                return i;
            }
            end = end < 0 ? i : end;
        }
    }
    if (end < 0 && GetPictureRect().PtInRect(point)) { // a double click there makes one stop, not two
        constexpr int Shaky = 2;
        const auto found = std::ranges::find_if(m_stops, [&](const CColourIntPair& stop) {
            return stop.GetInt() >= GetPosition(point.x - Shaky) && stop.GetInt() <= GetPosition(point.x + Shaky);
        });
        end = found == m_stops.end() ? -1 : static_cast<int>(found - m_stops.begin());
    }
    return end;
}

// --- Painting --------------------------------------------------------------------------------------------------------
void GradientBar::DrawHandles(CDC& dc) const {
    for (int i = 0; i < GetCount(); ++i) {
        DrawSlider(dc, i);
    }
    if (GetCount()) {
        DrawSlider(dc, m_current); // on top
    }
}

void GradientBar::DrawSlider(CDC& dc, int index) const {
    const CRect rect = GetSliderRect(index);
    const LONG right = rect.right - 1, bottom = rect.bottom - 1, shoulder = rect.top + SliderTip;
    const POINT outline[] = {{rect.left + SliderWidth / 2, rect.top},
                             {right, shoulder},
                             {right, bottom},
                             {rect.left, bottom},
                             {rect.left, shoulder}};
    const CPen edge(PS_SOLID, 1, GetSysColor(index == m_current ? COLOR_HIGHLIGHT : COLOR_3DDKSHADOW));
    const CPen* const pen = dc.SelectObject(&edge);
    dc.SelectObject(GetSysColorBrush(index == m_current ? COLOR_HIGHLIGHT : COLOR_3DFACE));
    dc.Polygon(outline, std::size(outline));
    dc.SelectObject(pen);

    const CRect sample(rect.left + 2, shoulder + 1, rect.right - 2, rect.bottom - 2);
    dc.FillSolidRect(&sample, GetStop(index).GetColour().GetRGB() ^ (m_transparency ? 0xFFFFFF : 0));
}

// --- The user --------------------------------------------------------------------------------------------------------
void GradientBar::OnLButtonDown(UINT, CPoint point) {
    SetFocus();
    if (const int hit = HitTest(point); hit >= 0) {
        m_current = hit;
        Invalidate(false);
    } else {
        const CRect band = GetPictureRect();
        Insert({GetCurrentStop().GetColour(), GetPosition(std::clamp(point.x, band.left + 1, band.right - 1))}, 1);
    }
    SetCapture();
    NotifyParentOfChange(*this);
}

void GradientBar::OnMouseMove(UINT, CPoint point) {
    if (GetCapture() == this && IsInner(m_current) && GetPosition(point.x) != GetCurrentStop().GetInt()) {
        MoveCurrentStop(GetPosition(point.x));
        NotifyParentOfChange(*this);
    }
}

void GradientBar::OnLButtonUp(UINT, CPoint) {
    if (GetCapture() == this) {
        ReleaseCapture();
    }
}

void GradientBar::OnRButtonUp(UINT, CPoint point) {
    if (const int hit = HitTest(point); hit >= 0 && GetCapture() != this) {
        SetFocus();
        m_current = hit;
        DeleteCurrentStop();
    }
}

void GradientBar::OnKeyDown(UINT key, UINT repeats, UINT flags) {
    if (key == VK_DELETE) {
        DeleteCurrentStop();
    } else {
        FillPreview::OnKeyDown(key, repeats, flags);
    }
}
