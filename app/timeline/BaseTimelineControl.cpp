#include "app/timeline/BaseTimelineControl.h"

#include "app/timeline/TimeLayout.h"
#include "engine/playback/RenderEngine.h"
#include "ui/program/AppAttributesMgr.h"

#include <cmath>

namespace TimelineUI {

using namespace OrvanAV;

BEGIN_MESSAGE_MAP(BaseTimelineControl, BaseControl)
ON_MESSAGE(WM_HSCROLL, OnHScroll)
ON_MESSAGE(WM_TIMER, OnTimer)
END_MESSAGE_MAP()

namespace {

constexpr double LeastScale = 1e-12, MostScale = 1e-6; // pixels a tick
constexpr UINT_PTR FollowTimer = 3;
constexpr UINT FollowInterval = 40; // milliseconds
constexpr int LineStep = 20;

// As far as 16 hours at the closest zoom.
int ToPixel(CTPos position) {
    constexpr std::int64_t Limit = 1 << 29; // differences of two still fit
    return static_cast<int>(std::clamp(position.GetSamples(), -Limit, Limit));
}

} // namespace

bool BaseTimelineControl::Create(CWnd* parent, UINT id) {
    return BaseControl::Create(parent, id) &&
           m_scrollBar.Create(WS_CHILD | WS_VISIBLE | SBS_HORZ, CRect(), this, ScrollBarId);
}

// --- The axis --------------------------------------------------------------------------------------------------------
int BaseTimelineControl::TimeToX(CTPos position) const {
    return ToPixel(m_xform.ApplyTo(position, Round_HalfUp));
}
CTPos BaseTimelineControl::XToTime(int x) const {
    return m_xform.GetInverse().ApplyTo(CTPos(x), Round_Nearest);
}
CTDur BaseTimelineControl::PixelsToTime(int pixels) const {
    return m_xform.GetInverse().ApplyTo(CTDur(pixels), Round_Nearest);
}
CTRange BaseTimelineControl::GetVisibleRange() const {
    return {XToTime(0), XToTime(GetWidth())};
}
CTPos BaseTimelineControl::GetCaretPos() const {
    return GetTimeBox().GetCaretPos();
}
void BaseTimelineControl::MoveCaret(CTPos position) {
    GetTimeBox().MoveCaret(position);
}

int BaseTimelineControl::GetWidth() const {
    return GetTimeBox().GetRect().Width();
}
int BaseTimelineControl::GetScrollPos() const {
    return m_margin - static_cast<int>(static_cast<double>(m_xform.GetTranslate()));
}
int BaseTimelineControl::GetMaxScroll() const {
    const int length = ToPixel(CTPos(m_xform.ApplyTo(m_duration, Round_Nearest))) + 2 * m_margin;
    return std::max(CanScrollPastEnd() ? length : length - GetWidth(), 0);
}

void BaseTimelineControl::SetXForm(const CTimeXForm& xform) {
    m_xform = xform;
    OnViewChanged();
    GetTimeBox().Invalidate();
}

void BaseTimelineControl::SetXFormClamped(double scale, CDouble128 translate) {
    m_xform.SetScale(scale);
    const double scroll = std::clamp<double>(m_margin - static_cast<double>(translate), 0, GetMaxScroll());
    SetXForm(CTimeXForm(scale, CDouble128(m_margin - std::trunc(scroll))));
    UpdateScrollBar();
}

// --- Zoom ------------------------------------------------------------------------------------------------------------
void BaseTimelineControl::ZoomBy(double steps, bool fine, const int* anchorX) {
    if (std::abs(steps) < 1e-6) {
        return;
    }
    double factor = steps * (fine ? 1.1 : 1.25);
    if (factor < 0) {
        factor = -1 / factor;
    }
    const CTRange visible = GetVisibleRange(), selected = GetSelectionRange();
    const auto isVisible = [&](CTPos position) {
        return position >= visible.GetLeft() && position <= visible.GetRight();
    };
    std::vector<CTPos> anchors{GetCaretPos()};
    if (!selected.IsEmpty()) {
        anchors.insert(anchors.end(), {selected.Centre(), selected.GetLeft(), selected.GetRight()});
    }
    const auto found = std::find_if(anchors.begin(), anchors.end(), isVisible);
    const CTPos anchor = found != anchors.end() ? *found : anchorX ? XToTime(*anchorX) : visible.Centre();

    const int x = TimeToX(anchor);
    const double scale = std::clamp(m_xform.GetScale() * factor, LeastScale, MostScale);
    const double translate = x - std::round(static_cast<double>(anchor.GetSamples()) * scale);
    SetXFormClamped(scale, CDouble128(translate));
    if (!CanScrollPastEnd() && GetMaxScroll() == 0) {
        ZoomToFit();
    }
}

void BaseTimelineControl::ZoomToFit() {
    const int width = GetWidth() - 2 * m_margin;
    if (width > 0 && m_duration > 0) {
        SetXForm({width / static_cast<double>(m_duration.GetSamples()), m_margin});
        UpdateScrollBar();
    }
}

void BaseTimelineControl::ZoomToRange(const CTRange& range) {
    // An empty film shows a minute to begin with.
    const double length = static_cast<double>((range.IsEmpty() ? CTDur(Seconds(60)) : range.Size()).GetSamples());
    const double scale = std::clamp(GetWidth() / length, LeastScale, MostScale);
    SetXFormClamped(scale, CDouble128(-scale * static_cast<double>(range.GetLeft().GetSamples())));
}

// --- Scrolling -------------------------------------------------------------------------------------------------------
void BaseTimelineControl::UpdateScrollBar() {
    const int width = GetWidth();
    SCROLLINFO info{};
    info.cbSize = sizeof info;
    info.fMask = SIF_RANGE | SIF_PAGE | SIF_POS | SIF_DISABLENOSCROLL;
    info.nMax = GetMaxScroll() + width;
    info.nPage = static_cast<UINT>(width);
    info.nPos = GetScrollPos();
    m_scrollBar.SetScrollInfo(&info);
}

bool BaseTimelineControl::ClampScroll() {
    const int position = GetScrollPos(), clamped = std::clamp(position, 0, GetMaxScroll());
    if (position != clamped) {
        ScrollTo(clamped);
    }
    return position != clamped;
}

void BaseTimelineControl::SetScrollPos(int x, AtEnd atEnd) {
    int most = GetMaxScroll();
    if (atEnd == AtEnd::GoOn && x > most && CanScrollPastEnd()) {
        m_duration = PixelsToTime(x);
        most = x;
    }
    m_xform.SetTranslate(CDouble128(m_margin - std::clamp(x, 0, most)));
    UpdateScrollBar();
    OnViewChanged();
    Invalidate();
}

void BaseTimelineControl::ScrollTo(int x, AtEnd atEnd) {
    m_following = false;
    SetScrollPos(x, atEnd);
}

void BaseTimelineControl::BeginViewAt(CTPos left) {
    SetScrollPos(GetScrollPos() + TimeToX(left), AtEnd::Stop);
}

void BaseTimelineControl::ScrollToPos(CTPos position) {
    const CTRange visible = GetVisibleRange();
    if (position < visible.GetLeft() || position >= visible.GetRight()) {
        BeginViewAt(position - PixelsToTime(GetWidth() / 2));
    }
}

void BaseTimelineControl::ScrollToCaret() {
    BeginViewAt(GetCaretPos() - PixelsToTime(GetWidth() / 2));
}

void BaseTimelineControl::OnHScroll(UINT code, UINT position, CScrollBar*) {
    const int page = GetWidth();
    switch (code) {
    case SB_LINELEFT:
        return ScrollBy(-LineStep);
    case SB_LINERIGHT:
        return ScrollBy(LineStep, AtEnd::GoOn);
    case SB_PAGELEFT:
        return ScrollBy(-page);
    case SB_PAGERIGHT:
        return ScrollBy(page);
    case SB_THUMBPOSITION:
    case SB_THUMBTRACK:
        return ScrollTo(static_cast<int>(position));
    }
}

void BaseTimelineControl::AutoScrollStep() {
    if (GetHorizontalStep()) {
        ScrollBy(GetHorizontalStep(), GetScrollMode() == 0 ? AtEnd::Stop : AtEnd::GoOn);
    }
}
bool BaseTimelineControl::SetHorizontalStep(int step, int extend) {
    const bool isAtEnd = step < 0 ? GetScrollPos() == 0 : !CanScrollPastEnd() && GetScrollPos() == GetMaxScroll();
    return BaseControl::SetHorizontalStep(isAtEnd ? 0 : step, extend);
}
void BaseTimelineControl::EndAutoScroll() {
    StopAutoScroll();
    ClampScroll();
}

// --- While the film plays --------------------------------------------------------------------------------------------
void BaseTimelineControl::Follow(bool playing) {
    if (playing) {
        SetTimer(FollowTimer, FollowInterval);
        m_following = true;
    } else {
        const bool hasPlayed = KillTimer(FollowTimer);
        GetTimeBox().MovePlayLine(-1);
        if (hasPlayed) {
            ScrollToPos(GetCaretPos());
        }
    }
}

// Turns the page when the film leaves it.
void BaseTimelineControl::OnTimer(UINT_PTR id) {
    const CRenderEngine* const engine = id == FollowTimer ? GetRenderEngine() : nullptr;
    if (engine) {
        const CTPos now = engine->GetTimelineTime();
        const CTRange visible = GetVisibleRange();
        if (m_following && (now < visible.GetLeft() || now >= visible.GetRight()) &&
            GetAppAttributesMgr().GetBool(u"Scroll During Play")) {
            BeginViewAt(engine->GetPlayRate() < 0 ? now - visible.Size() : now);
        }
        GetTimeBox().MovePlayLine(now);
    }
    BaseControl::OnTimer(id);
}

} // namespace TimelineUI
