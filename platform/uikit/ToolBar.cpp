#include "platform/uikit/ToolBar.h"

#include "platform/uikit/BitmapManager.h"
#include "platform/uikit/FrameWnd.h"
#include "platform/uikit/MemoryDC.h"
#include "platform/uikit/Tip.h"
#include "platform/uikit/Util.h"
#include "platform/windows/Input.h"
#include "platform/windows/Look.h"
#include "platform/windows/Overlay.h"

#include <algorithm>
#include <utility>

IMPLEMENT_DYNCREATE(OUIToolBarButton, CObject)
IMPLEMENT_DYNCREATE(OUITwoPartButton, OUIToolBarButton)
IMPLEMENT_DYNAMIC(OUIToolBar, OUIControlBar)

namespace {

constexpr int Padding = 4; // around a picture, with the edge
constexpr int TextGap = 4;
constexpr int SeparatorLength = 8;
constexpr int GripLength = 8;

// Shows the state of a command on its button.
class ButtonUpdate final : public CCmdUI {
public:
    explicit ButtonUpdate(OUIToolBarButton& button) : m_button(button) { m_nID = button.GetCommand(); }

    void Enable(bool on) override { m_button.SetStyleBit(OUIToolBarButton::Disabled, !on); }
    void SetCheck(int check) override { m_button.SetStyleBit(OUIToolBarButton::Pressed, check != 0); }

private:
    OUIToolBarButton& m_button;
};

} // namespace

// --- Buttons ---------------------------------------------------------------------------------------------------------
void OUIToolBarButton::Init(DWORD style, OUIToolBar* bar, UINT command, const CString& caption) {
    m_style = style;
    m_bar = bar;
    m_command = command;
    m_caption = caption;
    m_caption.Replace(u"&&", u"&"); // as menus write it
}

void OUIToolBarButton::SetCommand(UINT command) {
    m_command = command;
    m_bar->InvalidateRect(&m_rect, false);
}

void OUIToolBarButton::SetStyleBit(Style bit, bool on) {
    const DWORD style = on ? m_style | bit : m_style & ~DWORD{bit};
    if (std::exchange(m_style, style) != style && m_bar->m_hWnd) {
        m_bar->InvalidateRect(&m_rect, false);
    }
}

CSize OUIToolBarButton::GetSize() const {
    CSize size = m_bar->GetBitmapManager().GetSize() + CSize(2 * Padding, 2 * Padding);
    if (m_style & Text) {
        CClientDC dc(nullptr);
        dc.SelectStockObject(DEFAULT_GUI_FONT);
        size.cx += dc.GetTextExtent(m_caption).cx + TextGap;
    }
    size.cx += m_style & DropDown ? ArrowWidth : 0;
    return size;
}

void OUIToolBarButton::Draw(CDC& dc, bool hot, bool down) const {
    const bool pressed = down || m_style & Pressed;
    if (!IsDisabled() && (hot || pressed)) {
        OUIUtil::DrawButtonFrame(dc, m_rect, pressed);
    }
    const CSize picture = m_bar->GetBitmapManager().GetSize();
    DrawImage(dc, m_rect.left + Padding, m_rect.top + (m_rect.Height() - picture.cy) / 2);
    const COLORREF colour = GetSysColor(IsDisabled() ? COLOR_GRAYTEXT : COLOR_BTNTEXT);
    if (m_style & Text) {
        CRect text = m_rect;
        text.left += Padding + picture.cx + TextGap;
        dc.SetTextColor(colour);
        dc.DrawText(m_caption, &text, DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX);
    }
    if (m_style & DropDown) {
        const CPoint tip(m_rect.right - ArrowWidth / 2 - 1, m_rect.CenterPoint().y + 2);
        for (int row = 0; row < 3; ++row) {
            dc.FillSolidRect(tip.x - row, tip.y - row, 2 * row + 1, 1, colour);
        }
    }
}

