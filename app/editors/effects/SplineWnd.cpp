#include "app/editors/effects/SplineWnd.h"

#include "platform/uikit/MemoryDC.h"
#include "platform/windows/Input.h"
#include "platform/windows/Look.h"
#include "ui/controls/NotifyControls.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace OrvanUiGdi {

namespace {

constexpr int KnotRadius = 3;
constexpr int Reach = 7;      // of the pointer, in pixels
constexpr double Step = 0.01; // of an arrow key, and the least between two knots

} // namespace

BEGIN_MESSAGE_MAP(CSplineWnd, CWnd)
ON_MESSAGE(WM_PAINT, OnPaint)
ON_MESSAGE(WM_SIZE, OnSize)
ON_MESSAGE(WM_SETFOCUS, OnFocus)
ON_MESSAGE(WM_KILLFOCUS, OnFocus)
ON_MESSAGE(WM_LBUTTONDOWN, OnLButtonDown)
ON_MESSAGE(WM_MOUSEMOVE, OnMouseMove)
ON_MESSAGE(WM_LBUTTONUP, OnLButtonUp)
ON_MESSAGE(WM_RBUTTONDOWN, OnRButtonDown)
END_MESSAGE_MAP()

bool CSplineWnd::Create(const CRect& rect, CWnd* parent, UINT id) {
    return CWnd::Create(AfxRegisterWndClass(0, LoadCursorW(IDC_CROSS)), u"", WS_CHILD | WS_VISIBLE | WS_TABSTOP, rect,
                        parent, id);
}

void CSplineWnd::SetSpline(const Kernel::CSpline& spline, COLORREF colour) {
    if (spline.GetKnots().size() != m_spline.GetKnots().size() || colour != m_colour) {
        m_chosen = -1;
    }
    m_spline = spline;
    m_colour = colour;
    if (m_hWnd) {
        Invalidate(false);
    }
}

// --- Places ----------------------------------------------------------------------------------------------------------
CRect CSplineWnd::GetPlot() const {
    constexpr int Margin = KnotRadius + 2;
    CRect rect;
    GetClientRect(&rect);
    return {Margin, Margin, std::max<int>(rect.right - Margin - 1, Margin + 1),
            std::max<int>(rect.bottom - Margin - 1, Margin + 1)};
}

CPoint CSplineWnd::ToPoint(const Knot& knot) const {
    const CRect plot = GetPlot();
    return {plot.left + static_cast<int>(std::lround(knot.x * plot.Width())),
            plot.bottom - static_cast<int>(std::lround(std::clamp(knot.y, 0.0, 1.0) * plot.Height()))};
}

CSplineWnd::Knot CSplineWnd::ToKnot(CPoint point) const {
    const CRect plot = GetPlot();
    return {std::clamp(double(point.x - plot.left) / plot.Width(), 0.0, 1.0),
            std::clamp(double(plot.bottom - point.y) / plot.Height(), 0.0, 1.0)};
}

int CSplineWnd::FindKnot(CPoint point) const {
    const auto distance = [&](const Knot& knot) {
        const CSize way = ToPoint(knot) - point;
        return std::hypot(way.cx, way.cy);
    };
    const std::vector<Knot>& knots = m_spline.GetKnots();
    const auto nearest = std::ranges::min_element(knots, {}, distance);
    return distance(*nearest) <= Reach ? static_cast<int>(nearest - knots.begin()) : -1;
}

