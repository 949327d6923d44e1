#include "app/timeline/Strip.h"

#include "app/timeline/ObjectController.h"
#include "app/timeline/TimelineControl.h"
#include "platform/uikit/Util.h"
#include "platform/windows/DC.h"
#include "platform/windows/Look.h"

namespace TimelineUI {

using namespace OrvanAV;

// --- Rows ------------------------------------------------------------------------------------------------------------
void Strip::SetRect(const CRect& rect) {
    Box::SetRect(rect);
    int top = m_controller.GetHeight();
    for (const Controller* child = m_controller.GetChild(); child; child = child->GetRightSibling()) {
        if (Strip* const strip = child->GetStrip()) {
            const int bottom = top + (child->IsVisible() && !rect.IsRectEmpty() ? child->GetTotalHeight() : 0);
            strip->SetRect({0, top, rect.Width(), bottom});
            top = bottom;
        }
    }
}

int Strip::TimeToX(CTPos position) const {
    return ClampX(GetAxis().TimeToX(position));
}

CRect Strip::RangeToRect(const CTRange& range) const {
    return {TimeToX(range.GetLeft()), 0, TimeToX(range.GetRight()), m_controller.GetHeight()};
}

void Strip::InvalidateRange(const CTRange& range, int widenBy) const {
    CRect rect = RangeToRect(range);
    rect.InflateRect(widenBy, 0);
    InvalidateRect(rect);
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
    const COLORREF colour = m_controller.GetColour();
    const CRect row(0, 0, GetRect().Width(), std::min<int>(m_controller.GetHeight(), GetRect().Height()));
    CTRange range;
    if (m_controller.IsClipRow() && GetObjectRange(range)) {
        dc.FillSolidRect(&row, OUIUtil::GetColourShade(colour, 0.7));
        const CRect inside = RangeToRect(range) & row;
        dc.FillSolidRect(&inside, colour);
    } else {
        dc.FillSolidRect(&row, colour);
    }
    dc.MoveTo(0, 0);
    dc.LineTo(row.right, 0);
}

void Strip::OnDraw(CDC& dc) {
    DrawBackground(dc);
    Layout::OnDraw(dc);
}

// --- What an object contains -----------------------------------------------------------------------------------------
MediaStrip::MediaStrip(ObjectController& controller) : Strip(controller) {}

ObjectController& MediaStrip::GetObject() const {
    return static_cast<ObjectController&>(GetController());
}

std::unique_ptr<Selection> MediaStrip::GetSelectionAt(int, CTPos) {
    return GetObject().CreateSelection();
}

void MediaStrip::OnDraw(CDC& dc) {
    DrawBackground(dc);
    const int height = GetRect().Height(), y = height / 2;
    CPen pen(PS_SOLID, 3, GetSysColor(COLOR_BTNSHADOW));
    CPen* const old = dc.SelectObject(&pen);
    for (const Controller* member = GetController().GetChild(); member; member = member->GetRightSibling()) {
        const CTRange range = static_cast<const ObjectController*>(member)->GetTimeObject().GetTimelineRange();
        const int left = TimeToX(range.GetLeft()) + 2, right = TimeToX(range.GetRight()) - 1;
        if (left < right) { // a bracket
            dc.MoveTo(left, height / 3);
            dc.LineTo(left, 2 * height / 3);
            dc.MoveTo(left, y);
            dc.LineTo(right, y);
            dc.MoveTo(right, height / 3);
            dc.LineTo(right, 2 * height / 3);
        }
    }
    dc.SelectObject(old);
}

bool ObjectStrip::Create(Box* parent) {
    return Strip::Create(parent) && m_unplaced.release()->Create(this);
}

void ObjectStrip::SetRect(const CRect& rect) {
    Strip::SetRect(rect);
    m_media.SetRect({0, 0, rect.Width(), std::min<int>(GetController().GetHeight(), rect.Height())});
}

// --- A section -------------------------------------------------------------------------------------------------------
void StripsLayout::SetRect(const CRect& rect) {
    Box::SetRect(rect);
    m_bottom = 0;
    for (Box* box = GetChild(); box; box = box->GetRightSibling()) {
        const int bottom = m_bottom + static_cast<Strip*>(box)->GetController().GetTotalHeight();
        box->SetRect({0, m_bottom, rect.Width(), bottom});
        m_bottom = bottom;
    }
}

void StripsLayout::OnDraw(CDC& dc) {
    Layout::OnDraw(dc);
    const int bottom = m_bottom + GetChildOffset().y;
    dc.MoveTo(0, bottom);
    dc.LineTo(GetRect().Width(), bottom);
    dc.FillSolidRect(0, bottom + 1, GetRect().Width(), GetRect().Height() - bottom - 1, GetSysColor(COLOR_3DDKSHADOW));
}

Strip* StripsLayout::GetStripAt(int y) {
    for (Box* box = HitTest({0, y}); box && box != this; box = box->GetParent()) {
        if (auto* const strip = dynamic_cast<Strip*>(box)) {
            return strip;
        }
    }
    return nullptr;
}

} // namespace TimelineUI