void OUIToolBarButton::DrawImage(CDC& dc, int x, int y) const {
    const PixelView picture = m_bar->GetBitmapManager().GetPicture(m_command);
    if (picture.bits) {
        dc.DrawPixels(picture, CRect(CPoint(x, y), CSize(picture.width, picture.height)), IsDisabled() ? 112 : 255,
                      IsDisabled());
    }
}

// --- The bar ---------------------------------------------------------------------------------------------------------
BEGIN_MESSAGE_MAP(OUIToolBar, OUIControlBar)
ON_MESSAGE(WM_PAINT, OnPaint)
ON_MESSAGE(WM_MOUSEMOVE, OnMouseMove)
ON_MESSAGE(WM_MOUSELEAVE, OnMouseLeave)
ON_MESSAGE(WM_LBUTTONDOWN, OnLButtonDown)
ON_MESSAGE(WM_LBUTTONDBLCLK, OnLButtonDown)
ON_MESSAGE(WM_LBUTTONUP, OnLButtonUp)
ON_MESSAGE(WM_CAPTURECHANGED, OnCaptureChanged)
END_MESSAGE_MAP()

bool OUIToolBar::Create(CFrameWnd* frame, UINT id, const OUIBitmapManager* pictures) {
    SetFrame(frame);
    m_id = id;
    m_pictures = pictures;
    return CWnd::Create(nullptr, u"", WS_CHILD | WS_CLIPSIBLINGS, CRect(), frame, id);
}

void OUIToolBar::AddButton(int index, std::unique_ptr<OUIToolBarButton> button) {
    m_buttons.insert(index < 0 ? m_buttons.end() : m_buttons.begin() + index, std::move(button));
}

OUIToolBarButton* OUIToolBar::FindButton(UINT command) const {
    const auto found = std::ranges::find_if(
        m_buttons, [=](const auto& button) { return !button->IsSeparator() && button->GetCommand() == command; });
    return found == m_buttons.end() ? nullptr : found->get();
}

void OUIToolBar::SetDocked(bool docked, bool vertical) {
    m_docked = docked;
    m_vertical = vertical;
    Measure();
}

void OUIToolBar::Measure() {
    const int thickness = m_pictures->GetSize().cy + 2 * Padding;
    int place = m_docked ? GripLength : 0;
    int across = thickness;
    for (const auto& button : m_buttons) {
        const CSize size = button->IsSeparator() ? CSize(SeparatorLength, SeparatorLength) : button->GetSize();
        const int length = button->IsHidden() ? 0 : m_vertical ? size.cy : size.cx;
        across = std::max(across, m_vertical ? size.cx : thickness);
        button->m_rect =
            m_vertical ? CRect(0, place, size.cx, place + length) : CRect(place, 0, place + length, thickness);
        place += length;
    }
    m_size = m_vertical ? CSize(across, place) : CSize(place, across);
    Invalidate(false);
}

OUIToolBarButton* OUIToolBar::At(CPoint point) const {
    const auto found = std::ranges::find_if(m_buttons, [=](const auto& button) {
        return !button->IsSeparator() && !button->IsHidden() && button->GetItemRect().PtInRect(point);
    });
    return found == m_buttons.end() ? nullptr : found->get();
}

UINT OUIToolBar::HitTest(CPoint point) const {
    const OUIToolBarButton* const button = At(point);
    return button ? button->GetCommand() : 0;
}

void OUIToolBar::OnIdleUpdateCmdUI(bool disableWithoutHandler) {
    for (const auto& button : m_buttons) {
        if (!button->IsSeparator()) {
            ButtonUpdate(*button).DoUpdate(GetFrame(), disableWithoutHandler);
        }
    }
}

