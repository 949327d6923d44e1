#include "app/timeline/Ruler.h"

#include "app/document/KestravaDoc.h"
#include "app/edits/Selections.h"
#include "app/shell/ImageLists.h"
#include "app/shell/KestravaView.h"
#include "app/timeline/TimeLayout.h"
#include "app/timeline/TimelineControl.h"
#include "app/timeline/tools/Snapper.h"
#include "platform/uikit/MenuMgr.h"
#include "platform/uikit/Util.h"
#include "platform/windows/DC.h"
#include "platform/windows/Input.h"
#include "platform/windows/Look.h"
#include "platform/windows/WinApp.h"

namespace TimelineUI {

using namespace OrvanAV;
using Timeline::CMarker;

namespace {

constexpr int leastLabelDistance = 70; // pixels

} // namespace

void Ruler::OnDraw(CDC& dc) {
    const COLORREF colour = GetSysColor(COLOR_BTNFACE);
    const int width = GetRect().Width(), bottom = GetRect().Height() - 1;
    OUIUtil::DrawGradient(dc, GetLocalRect(), colour, OUIUtil::GetColourShade(colour, 0.9));
    dc.FillSolidRect(0, bottom, width, 1, GetSysColor(COLOR_3DDKSHADOW));
    const RulerUnit* const unit = GetKestravaView()->GetRulerUnit();
    if (!unit) {
        return;
    }
    // Times are exact multiples of the unit, so that the marks of a long film do not drift off its frames.
    const double unitTicks = GetScaleToStandard(unit->GetRate());
    const double unitWidth = GetAxis().GetXForm().GetScale() * unitTicks;
    const auto steps = unit->GetSteps();
    const auto step = std::ranges::find_if(
        steps, [&](const RulerUnit::Step& each) { return each.label * unitWidth >= leastLabelDistance; });
    if (step == steps.end()) {
        return;
    }
    CPen pen(PS_SOLID, 1, OUIUtil::GetColourShade(colour, 0.5));
    CPen* const old = dc.SelectObject(&pen);
    dc.SetTextColor(OUIUtil::GetColourShade(colour, 0.25));
    const int textHeight = dc.GetTextExtent(u"0").cy;
    const CTRange visible = GetAxis().GetVisibleRange();
    const auto toSteps = [&](CTPos position) {
        return static_cast<double>(position.GetSamples()) / (unitTicks * step->tick);
    };
    const auto ticksInLabel = static_cast<std::int64_t>(std::round(step->label / step->tick));
    const auto first = static_cast<std::int64_t>(std::floor(toSteps(visible.GetLeft()))) / ticksInLabel * ticksInLabel;
    const auto last = static_cast<std::int64_t>(std::ceil(toSteps(visible.GetRight())));
    for (std::int64_t i = first; i <= last; ++i) {
        const CTPos position(std::llround(static_cast<double>(i) * step->tick * unitTicks));
        const int x = GetAxis().TimeToX(position);
        const bool hasLabel = i % ticksInLabel == 0;
        dc.MoveTo(x, bottom - 1);
        dc.LineTo(x, bottom - (hasLabel ? 13 : 5));
        if (hasLabel) {
            dc.TextOut(x + 2, bottom - textHeight - 4, unit->Format(position, true));
        }
    }
    dc.SelectObject(old);
}

// --- Markers ---------------------------------------------------------------------------------------------------------
CRect Ruler::GetFlagRect(const CMarker& marker) const {
    const auto& icons = GetImageLists().GetMarkerIcons();
    const int x = GetAxis().TimeToX(marker.GetPos());
    const int left = marker.GetKind() == CMarker::KindSelectionEnd ? x - icons.GetWidth() : x;
    return {left, 0, left + icons.GetWidth(), icons.GetHeight()};
}

CMarker* Ruler::FindMarkerAt(CPoint point) const {
    const Timeline::CMarkers& markers = GetOpenDocument()->GetMarkers();
    Timeline::MarkerSet sorted;
    sorted.Assign(markers);
    CMarker* found = nullptr; // the last one lies on top
    for (CMarker* const marker : sorted) {
        if ((!marker->IsFixedKind() || markers.HasSelection()) && GetFlagRect(*marker).PtInRect(point)) {
            found = marker;
        }
    }
    return found;
}

// --- The mouse -------------------------------------------------------------------------------------------------------
void Ruler::SeekTo(CTPos position) {
    static_cast<BaseTimeLayout*>(GetParent())->Seek(std::max(ToFrame(position), CTPos(0)));
}

void Ruler::OnLButtonDown(UINT keys, CPoint point) {
    if (CMarker* const marker = FindMarkerAt(point)) {
        GetKestravaView()->SelectAndNotify(std::make_unique<MarkerSelection>(*marker), static_cast<int>(keys));
        SeekTo(marker->GetPos());
    } else {
        SetCapture();
        SeekTo(GetAxis().XToTime(point.x));
    }
}

void Ruler::OnMouseMove(UINT, CPoint point) {
    if (IsCaptured()) {
        GetAxis().AutoScrollToPoint(GetLocalRect(), point, 20, 0);
        SeekTo(GetAxis().XToTime(point.x));
    }
}

void Ruler::OnLButtonUp(UINT, CPoint) {
    GetAxis().EndAutoScroll();
    ReleaseCapture();
}

void Ruler::OnRButtonDown(UINT, CPoint point) {
    CString menu = u"Ruler";
    if (CMarker* const marker = FindMarkerAt(point)) {
        GetKestravaView()->SelectAndNotify(std::make_unique<MarkerSelection>(*marker));
        SeekTo(marker->GetPos());
        menu = u"Marker";
        point.y = GetFlagRect(*marker).bottom;
    }
    const CPoint screen = LocalToScreen(point);
    OUIMenuSession(menu).TrackPopupMenu(TPM_RIGHTBUTTON, screen.x, screen.y, AfxGetMainWnd());
}

HCURSOR Ruler::GetCursorAndHint(CPoint point, CString&) {
    return LoadCursorW(FindMarkerAt(point) ? IDC_HAND : IDC_ARROW);
}

} // namespace TimelineUI
