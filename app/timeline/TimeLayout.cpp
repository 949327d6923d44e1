#include "app/timeline/TimeLayout.h"

#include "app/document/Hints.h"
#include "app/document/KestravaDoc.h"
#include "app/edits/Selected.h"
#include "app/program/MainWindow.h"
#include "app/timeline/TimelineControl.h"
#include "platform/base/Wait.h"
#include "platform/uikit/Fonts.h"
#include "platform/uikit/MouseWheel.h"
#include "platform/windows/DC.h"
#include "platform/windows/Look.h"
#include "ui/controls/RulerUnit.h"
#include "ui/controls/UiHelpers.h"
#include "ui/program/AppAttributesMgr.h"
#include "ui/program/ImageLists.h"

namespace TimelineUI {

using namespace OrvanAV;
using Timeline::CMarker;

namespace {

constexpr COLORREF CaretColour = 0x800000, MarkerColour = 0x008000, RenderedColour = 0xB4D2B4;
constexpr int RenderedHeight = 11;

} // namespace

// --- The caret and the running line ----------------------------------------------------------------------------------
void BaseTimeLayout::SetCaretPos(CTPos position) {
    if (m_playing) {
        MovePlayLine(position);
    } else {
        MoveCaret(position);
    }
}

void BaseTimeLayout::MoveCaret(CTPos position) {
    const int before = GetAxis().TimeToX(m_caret), now = GetAxis().TimeToX(position);
    m_caret = position;
    OnCaretChanged(position);
    InvalidateRect({before, 0, before + 1, GetRect().Height()});
    InvalidateRect({now, 0, now + 1, GetRect().Height()});
}

// At once and without painting: it runs 25 times a second.
void BaseTimeLayout::MovePlayLine(CTPos position) {
    const int x = position >= 0 ? GetAxis().TimeToX(position) : -1;
    if (position >= 0) {
        OnCaretChanged(position);
    }
    if (x != m_playLineX) {
        if (CDC* const dc = GetDC()) {
            DrawPlayLine(*dc);
            m_playLineX = x;
            DrawPlayLine(*dc);
            ReleaseDC(dc);
        }
        m_playLineX = x;
    }
}

void BaseTimeLayout::SetPlaying(bool playing) {
    m_playing = playing;
    if (!playing) {
        MovePlayLine(-1);
        OnCaretChanged(m_caret);
    }
}

void BaseTimeLayout::DrawLine(CDC& dc, int x, COLORREF colour) const {
    if (x < 0 || x >= GetRect().Width()) {
        return;
    }
    const CPen pen(PS_SOLID, 1, colour);
    CPen* const old = dc.SelectObject(&pen);
    dc.MoveTo(x, 0);
    dc.LineTo(x, GetRect().Height());
    dc.SelectObject(old);
}

void BaseTimeLayout::DrawPlayLine(CDC& dc) const {
    if (m_playLineX >= 0) {
        const int mode = dc.SetROP2(R2_XORPEN);
        DrawLine(dc, m_playLineX, 0x808080);
        dc.SetROP2(mode);
    }
}

void BaseTimeLayout::OnDraw(CDC& dc) {
    TimelineLayout::OnDraw(dc);
    DrawOverlay(dc);
    DrawLine(dc, GetAxis().TimeToX(m_caret), CaretColour);
    DrawPlayLine(dc);
}

bool BaseTimeLayout::OnMouseWheel(UINT keys, int delta, CPoint point) {
    if (keys & MK_SHIFT) {
        GetAxis().ScrollBy(GetWheelSteps(delta, -50));
    } else {
        GetAxis().ZoomBy(GetWheelSteps(delta), false, &point.x);
    }
    return true;
}

// --- In the timeline -------------------------------------------------------------------------------------------------
bool TimeLayout::Create(Box* parent) {
    return BaseTimeLayout::Create(parent) && m_ruler.Create(this) && m_toolLayout.Create(this);
}

void TimeLayout::SetRect(const CRect& rect, int rulerHeight, int videoHeight, int gap) {
    BaseTimeLayout::SetRect(rect);
    m_ruler.SetRect({0, 0, rect.Width(), rulerHeight});
    m_toolLayout.SetRect({0, rulerHeight, rect.Width(), rect.Height()}, videoHeight, gap);
}

void TimeLayout::Seek(CTPos position) {
    GetOpenDocument()->Seek(position, false, GetAppAttributesMgr().GetBool(u"Audio During Scrub"));
    SetCaretPos(position);
}

// While the film plays, buttons may follow it a moment later.
void TimeLayout::OnCaretChanged(CTPos position) {
    constexpr DWORD MostOften = 250;
    const bool isSoon = IsFilmPlaying() && GetTickCount() - m_trialsForgotten < MostOften;
    if (!IsPlaying() && !isSoon) {
        ForgetTrials();
        m_trialsForgotten = GetTickCount();
    }
    GetTimeline().ShowTime(FormatTime(position));
}

// What was rendered beforehand is green.
void TimeLayout::DrawRenderedRanges(CDC& dc) const {
    for (const CTRange& range : GetOpenDocument()->GetPrerenderedRanges()) {
        const int left = std::max(GetAxis().TimeToX(range.GetLeft()), 0);
        const int right = std::min(GetAxis().TimeToX(range.GetRight()), GetRect().Width());
        if (left < right) {
            dc.FillSolidRect(left, 0, right - left, RenderedHeight, RenderedColour);
        }
    }
}

// Each marker's name reaches as far as the next marker.
void TimeLayout::DrawOverlay(CDC& dc) {
    DrawRenderedRanges(dc);
    const std::vector<CMarker*> markers = Ruler::GetShownMarkers();
    const auto* const selected = GetSelectedAs<MarkerSelection>();
    CFont* const font = dc.SelectObject(&GetSmallFont());
    dc.SetTextColor(GetSysColor(COLOR_BTNTEXT));
    for (std::size_t i = 0; i < markers.size(); ++i) {
        constexpr int Images[] = {2, 0, 4, 6}; // by kind; the next one is that of a selected marker
        const CMarker& marker = *markers[i];
        const CRect flag = m_ruler.GetFlagRect(marker);
        const int end = i + 1 < markers.size() ? GetAxis().TimeToX(markers[i + 1]->GetPos()) : GetRect().Width();
        if (end < -flag.Width() || flag.left > GetRect().Width()) {
            continue;
        }
        DrawLine(dc, GetAxis().TimeToX(marker.GetPos()), MarkerColour);
        const int image = Images[marker.GetKind()] + (selected && selected->Contains(&marker));
        GetImageLists().GetMarkerIcons().Draw(dc, image, flag.left, flag.top);
        if (CRect text(flag.right + 1, -1, end, GetSmallFont().GetFontHeight()); !text.IsRectEmpty()) {
            dc.DrawText(marker.GetName(), &text, DT_SINGLELINE | DT_NOPREFIX);
        }
    }
    dc.SelectObject(font);
}

void TimeLayout::OnHint(HintObject& hint) {
    switch (hint.GetID()) {
    case Hint_CaretMoved:
        SetCaretPos(GetOpenDocument()->GetCaret());
        break;
    case Hint_NewDocument:
        MoveCaret(GetOpenDocument()->GetCaret());
        break;
    case Hint_FormatChanged:
    case Hint_DisplayMode:
        OnCaretChanged(GetCaretPos());
        m_ruler.Invalidate();
        break;
    case Hint_PreviewFilesChanged:
        InvalidateRect({0, 0, GetRect().Width(), RenderedHeight});
        break;
    case Hint_AfterMarkerChange:
        Invalidate();
        break;
    }
    BaseTimeLayout::OnHint(hint);
}

// With Ctrl through the rows, and with Shift as well from frame to frame.
bool TimeLayout::OnMouseWheel(UINT keys, int delta, CPoint point) {
    if (!(keys & MK_CONTROL)) {
        return BaseTimeLayout::OnMouseWheel(keys, delta, point);
    }
    if (keys & MK_SHIFT) {
        GetOpenDocument()->Seek(-GetWheelSteps(delta), true);
    } else {
        GetTimeline().ScrollSection(m_toolLayout.GetSectionAt(LocalToDescendant(point, m_toolLayout)),
                                    GetWheelSteps(delta, -30));
    }
    return true;
}

} // namespace TimelineUI
