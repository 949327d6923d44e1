#include "app/timeline/BaseRuler.h"

#include "app/timeline/BaseTimelineControl.h"
#include "app/timeline/Texts.h"
#include "app/timeline/TimeLayout.h"
#include "engine/foundation/PictureUtilities.h"
#include "platform/uikit/Util.h"
#include "platform/windows/DC.h"
#include "platform/windows/Input.h"
#include "platform/windows/Look.h"
#include "ui/controls/RulerUnit.h"
#include "ui/program/AppAttributesMgr.h"

#include <cmath>

namespace TimelineUI {

using namespace OrvanAV;

constexpr int LeastLabelDistance = 70, ScrollMargin = 20; // pixels

void BaseRuler::OnDraw(CDC& dc) {
    const COLORREF colour = GetSysColor(COLOR_BTNFACE);
    const int width = GetRect().Width(), bottom = GetRect().Height() - 1;
    OUIUtil::DrawGradient(dc, GetLocalRect(), colour, OUIUtil::GetColourShade(colour, 0.9));
    dc.FillSolidRect(0, bottom, width, 1, GetSysColor(COLOR_3DDKSHADOW));
    const RulerUnit* const unit = GetUnit();
    if (!unit) {
        return;
    }
    // Times are exact multiples of the unit, so that the marks of a long film do not drift off its frames.
    const double unitTicks = GetScaleToStandard(unit->GetRate());
    const double unitWidth = GetAxis().GetXForm().GetScale() * unitTicks;
    const auto steps = unit->GetSteps();
    const auto step = std::ranges::find_if(
        steps, [&](const RulerUnit::Step& each) { return each.label * unitWidth >= LeastLabelDistance; });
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
    // A second may begin between two frames. Its mark stands at the first frame within it.
    const auto getNextUnit = [&](CTPos position) {
        constexpr double Rounding = 1e-6;
        const double count = std::ceil(static_cast<double>(position.GetSamples()) / unitTicks - Rounding);
        return CTPos(std::llround(count * unitTicks));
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
            dc.TextOut(x + 2, bottom - textHeight - 4, unit->Format(getNextUnit(position), true));
        }
    }
    dc.SelectObject(old);
}

// --- The mouse -------------------------------------------------------------------------------------------------------
BaseTimeLayout& BaseRuler::GetTimeLayout() {
    return static_cast<BaseTimeLayout&>(*GetParent());
}

void BaseRuler::SeekTo(CTPos position) {
    if (GetAppAttributesMgr().GetBool(u"Quantize To Frames")) {
        QuantizeToFrames(position, GetFrameRate(), Quantize_Nearest);
    }
    GetTimeLayout().Seek(std::max(position, CTPos(0)));
}

CTPos BaseRuler::DragTo(CPoint point) {
    CPoint insideMargins = point;
    GetAxis().AutoScrollToPoint(GetLocalRect(), insideMargins, ScrollMargin, 0);
    return GetAxis().XToTime(std::max(std::min<int>(point.x, GetRect().Width() - 1), 0));
}

void BaseRuler::OnLButtonDown(UINT, CPoint point) {
    SetFocus();
    SetCapture();
    SeekTo(GetAxis().XToTime(point.x));
}

void BaseRuler::OnMouseMove(UINT, CPoint point) {
    if (IsCaptured()) {
        SeekTo(SnapCaret(DragTo(point)));
    }
}

void BaseRuler::OnLButtonUp(UINT, CPoint) {
    GetAxis().EndAutoScroll();
    ReleaseCapture();
}

void BaseRuler::OnCaptureLost() {
    GetAxis().EndAutoScroll();
}

HCURSOR BaseRuler::GetCursorAndHint(CPoint, CString&) {
    return LoadCursorW(IDC_RULER);
}

} // namespace TimelineUI