// --- Painting --------------------------------------------------------------------------------------------------------
void OUIToolBar::OnPaint() {
    CPaintDC paint(this);
    OUIMemoryDC dc(paint, paint.m_ps.rcPaint);
    const COLORREF face = GetSysColor(COLOR_3DFACE);
    const COLORREF line = OUIUtil::GetColourShade(face, 0.8);
    dc.FillSolidRect(&paint.m_ps.rcPaint, face);
    dc.SelectStockObject(DEFAULT_GUI_FONT);
    dc.SetBkMode(TRANSPARENT);
    if (m_docked) {
        const int length = (m_vertical ? m_size.cx : m_size.cy) - 8;
        for (int dot = 0; dot < length; dot += 3) {
            const CPoint at = m_vertical ? CPoint(4 + dot, 3) : CPoint(3, 4 + dot);
            dc.FillSolidRect(at.x, at.y, 2, 2, OUIUtil::GetColourShade(face, 0.65));
        }
    }
    for (const auto& button : m_buttons) {
        const CRect& rect = button->GetItemRect();
        if (button->IsHidden()) {
            continue;
        }
        if (!button->IsSeparator()) {
            button->Draw(dc, button.get() == m_hot, button.get() == m_down && m_hot == m_down);
        } else if (m_vertical) {
            dc.FillSolidRect(3, rect.CenterPoint().y, m_size.cx - 6, 1, line);
        } else {
            dc.FillSolidRect(rect.CenterPoint().x, 3, 1, m_size.cy - 6, line);
        }
    }
}

// --- Mouse -----------------------------------------------------------------------------------------------------------
void OUIToolBar::SetHot(OUIToolBarButton* button) {
    if (std::exchange(m_hot, button) == button) {
        return;
    }
    CString text;
    if (button) {
        text.LoadStringW(button->GetCommand());
        text.Replace(u"&&", u"&");
    }
    ShowTipSoon(TipOf(text));
    ShowPrompt(*this, PromptOf(text));
    Invalidate(false);
}

void OUIToolBar::ShowOutline(const CRect& screen) {
    for (const CRect& frame : {screen, std::exchange(m_outline, screen)}) {
        if (!frame.IsRectEmpty()) {
            InvertScreenFrame(frame, 2);
        }
    }
}

void OUIToolBar::OnMouseMove(UINT, CPoint point) {
    TrackMouseLeave();
    if (m_dragging) {
        ClientToScreen(&point);
        const bool docks = dynamic_cast<OUIFrameWnd&>(*GetFrame()).DragControlBar(*this, point, m_grip);
        ShowOutline(docks ? CRect() : CRect(CPoint() + (point - m_grip), m_size));
        return;
    }
    OUIToolBarButton* const button = At(point);
    SetHot(m_down && button != m_down ? nullptr : button);
}

void OUIToolBar::OnMouseLeave() {
    SetHot(nullptr);
}

void OUIToolBar::OnLButtonDown(UINT, CPoint point) {
    HideTip();
    OUIToolBarButton* const button = At(point);
    if (m_docked && (m_vertical ? point.y : point.x) < GripLength) {
        m_dragging = true;
        m_grip = point;
        SetCapture();
    } else if (button && !button->IsDisabled()) {
        TrackMouseLeave(); // no move need have come before: a dialog may just have closed over it
        m_hot = m_down = button;
        m_downPart = button->GetPart(point);
        Invalidate(false);
        SetCapture();
    }
}

void OUIToolBar::OnLButtonUp(UINT, CPoint point) {
    const OUIToolBarButton* const button = m_down;
    const int part = m_downPart;
    const CRect outline = m_outline;
    ReleaseCapture();
    if (!outline.IsRectEmpty()) {
        dynamic_cast<OUIFrameWnd&>(*GetFrame()).FloatControlBar(*this, outline.TopLeft());
    } else if (button && At(point) == button) {
        GetFrame()->SendMessage(WM_COMMAND, MakeLong(static_cast<int>(button->GetCommand()), part));
    }
}

void OUIToolBar::OnCaptureChanged(CWnd*) {
    m_dragging = false;
    ShowOutline({});
    m_down = nullptr;
    Invalidate(false);
}
