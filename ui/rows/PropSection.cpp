#include "ui/rows/PropSection.h"

#include "platform/uikit/Fonts.h"
#include "platform/uikit/MemoryDC.h"
#include "platform/uikit/Tip.h"
#include "platform/windows/Arrow.h"
#include "platform/windows/Look.h"
#include "ui/program/AppAttributesMgr.h"
#include "ui/program/Program.h"

#include <utility>

namespace {

constexpr UINT HeaderTips = 649;
constexpr int BodyIndent = 10;
constexpr int SpaceAbove = 4; // sets a heading off from the rows before it

} // namespace

BEGIN_MESSAGE_MAP(CSectionHeader, CWnd)
ON_MESSAGE(WM_PAINT, OnPaint)
ON_MESSAGE(WM_LBUTTONDOWN, OnLButtonDown)
ON_MESSAGE(WM_MOUSEMOVE, OnMouseMove)
ON_MESSAGE(WM_MOUSELEAVE, OnMouseLeave)
ON_MESSAGE(WM_SETFOCUS, OnFocusChanged)
ON_MESSAGE(WM_KILLFOCUS, OnFocusChanged)
END_MESSAGE_MAP()

CSectionHeader::CSectionHeader(const CString& title, std::function<void()> onClick)
    : m_title(title), m_onClick(std::move(onClick)) {
    SetSizes({60, SpaceAbove + RowHeight}, {SizeLimits::Unlimited, SpaceAbove + RowHeight});
    SetHidden(title.IsEmpty());
}

void CSectionHeader::SetTitle(const CString& title) {
    m_title = title;
    SetHidden(title.IsEmpty());
    if (m_hWnd) {
        SetWindowText(title);
        Invalidate(false);
    }
}

void CSectionHeader::SetCollapsed(bool collapsed) {
    m_collapsed = collapsed;
    if (m_hWnd) {
        Invalidate(false);
    }
}

bool CSectionHeader::CreateWnd(int id, CWnd* parent) {
    const DWORD style = ChildStyle | (m_onClick ? WS_TABSTOP : 0);
    return Create(AfxRegisterWndClass(CS_HREDRAW), m_title, style, {}, parent, static_cast<UINT>(id));
}

bool CSectionHeader::PreTranslateMessage(MSG* message) {
    const bool arrow = message->message == WM_KEYDOWN && message->wParam == WPARAM(m_collapsed ? VK_RIGHT : VK_LEFT);
    if (m_onClick && (arrow || IsActivationKey(*message))) {
        m_onClick();
        return true;
    }
    return false;
}

void CSectionHeader::OnPaint() {
    CPaintDC paint(this);
    CRect rect;
    GetClientRect(&rect);
    OUIMemoryDC dc(paint, rect);
    dc.FillSolidRect(&rect, GetSysColor(COLOR_3DFACE));
    rect.top += SpaceAbove;
    const bool marked = m_hot || GetFocus() == this;
    const COLORREF ink = GetSysColor(marked ? COLOR_HIGHLIGHT : COLOR_BTNTEXT);
    const int middle = rect.CenterPoint().y;
    if (m_onClick) {
        DrawArrow(dc, {rect.left + 4, middle}, m_collapsed ? ArrowTo::Right : ArrowTo::Bottom);
        rect.left += BodyIndent;
    }
    OCBoldGuiFont& font = OCBoldGuiFont::Instance();
    dc.SelectObject(&font);
    dc.SetBkMode(TRANSPARENT);
    dc.SetTextColor(ink);
    dc.DrawText(m_title, &rect, DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX | DT_END_ELLIPSIS);
    rect.left += font.GetTextSize(m_title).cx + 6;
    dc.FillSolidRect(rect.left, middle, std::max(rect.Width(), 0), 1, marked ? ink : GetSysColor(COLOR_3DSHADOW));
}

void CSectionHeader::OnLButtonDown(UINT, CPoint) {
    if (m_onClick) {
        m_onClick();
    }
}

void CSectionHeader::OnMouseMove(UINT, CPoint) {
    TrackMouseLeave();
    SetHot(m_onClick != nullptr);
}

void CSectionHeader::SetHot(bool hot) {
    if (std::exchange(m_hot, hot) != hot) {
        ShowPrompt(*this, hot ? PromptOf(LoadResourceString(HeaderTips)) : CString());
        Invalidate(false);
    }
}

// --- CPropSection ----------------------------------------------------------------------------------------------------
CPropSection::CPropSection(UINT titleId, const CString& key, bool collapsedAtFirst)
    : m_key(key), m_header(
                      titleId ? LoadResourceString(titleId) : CString(),
                      key.IsEmpty() ? std::function<void()>() : [this] { Toggle(); }) {
    CVertContainer::AddItem(m_header);
    CVertContainer::AddItem(m_folding);
    m_folding.AddItem(m_body);
    if (titleId || !key.IsEmpty()) {
        IndentBody();
    }
    if (!key.IsEmpty()) {
        m_folding.SetHidden(GetAppAttributesMgr().GetBool(key, collapsedAtFirst));
        m_header.SetCollapsed(IsCollapsed());
    }
}

void CPropSection::IndentBody() {
    m_body.SetIndent(BodyIndent);
}

void CPropSection::Toggle() {
    if (const CWnd* const focus = CWnd::GetFocus();
        focus && m_header.m_hWnd && m_body.HasCtrlId(static_cast<UINT>(focus->GetDlgCtrlID()))) {
        m_header.SetFocus(); // what is being typed counts, and no key goes to a field that cannot be seen
    }
    m_folding.SetHidden(!IsCollapsed());
    m_header.SetCollapsed(IsCollapsed());
    GetAppAttributesMgr().Set(m_key, IsCollapsed());
    if (m_header.m_hWnd) {
        m_header.GetParent()->SendMessage(WM_SECTION_TOGGLED, 0, reinterpret_cast<LPARAM>(this));
    }
}

const CWnd& CPropSection::GetLastShown() const {
    const CWnd* last = &m_header;
    for (const CWnd* next = last; (next = next->GetNextWindow());) {
        const bool isLabel = dynamic_cast<const CStatic*>(next); // they all have one id
        if (!isLabel && next->IsWindowVisible() && m_body.HasCtrlId(static_cast<UINT>(next->GetDlgCtrlID()))) {
            last = next;
        }
    }
    return *last;
}

SizeLimits CPropSection::Measure() const {
    return m_body.GetSizeLimits().max.cy ? CVertContainer::Measure() : SizeLimits();
}
