#include "app/storyboard/StoryboardControl.h"

#include "app/edits/Selected.h"
#include "app/storyboard/StoryboardLayout.h"
#include "app/storyboard/Texts.h"
#include "engine/servers/ServerMessages.h"
#include "platform/base/Messages.h"
#include "platform/uikit/MemoryDC.h"
#include "platform/uikit/MouseWheel.h"
#include "platform/uikit/Tip.h"
#include "platform/windows/Accelerators.h"
#include "platform/windows/Input.h"
#include "platform/windows/Look.h"
#include "platform/windows/WinApp.h"

namespace Storyboard {

using namespace OrvanAV;

namespace {

constexpr UINT HorizontalId = 2, VerticalId = 3;
constexpr int WheelStep = 50, AutoScrollMargin = 40;

} // namespace

BEGIN_MESSAGE_MAP(Control, BaseControl)
ON_MESSAGE(WM_SIZE, OnSize)
ON_MESSAGE(WM_PAINT, OnPaint)
ON_MESSAGE(WM_MOUSEWHEEL, OnMouseWheel)
ON_MESSAGE(PosterReady, OnPosterReady)
END_MESSAGE_MAP()

Control::Control() : m_layout(std::make_unique<Layout>(*this)), m_keys(LoadAccelerators(IDR_STORYBOARD_KEYS)) {
    SetRoot(m_layout.get());
}
Control::~Control() {
    DestroyAcceleratorTable(m_keys);
}

bool Control::Create(CWnd* parent, UINT id) {
    if (!BaseControl::Create(parent, id) || !m_horizontal.Create(this, HorizontalId) ||
        !m_vertical.Create(this, VerticalId)) {
        return false;
    }
    ShowWindow(SW_HIDE);
    return true;
}

Timeline::CTrack* Control::GetTrack() const {
    return m_layout->GetTrack();
}
void Control::SetTrack(Timeline::CTrack* track) {
    m_layout->SetTrack(track);
}

bool Control::IsWrapped() const {
    return m_layout->GetGrid().wraps;
}
void Control::SetWrap(bool wrap) {
    GetScrollBar().SetPos(0, true);
    m_layout->SetWrap(wrap);
    Relayout();
}

void Control::OnHint(HintObject& hint) {
    if (GetTrack()) {
        m_layout->OnHint(hint);
    }
}

void Control::Paste(const Selection& copied) {
    m_layout->PasteSelection(copied);
}

std::optional<BaseControl::SelectionMenu> Control::FindSelectionMenu() {
    const auto* const transitions = GetSelectedAs<TransitionSelection>();
    const int index =
        transitions ? m_layout->GetSlots().Find(transitions->GetAt(0)->GetTimeObject()) : m_layout->GetFirstSelected();
    if (index < 0) {
        return std::nullopt;
    }
    const Grid& grid = m_layout->GetGrid();
    const CRect cell = transitions ? grid.GetTransitionRect(index) : grid.GetPictureRect(index);
    return SelectionMenu{transitions ? u"StoryboardTransition" : u"StoryboardClip",
                         cell.CenterPoint() + m_layout->GetChildOffset()};
}

// While something is dragged, Escape calls that off, and no other key may change the film under it.
bool Control::PreTranslateMessage(MSG* message) {
    if (message->message == WM_KEYDOWN && GetCapture() == this) {
        if (message->wParam == VK_ESCAPE) {
            ::ReleaseCapture();
        }
        return true;
    }
    return TranslateAccelerator(AfxGetMainWnd()->m_hWnd, m_keys, message) || BaseControl::PreTranslateMessage(message);
}

// --- Layout and painting ---------------------------------------------------------------------------------------------
void Control::OnSize(UINT, int width, int height) {
    if (width > 0 && height > 0) {
        Relayout();
    }
}

void Control::Relayout() {
    CRect cells;
    GetClientRect(&cells);
    CRect bar = cells;
    if (IsWrapped()) {
        bar.left = cells.right -= GetSystemMetrics(SM_CXVSCROLL);
    } else {
        bar.top = cells.bottom -= GetSystemMetrics(SM_CYHSCROLL);
    }
    GetScrollBar().MoveWindow(bar);
    m_vertical.ShowWindow(IsWrapped() ? SW_SHOWNA : SW_HIDE);
    m_horizontal.ShowWindow(IsWrapped() ? SW_HIDE : SW_SHOWNA);
    m_layout->SetRect(cells);
}

void Control::OnPaint() {
    CPaintDC paint(this);
    if (const CRect dirty = paint.m_ps.rcPaint; !dirty.IsRectEmpty()) {
        OUIMemoryDC dc(paint, dirty);
        PaintBoxes(dc);
        DrawDragImage(dc);
    }
}

LRESULT Control::OnPosterReady(WPARAM record, LPARAM clip) {
    const std::int32_t order = reinterpret_cast<const POSTERNOTIFY*>(record)->id;
    ReplyMessage(0); // the server goes on
    if (m_layout->GetPosters().OnReceived(clip, order)) {
        m_layout->Invalidate();
    }
    return 0;
}

// --- Scrolling -------------------------------------------------------------------------------------------------------
void Control::SetExtent(int extent) {
    GetScrollBar().SetRange(0, std::max(extent, 1));
}

void Control::EnsureVisible(const CRect& unscrolled) {
    CSimpleScrollBar& bar = GetScrollBar();
    const int start = IsWrapped() ? unscrolled.top : unscrolled.left;
    const int end = IsWrapped() ? unscrolled.bottom : unscrolled.right;
    bar.SetPos(std::min(std::max(bar.GetPos(), end - bar.GetPage()), start), true);
}

void Control::AutoScrollTo(CPoint point) {
    AutoScrollToPoint(m_layout->GetRect(), point, IsWrapped() ? 0 : AutoScrollMargin,
                      IsWrapped() ? AutoScrollMargin : 0);
}

void Control::AutoScrollStep() {
    GetScrollBar().SetPos(IsWrapped() ? GetVerticalStep() : GetHorizontalStep(), false, true);
}

void Control::OnHScrollPos(int position, CSimpleScrollBar*) {
    HideTip(); // of the clip that was under the pointer
    m_layout->ScrollTo({position, 0});
}
void Control::OnVScrollPos(int position, CSimpleScrollBar*) {
    HideTip();
    m_layout->ScrollTo({0, position});
}

bool Control::OnMouseWheel(UINT keys, SHORT delta, CPoint screen) {
    BaseControl::OnMouseWheel(keys, delta, screen);
    if (!OUIMouseWheel::Instance().IsHandling()) {
        return false;
    }
    GetScrollBar().SetPos(GetWheelSteps(delta, -WheelStep), false, true);
    return true;
}

} // namespace Storyboard
