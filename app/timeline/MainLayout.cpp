#include "app/timeline/MainLayout.h"

#include "app/document/Hints.h"
#include "app/timeline/TimelineControl.h"
#include "platform/windows/DC.h"
#include "platform/windows/Input.h"
#include "platform/windows/Look.h"
#include "ui/program/AppAttributesMgr.h"

namespace TimelineUI {

namespace {

constexpr int LeastHeaders = 180, LeastAxis = 30, LeastSection = 30;
constexpr int SoundInSight = 72; // a track, as it comes
constexpr auto WidthSetting = u"Headers Splitter";

} // namespace

MainLayout::MainLayout() : m_headersWidth(GetAppAttributesMgr().GetInt(WidthSetting)) {}
MainLayout::~MainLayout() {
    GetAppAttributesMgr().Set(WidthSetting, m_headersWidth);
}

void MainLayout::CreateChildren() {
    m_videoHeaders.Create(this);
    m_audioHeaders.Create(this);
    m_timeLayout.Create(this);
    m_timeDisplay.Create(this);
}

Control& MainLayout::GetTimeline() const {
    return static_cast<Control&>(*GetWnd());
}

// The pictures get what their rows need, but never more than leaves the sound its own rows or a little of them.
void MainLayout::SetRect(const CRect& rect) {
    Layout::SetRect(rect);
    const int width = rect.Width(), bottom = rect.Height() - FooterHeight, space = bottom - RulerHeight;
    m_headersWidth = std::min(std::max(m_headersWidth, LeastHeaders), width - LeastAxis);
    const int videoRows = GetTimeline().GetSectionHeight(Section::Video),
              audioRows = GetTimeline().GetSectionHeight(Section::Audio);
    if (space >= videoRows + audioRows + Border) {
        SetSectionScroll(Section::Video, 0);
        SetSectionScroll(Section::Audio, 0);
    }
    m_videoHeight = std::min(videoRows, std::max(space - audioRows - Border, m_wantedVideoHeight));
    // Whoever moves the border may hide all sound but a little; more tracks of pictures may not.
    const int leastSound = m_wantedVideoHeight == AllRows ? std::min({SoundInSight, audioRows, space / 2}) : 0;
    m_videoHeight = std::min(std::max(m_videoHeight, LeastSection), space - std::max(leastSound, LeastSection));

    const int divider = RulerHeight + m_videoHeight;
    m_timeDisplay.SetRect({0, 0, m_headersWidth, RulerHeight});
    m_videoHeaders.SetRect({0, RulerHeight, m_headersWidth, divider});
    m_audioHeaders.SetRect({0, divider + Border, m_headersWidth, bottom});
    m_timeLayout.SetRect({m_headersWidth + Border, 0, width, bottom}, RulerHeight, m_videoHeight, Border);
}

CRect MainLayout::GetSectionRect(Section section) const {
    const CRect& headers = (section == Section::Audio ? m_audioHeaders : m_videoHeaders).GetRect();
    return {m_timeLayout.GetRect().left, headers.top, m_timeLayout.GetRect().right, headers.bottom};
}

void MainLayout::SetSectionScroll(Section section, int y) {
    GetHeaders(section).SetChildOffset(0, -y);
    m_timeLayout.GetToolLayout().GetStrips(section).SetChildOffset(0, -y);
}

void MainLayout::OnHint(HintObject& hint) {
    if (hint.GetID() == Hint_NewDocument) {
        m_wantedVideoHeight = AllRows;
    }
    Layout::OnHint(hint);
}

void MainLayout::OnDraw(CDC& dc) {
    const int width = GetRect().Width(), height = GetRect().Height();
    const CRect splitter(m_headersWidth, 0, m_headersWidth + Border, height);
    dc.FillSolidRect(0, 0, width, height, GetSysColor(COLOR_BTNFACE));
    dc.Draw3dRect(&splitter, GetSysColor(COLOR_BTNHIGHLIGHT), GetSysColor(COLOR_BTNSHADOW));
    dc.FillSolidRect(0, RulerHeight + m_videoHeight, width, Border, GetSysColor(COLOR_3DDKSHADOW));
    dc.FillSolidRect(0, height - FooterHeight, m_headersWidth, 1, GetSysColor(COLOR_BTNSHADOW));
    Layout::OnDraw(dc);
}

// --- The borders -----------------------------------------------------------------------------------------------------
MainLayout::Drag MainLayout::GetBorderAt(CPoint point) const {
    const auto isOn = [](int position, int border) { return position >= border && position < border + Border; };
    return isOn(point.x, m_headersWidth)                ? Drag::HeadersWidth
           : isOn(point.y, RulerHeight + m_videoHeight) ? Drag::VideoHeight
                                                        : Drag::None;
}

OUI::Box* MainLayout::HitTest(CPoint point) {
    return GetBorderAt(point) != Drag::None ? this : Layout::HitTest(point);
}

void MainLayout::OnLButtonDown(UINT, CPoint point) {
    m_drag = GetBorderAt(point);
    if (m_drag != Drag::None) {
        SetCapture();
    }
}

void MainLayout::OnMouseMove(UINT, CPoint point) {
    if (m_drag != Drag::None) {
        (m_drag == Drag::HeadersWidth ? m_headersWidth : m_wantedVideoHeight) =
            m_drag == Drag::HeadersWidth ? point.x : point.y - RulerHeight;
        GetTimeline().Relayout();
    }
}

void MainLayout::OnLButtonUp(UINT, CPoint) {
    ReleaseCapture();
    m_drag = Drag::None;
}

HCURSOR MainLayout::GetCursorAndHint(CPoint point, CString&) {
    switch (m_drag == Drag::None ? GetBorderAt(point) : m_drag) {
    case Drag::HeadersWidth:
        return LoadCursorW(IDC_SIZEWE);
    case Drag::VideoHeight:
        return LoadCursorW(IDC_SIZENS);
    default:
        return nullptr;
    }
}

} // namespace TimelineUI