void CSplineWnd::OnPaint() {
    CPaintDC window(this);
    CRect rect;
    GetClientRect(&rect);
    OUIMemoryDC dc(window, rect);
    dc.FillSolidRect(&rect, GetSysColor(COLOR_WINDOW));
    dc.FrameRect(&rect, GetSysColorBrush(GetFocus() == this ? COLOR_HIGHLIGHT : COLOR_3DSHADOW));

    const CPen faint(PS_SOLID, 1, RGB(220, 220, 220)), strong(PS_SOLID, 1, m_colour);
    CPen* const before = dc.SelectObject(&faint);
    const auto line = [&](const Knot& from, const Knot& to) { dc.MoveTo(ToPoint(from)), dc.LineTo(ToPoint(to)); };
    for (const double part : {0.0, 0.25, 0.5, 0.75, 1.0}) {
        line({part, 0}, {part, 1});
        line({0, part}, {1, part});
    }
    line({0, 0}, {1, 1});

    constexpr int Pieces = 48; // one for each pixel would be a staircase
    std::vector<POINT> curve;
    for (int i = 0; i <= Pieces; ++i) {
        const double x = double(i) / Pieces;
        curve.push_back(ToPoint({x, m_spline.Interpolate(x)}));
    }
    for (const Knot& knot : m_spline.GetKnots()) {
        curve.push_back(ToPoint(knot));
    }
    std::ranges::stable_sort(curve, {}, &POINT::x);
    dc.SelectObject(&strong);
    dc.Polyline(curve.data(), static_cast<int>(curve.size()));
    dc.SelectObject(before);

    for (int i = 0; const Knot& knot : m_spline.GetKnots()) {
        CRect box(ToPoint(knot), CSize(1, 1));
        box.InflateRect(KnotRadius, KnotRadius);
        dc.FillSolidRect(&box, m_colour);
        if (i++ != m_chosen) {
            box.DeflateRect(1, 1);
            dc.FillSolidRect(&box, GetSysColor(COLOR_WINDOW));
        }
    }
}

// --- Edits -----------------------------------------------------------------------------------------------------------
void CSplineWnd::OnLButtonDown(UINT, CPoint point) {
    SetFocus();
    SetCapture();
    Invalidate(false);
    std::vector<Knot> knots = m_spline.GetKnots();
    if ((m_chosen = FindKnot(point)) >= 0) {
        m_grip = ToPoint(knots[m_chosen]) - point;
        return;
    }
    m_grip = {};
    const Knot clicked = ToKnot(point);
    const auto next = std::ranges::find_if(knots, [&](const Knot& knot) { return knot.x > clicked.x - Step; });
    m_chosen = static_cast<int>(next - knots.begin());
    if (next != knots.end() && next->x < clicked.x + Step) { // above or below one: that comes to the pointer
        next->y = clicked.y;
    } else {
        knots.insert(next, clicked);
    }
    Change(std::move(knots));
}

void CSplineWnd::OnMouseMove(UINT, CPoint point) {
    if (GetCapture() == this && m_chosen >= 0) {
        MoveKnot(ToKnot(point + m_grip));
    }
}

void CSplineWnd::OnLButtonUp(UINT, CPoint) {
    if (GetCapture() == this) {
        ReleaseCapture();
    }
}

void CSplineWnd::OnRButtonDown(UINT, CPoint point) {
    if ((m_chosen = FindKnot(point)) >= 0) {
        RemoveKnot();
    }
}

// Before the main window, which would delete the effect and move through the film.
bool CSplineWnd::PreTranslateMessage(MSG* message) {
    const WPARAM key = message->message == WM_KEYDOWN ? message->wParam : 0;
    const int right = (key == VK_RIGHT) - (key == VK_LEFT), up = (key == VK_UP) - (key == VK_DOWN);
    if (key != VK_DELETE && !right && !up) {
        return CWnd::PreTranslateMessage(message);
    }
    if (m_chosen >= 0) {
        const Knot knot = m_spline.GetKnots()[m_chosen];
        if (key == VK_DELETE) {
            RemoveKnot();
        } else {
            MoveKnot({knot.x + right * Step, knot.y + up * Step});
        }
    }
    return true;
}

// It stays between its neighbours.
void CSplineWnd::MoveKnot(Knot to) {
    std::vector<Knot> knots = m_spline.GetKnots();
    Knot& knot = knots[m_chosen];
    const double least = m_chosen > 0 ? knots[m_chosen - 1].x + Step : 0;
    const double most = m_chosen + 1 < std::ssize(knots) ? knots[m_chosen + 1].x - Step : 1;
    knot = {least < most ? std::clamp(to.x, least, most) : knot.x, to.y};
    Change(std::move(knots));
}

void CSplineWnd::RemoveKnot() {
    if (std::vector<Knot> knots = m_spline.GetKnots(); knots.size() > 2) {
        knots.erase(knots.begin() + std::exchange(m_chosen, -1));
        Change(std::move(knots));
    }
}

void CSplineWnd::Change(std::vector<Knot> knots) {
    if (knots != m_spline.GetKnots()) {
        m_spline.Set(std::move(knots));
        Invalidate(false);
        NotifyParentOfChange(*this);
    }
}

} // namespace OrvanUiGdi
