#include "app/panes/ActionPane.h"

#include "platform/base/Translation.h"
#include "platform/uikit/Fonts.h"
#include "platform/uikit/MemoryDC.h"
#include "platform/uikit/Util.h"
#include "platform/windows/Input.h"
#include "platform/windows/Look.h"
#include "ui/program/Program.h"

#include <utility>

namespace {

constexpr int Margin = 6;

} // namespace

BEGIN_MESSAGE_MAP(ActionPane, OUIFlyout)
ON_MESSAGE(WM_PAINT, OnPaint)
ON_MESSAGE(WM_MOUSEMOVE, OnMouseMove)
ON_MESSAGE(WM_MOUSELEAVE, OnMouseLeave)
ON_MESSAGE(WM_LBUTTONDOWN, OnLButtonDown)
ON_MESSAGE(WM_LBUTTONUP, OnLButtonUp)
END_MESSAGE_MAP()

ActionPane::ActionPane(const char16_t* question, std::vector<Action> actions, UINT pictures, int pictureCount)
    : m_question(question), m_actions(std::move(actions)) {
    m_pictures.Create(pictureCount, pictures);
    int width = m_pictures.GetWidth();
    for (const Action& action : m_actions) {
        width = std::max<int>(width, OCGuiFont::Instance().GetTextSize(LoadResourceString(action.label)).cx);
    }
    const int height = m_pictures.GetHeight() + 2 * OCGuiFont::Instance().GetFontHeight() + 5 * Margin;
    SetSize({2 + static_cast<int>(m_actions.size()) * (width + 2 * Margin), 2 + height});
}

int ActionPane::Choose(CPoint screen, CWnd* owner) {
    m_chosen = -1;
    TrackFlyout(screen.x, screen.y, owner);
    return m_chosen;
}

CRect ActionPane::GetCellRect(int index) const {
    const int width = (GetSize().cx - 2) / static_cast<int>(m_actions.size());
    const int bottom = GetSize().cy - 1 - OCGuiFont::Instance().GetFontHeight() - 2 * Margin;
    return {1 + index * width, 1, 1 + (index + 1) * width, bottom};
}

int ActionPane::HitTest(CPoint point) const {
    for (int i = 0; i < static_cast<int>(m_actions.size()); ++i) {
        if (GetCellRect(i).PtInRect(point)) {
            return i;
        }
    }
    return -1;
}

void ActionPane::Explain(int index) {
    if (std::exchange(m_explained, index) != index) {
        Invalidate(false);
    }
}

void ActionPane::Mark(int index) {
    Explain(index);
    if (std::exchange(m_marked, index) != index) {
        Invalidate(false);
    }
}

// Round the row, past what is not possible.
void ActionPane::MarkNext(int step) {
    const int count = static_cast<int>(m_actions.size());
    int index = m_marked < 0 && step < 0 ? 0 : m_marked;
    for (int tried = 0; tried < count; ++tried) {
        index = (index + step + count) % count;
        if (IsPossible(index)) {
            return Mark(index);
        }
    }
}

void ActionPane::Pick(int index) {
    if (IsPossible(index)) {
        m_chosen = m_actions[static_cast<std::size_t>(index)].id;
        Close();
    }
}

bool ActionPane::PreTranslateMessage(MSG* message) {
    if (message->message == WM_KEYDOWN) {
        switch (message->wParam) {
        case VK_LEFT:
            return MarkNext(-1), true;
        case VK_RIGHT:
        case VK_TAB:
            return MarkNext(1), true;
        case VK_RETURN:
        case VK_SPACE:
            return Pick(m_marked), true;
        }
    }
    return OUIFlyout::PreTranslateMessage(message);
}

void ActionPane::OnMouseMove(UINT, CPoint point) {
    const int index = HitTest(point);
    Mark(IsPossible(index) ? index : -1);
    Explain(index);
    TrackMouseLeave();
}

void ActionPane::OnMouseLeave() {
    Mark(-1);
}

void ActionPane::OnLButtonDown(UINT, CPoint point) {
    m_pressed = HitTest(point);
    Invalidate(false);
}

// Who lets go elsewhere has thought better of it.
void ActionPane::OnLButtonUp(UINT, CPoint point) {
    const int pressed = std::exchange(m_pressed, -1);
    Invalidate(false);
    if (pressed == HitTest(point)) {
        Pick(pressed);
    }
}

void ActionPane::OnPaint() {
    CPaintDC paint(this);
    CRect all;
    GetClientRect(&all);
    OUIMemoryDC dc(paint, all);
    dc.FillSolidRect(&all, GetSysColor(COLOR_WINDOW));
    dc.FrameRect(&all, GetSysColorBrush(COLOR_3DSHADOW));
    dc.SelectObject(&OCGuiFont::Instance());
    dc.SetBkMode(TRANSPARENT);
    for (int i = 0; i < static_cast<int>(m_actions.size()); ++i) {
        const Action& action = m_actions[static_cast<std::size_t>(i)];
        CRect cell = GetCellRect(i);
        if (i == m_marked) {
            CRect frame = cell;
            frame.DeflateRect(1, 1);
            OUIUtil::DrawButtonFrame(dc, frame, i == m_pressed);
        }
        m_pictures.Draw(dc, action.image, cell.CenterPoint().x - m_pictures.GetWidth() / 2, cell.top + Margin,
                        action.isPossible ? OrvanUiGdi::ImageList::Normal : OrvanUiGdi::ImageList::Grey);
        cell.top += m_pictures.GetHeight() + 2 * Margin;
        dc.SetTextColor(GetSysColor(action.isPossible ? COLOR_WINDOWTEXT : COLOR_GRAYTEXT));
        dc.DrawText(LoadResourceString(action.label), &cell, DT_CENTER | DT_SINGLELINE | DT_NOPREFIX);
    }
    CRect line(1, GetCellRect(0).bottom, all.right - 1, all.bottom - 1);
    dc.FillSolidRect(&line, GetSysColor(COLOR_3DFACE));
    dc.SetTextColor(GetSysColor(COLOR_BTNTEXT));
    dc.DrawText(Translated(m_explained < 0 ? m_question : m_actions[static_cast<std::size_t>(m_explained)].hint), &line,
                DT_CENTER | DT_VCENTER | DT_SINGLELINE | DT_NOPREFIX);
}
