#include "app/timeline/Strip.h"

#include "app/timeline/BaseTimelineControl.h"
#include "app/timeline/ObjectController.h"
#include "app/timeline/SubController.h"
#include "platform/uikit/Util.h"
#include "platform/windows/DC.h"
#include "platform/windows/Look.h"

namespace TimelineUI {

using namespace OrvanAV;

constexpr COLORREF RowLine = RGB(128, 128, 128);
constexpr int ShadowWidth = 2;

// --- Rows ------------------------------------------------------------------------------------------------------------
void Strip::SetRect(const CRect& rect) {
    Box::SetRect(rect);
    m_controller.ForEachRowBelow([&](Controller& row, int top, int bottom) {
        row.GetStrip()->SetRect(rect.IsRectEmpty() ? CRect() : CRect(0, top, rect.Width(), bottom));
    });
}

std::unique_ptr<Selection> Strip::GetSelectionAt(int, CTPos) {
    return m_controller.CreateSelection();
}

int Strip::TimeToX(CTPos position) const {
    return ClampX(GetAxis().TimeToX(position));
}

CRect Strip::GetRowRect() const {
    return {0, 0, GetRect().Width(), std::min<int>(m_controller.GetHeight(), GetRect().Height())};
}

CRect Strip::RangeToRect(const CTRange& range) const {
    return {TimeToX(range.GetLeft()), 0, TimeToX(range.GetRight()), GetRowRect().bottom};
}

CTRange Strip::GetRangeToDraw(const CDC& dc) const {
    CRect box;
    dc.GetClipBox(&box);
    return {GetAxis().XToTime(box.left - 2 * ShadowWidth), GetAxis().XToTime(box.right + 1)};
}

void Strip::DrawRangeGradient(CDC& dc, int top, int bottom, const CTRange& range, COLORREF start, COLORREF end) const {
    const int left = GetAxis().TimeToX(range.GetLeft()), right = GetAxis().TimeToX(range.GetRight());
    const CRect visible = CRect(left, top, right, bottom) & GetLocalRect();
    if (!visible.IsRectEmpty()) {
        const auto colourAt = [&](int x) {
            return OUIUtil::GetColourBlend(end, start, static_cast<double>(x - left) / (right - left));
        };
        OUIUtil::DrawGradient(dc, visible, colourAt(visible.left), colourAt(visible.right), true);
    }
}

void Strip::DrawBackground(CDC& dc) const {
    const CRect row = GetRowRect();
    if (row.IsRectEmpty()) {
        return;
    }
    const COLORREF colour = m_controller.GetColour();
    CTRange range;
    if (m_controller.IsClipRow() && GetObjectRange(range)) {
        dc.FillSolidRect(&row, OUIUtil::GetColourShade(colour, 0.7));
        const CRect inside = RangeToRect(range) & row;
        dc.FillSolidRect(&inside, colour);
    } else {
        dc.FillSolidRect(&row, colour);
    }
    dc.FillSolidRect(0, 0, row.right, 1, RowLine);
}

void Strip::OnDraw(CDC& dc) {
    DrawBackground(dc);
    Layout::OnDraw(dc);
}

// --- Raised blocks ---------------------------------------------------------------------------------------------------
CRect Strip::BodyRect(const CTRange& range) const {
    const int left = TimeToX(range.GetLeft());
    return {left, 3, std::max(TimeToX(range.GetRight()), left + 2), GetRect().Height() - ShadowWidth};
}

COLORREF Strip::GetShadowColour() const {
    COLORREF light = 0, dark = 0;
    m_controller.GetEdgeColours(light, dark);
    return dark;
}

void Strip::DrawShadow(CDC& dc, const CRect& body, COLORREF colour) {
    dc.FillSolidRect(body.left + ShadowWidth, body.bottom, body.Width(), ShadowWidth, colour);
    dc.FillSolidRect(body.right, body.top + ShadowWidth, ShadowWidth, body.Height() - ShadowWidth, colour);
}

void Strip::FillBody(CDC& dc, const CRect& body, const CTRange& range, bool isPicture) const {
    if (isPicture && body.Width() > 15) {
        DrawRangeGradient(dc, body.top, body.bottom, range, RGB(168, 168, 168), RGB(220, 220, 220));
    } else {
        dc.FillSolidRect(&body, RGB(194, 194, 194));
    }
}

void Strip::DrawBevel(CDC& dc, const CRect& body) {
    dc.Draw3dRect(&body, RGB(255, 255, 255), RGB(32, 32, 32));
}

// --- The kinds -------------------------------------------------------------------------------------------------------
SubStrip::SubStrip(SubController& controller) : Strip(controller) {}

SubController& SubStrip::GetSubController() const {
    return static_cast<SubController&>(GetController());
}
ObjectController& SubStrip::GetOwner() const {
    return GetSubController().GetOwner();
}
bool SubStrip::GetObjectRange(CTRange& range) const {
    range = GetOwner().GetTimeObject().GetTimelineRange();
    return true;
}

MediaStrip::MediaStrip(ObjectController& controller) : Strip(controller) {}

ObjectController& MediaStrip::GetObject() const {
    return static_cast<ObjectController&>(GetController());
}

// --- A section -------------------------------------------------------------------------------------------------------
void StripsLayout::SetRect(const CRect& rect) {
    Box::SetRect(rect);
    auto* const master = static_cast<Strip*>(GetChild());
    m_bottom = master ? master->GetController().GetTotalHeight() : 0;
    if (master) {
        master->SetRect({0, 0, rect.Width(), m_bottom});
    }
}

void StripsLayout::OnDraw(CDC& dc) {
    Layout::OnDraw(dc);
    const CRect free = GetFreeRect();
    dc.FillSolidRect(0, free.top - 1, free.Width(), 1, RowLine);
    dc.FillSolidRect(&free, GetSysColor(COLOR_3DDKSHADOW));
}

CRect StripsLayout::GetFreeRect() const {
    return {0, m_bottom + GetChildOffset().y + 1, GetRect().Width(), GetRect().Height()};
}

Strip* StripsLayout::GetStripAt(int y) {
    return dynamic_cast<Strip*>(HitTest({0, y}));
}

std::unique_ptr<Selection> StripsLayout::SelectionAt(CPoint point) {
    Strip* const strip = GetStripAt(point.y);
    return strip ? strip->GetSelectionAt(LocalToDescendant(point, *strip).y, GetAxis().XToTime(point.x)) : nullptr;
}

} // namespace TimelineUI
