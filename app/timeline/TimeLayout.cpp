#include "app/timeline/TimeLayout.h"

#include "app/document/KestravaDoc.h"
#include "app/shell/AppAttributesMgr.h"
#include "app/shell/ImageLists.h"
#include "app/shell/KestravaView.h"
#include "app/timeline/TimelineControl.h"
#include "platform/windows/DC.h"
#include "platform/windows/Look.h"

namespace TimelineUI {

using namespace OrvanAV;
using Timeline::CMarker;

namespace {

constexpr COLORREF caretColour = 0x800000, markerColour = 0x008000;

} // namespace

// --- The caret and the running line ----------------------------------------------------------------------------------
void BaseTimeLayout::SetCaretPos(CTPos position) {
    m_playing ? MovePlayLine(position) : MoveCaret(position);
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
    CPen pen(PS_SOLID, 1, colour);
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
    DrawLine(dc, GetAxis().TimeToX(m_caret), caretColour);
    DrawPlayLine(dc);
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
    GetOpenDocument()->Seek(position, false, GetAppAttributesMgr().GetBool(u"Audio During Scrub", true));
    SetCaretPos(position);
}

void TimeLayout::OnCaretChanged(CTPos position) {
    GetTimeline().ShowTime(GetKestravaView()->FormatTime(position));
}

// Each marker's name reaches as far as the next marker.
void TimeLayout::DrawOverlay(CDC& dc) {
    const Timeline::CMarkers& markers = GetOpenDocument()->GetMarkers();
    Timeline::MarkerSet sorted;
    sorted.Assign(markers);
    const auto* const selected = dynamic_cast<const MarkerSelection*>(GetKestravaView()->GetSelection());
    const auto& icons = GetImageLists().GetMarkerIcons();
    int end = GetRect().Width();
    std::vector<CMarker*> shown;
    std::ranges::copy_if(sorted, std::back_inserter(shown),
                         [&](const CMarker* marker) { return !marker->IsFixedKind() || markers.HasSelection(); });
    for (auto marker = shown.rbegin(); marker != shown.rend(); ++marker) {
        constexpr int images[] = {2, 0, 4, 6}; // by kind; the next one is that of a selected marker
        const int x = GetAxis().TimeToX((*marker)->GetPos());
        const CRect flag = m_ruler.GetFlagRect(**marker);
        DrawLine(dc, x, markerColour);
        icons.Draw(dc, images[(*marker)->GetKind()] + (selected && selected->Contains(*marker)), flag.left, flag.top);
        if (!(*marker)->GetName().IsEmpty() && flag.right + 1 < end) {
            CRect text(flag.right + 1, 0, end, flag.bottom + 2);
            dc.SetTextColor(GetSysColor(COLOR_BTNTEXT));
            dc.DrawText((*marker)->GetName(), &text, DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX);
        }
        end = x;
    }
}

void TimeLayout::OnHint(HintObject& hint) {
    switch (hint.GetID()) {
    case Hint_CaretMoved:
        SetCaretPos(GetOpenDocument()->GetCaret());
        break;
    case Hint_FormatChanged:
    case Hint_DisplayMode:
        OnCaretChanged(GetCaretPos());
        m_ruler.Invalidate();
        break;
    case Hint_SelectionChanged:
    case Hint_AfterMarkerChange:
    case Hint_AfterChange: // an end of the film, where unset marks stand, may have moved
        Invalidate();
        break;
    }
    BaseTimeLayout::OnHint(hint);
}

// Zooms; with Shift along the time, with Ctrl through the rows, with both from frame to frame.
bool TimeLayout::OnMouseWheel(UINT keys, int delta, CPoint point) {
    const int notches = delta / WHEEL_DELTA;
    const bool shift = keys & MK_SHIFT, control = keys & MK_CONTROL;
    if (control && shift) {
        GetOpenDocument()->Seek(-notches, true);
    } else if (control) {
        GetTimeline().ScrollSection(m_toolLayout.IsAudioAt(point + -m_toolLayout.GetRect().TopLeft()), notches * -30);
    } else if (shift) {
        GetTimeline().SetScrollPos(notches * -50, false, true, true);
    } else {
        GetTimeline().ZoomBy(notches, false, &point.x);
    }
    return true;
}

} // namespace TimelineUI
