#include "app/clipdialogs/TrimmerDlg.h"

#include "app/clipdialogs/SourceTimelineControl.h"
#include "app/clipdialogs/Texts.h"
#include "app/timeline/tools/Texts.h"
#include "platform/windows/DC.h"
#include "platform/windows/Input.h"
#include "platform/windows/Look.h"
#include "ui/program/Ids.h"
#include "ui/program/Program.h"

using namespace OrvanAV;

namespace {

enum Command : UINT { SetInPoint = 500, SetOutPoint, PlayTrimmed };
constexpr int HandleWidth = 10;

} // namespace

// Over the tracks: dims what is left out, and has a handle at each end of the rest.
class CTrimmerDlg::TrimmerLayout : public OUI::Box {
public:
    explicit TrimmerLayout(CTrimmerDlg& dialog) : m_dialog(dialog) {}

private:
    enum Zone { None, In, Out };

    int TimeToX(CTPos position) const { return m_dialog.GetControl().TimeToX(position); }
    CTPos XToTime(int x) const { return m_dialog.GetControl().XToTime(x); }

    CRect GetHandle(Zone zone) const {
        const CTRange& range = m_dialog.m_range;
        const int left = zone == In ? TimeToX(range.GetLeft()) - HandleWidth : TimeToX(range.GetRight());
        return {left, 1, left + HandleWidth, GetRect().Height() - 2};
    }
    Zone FindZone(CPoint point) const {
        const auto hits = [&](Zone zone) {
            return point.x >= GetHandle(zone).left && point.x <= GetHandle(zone).right;
        };
        return hits(Out) ? Out : hits(In) ? In : None;
    }

    void OnDraw(CDC& dc) override {
        constexpr BYTE Grey[] = {192, 192, 192, 192};
        const PixelView veil{.bits = Grey, .width = 1, .height = 1, .hasAlpha = true};
        const CTRange all = m_dialog.GetSourceRange();
        const CRect before(TimeToX(all.GetLeft()), 0, GetHandle(In).right, GetRect().Height());
        const CRect after(GetHandle(Out).left, 0, TimeToX(all.GetRight()), GetRect().Height());
        dc.DrawPixels(veil, before & GetLocalRect());
        dc.DrawPixels(veil, after & GetLocalRect());
        for (const Zone zone : {In, Out}) {
            const CRect handle = GetHandle(zone);
            dc.FillSolidRect(&handle, GetSysColor(COLOR_HIGHLIGHT));
            for (const int x : {-2, 1}) { // the grip
                dc.FillSolidRect(handle.CenterPoint().x + x, handle.CenterPoint().y - 8, 1, 16, RGB(255, 255, 255));
            }
        }
    }

    HCURSOR GetCursorAndHint(CPoint point, CString& hint) override {
        const Zone zone = IsCaptured() ? m_dragged : FindZone(point);
        if (zone == None) {
            return nullptr;
        }
        hint = LoadResourceString(zone == In ? Text_DragInPoint : Text_DragOutPoint);
        return LoadCursorW(zone == In ? TimelineUI::Cursor_In : TimelineUI::Cursor_Out);
    }

    void OnLButtonDown(UINT keys, CPoint point) override {
        m_dragged = FindZone(point);
        m_grabbed = XToTime(point.x);
        m_before = m_dialog.m_range;
        SetCapture();
        OnMouseMove(keys, point);
    }

    // Beside the handles it is the caret that follows.
    void OnMouseMove(UINT, CPoint point) override {
        if (!IsCaptured()) {
            return;
        }
        const CTDur by = XToTime(point.x) - m_grabbed;
        const CTRange all = m_dialog.GetSourceRange();
        CTRange range = m_before;
        if (m_dragged == In) {
            range.SetLeft(std::clamp(range.GetLeft() + by, all.GetLeft(), range.GetRight()));
        } else if (m_dragged == Out) {
            range.SetRight(std::clamp(range.GetRight() + by, range.GetLeft(), all.GetRight()));
        }
        m_dialog.SetRange(range);
        if (m_dragged == None || !m_dialog.GetRenderEngine()->IsPlaying()) {
            m_dialog.OnCaretDragged(m_dragged == In    ? range.GetLeft()
                                    : m_dragged == Out ? range.GetRight()
                                                       : m_grabbed + by);
        }
    }

    void OnLButtonUp(UINT, CPoint) override { ReleaseCapture(); }
    void OnCaptureLost() override { m_dialog.SetRange(m_before); }

    CTrimmerDlg& m_dialog;
    Zone m_dragged = None;
    CTPos m_grabbed;
    CTRange m_before;
};

BEGIN_MESSAGE_MAP(CTrimmerDlg, CSourceTimelineDlg)
ON_COMMAND_RANGE(SetInPoint, SetOutPoint, OnSetPoint)
ON_COMMAND(PlayTrimmed, OnPlayTrimmed)
END_MESSAGE_MAP()

CTrimmerDlg::CTrimmerDlg(const CString& path, const CTRange& range, bool useProjectFrameRate, CWnd* parent)
    : CSourceTimelineDlg(path, IDD_TRIMMER, useProjectFrameRate, parent), m_range(range) {
    const CTPos end = GetSourceRange().GetRight();
    if (m_range.IsEmpty() || m_range.GetRight() > end) {
        m_range.SetRight(end);
    }
    if (m_range.GetLeft() > end || m_range.GetLeft() < 0) {
        m_range.SetLeft(0);
    }
}

std::unique_ptr<CSourceTimelineControl> CTrimmerDlg::CreateTimelineControl() {
    std::unique_ptr<CSourceTimelineControl> control = CSourceTimelineDlg::CreateTimelineControl();
    control->SetOverlay(std::make_unique<TrimmerLayout>(*this), HandleWidth + 2);
    return control;
}

void CTrimmerDlg::PopulateButtonBar(OUIHotButtonBar& bar) {
    constexpr int AfterPause = 4;
    AddButton(bar, PlayTrimmed, Text_PlayTrimmed, IDB_PLAY_TRIMMED, AfterPause);
}

void CTrimmerDlg::AddOwnButtons(OUIHotButtonBar& bar) {
    bar.AddSeparator();
    AddButton(bar, SetInPoint, Text_SetInPoint, ID_EDIT_SET_START);
    AddButton(bar, SetOutPoint, Text_SetOutPoint, ID_EDIT_SET_END);
}

bool CTrimmerDlg::OnInitDialog() {
    CSourceTimelineDlg::OnInitDialog();
    Seek(m_range.GetLeft());
    SetRange(m_range);
    return true;
}

// The keys that do the same in the timeline.
bool CTrimmerDlg::PreTranslateMessage(MSG* message) {
    if (message->message == WM_KEYDOWN && (message->wParam == 'I' || message->wParam == 'O')) {
        OnSetPoint(message->wParam == 'I' ? SetInPoint : SetOutPoint);
        return true;
    }
    return CSourceTimelineDlg::PreTranslateMessage(message);
}

void CTrimmerDlg::SetRange(const CTRange& range) {
    m_range = range;
    GetDlgItem(IDOK)->EnableWindow(!range.IsEmpty());
    GetControl().Invalidate(false);
}

void CTrimmerDlg::OnSetPoint(UINT command) {
    CTRange range = m_range;
    if (command == SetInPoint) {
        range.SetLeft(GetCurrentPosition());
    } else {
        range.SetRight(GetCurrentPosition());
    }
    if (range.GetLeft() < range.GetRight()) {
        SetRange(range);
    }
}
