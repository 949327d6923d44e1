#include "platform/uikit/TreeList.h"

#include "platform/uikit/Fonts.h"
#include "platform/uikit/MemoryDC.h"
#include "platform/uikit/MouseWheel.h"
#include "platform/uikit/Util.h"
#include "platform/windows/Accelerators.h"
#include "platform/windows/Look.h"

#include <algorithm>

namespace OrvanUiGdi::TreeList {

namespace {

constexpr UINT ScrollBarId = 0xE800;
constexpr int ListIconHeight = 20;

} // namespace

BEGIN_MESSAGE_MAP(Ctrl, BoxWnd)
ON_MESSAGE(WM_PAINT, OnPaint)
ON_MESSAGE(WM_SIZE, OnSize)
ON_MESSAGE(WM_VSCROLL, OnVScroll)
ON_MESSAGE(WM_MOUSEWHEEL, OnMouseWheel)
ON_MESSAGE(WM_SETFOCUS, OnFocusChanged)
ON_MESSAGE(WM_KILLFOCUS, OnFocusChanged)
END_MESSAGE_MAP()

Ctrl::Ctrl() {
    SetRoot(&m_root);
    m_root.AddChild(&m_view);
    AttachRootFolder(std::make_unique<Folder>());
}

Ctrl::~Ctrl() {
    DestroyAcceleratorTable(m_accelerators);
}

bool Ctrl::Create(CWnd* parent, UINT id) {
    return BoxWnd::Create(parent, id) && m_scrollBar.Create(WS_CHILD | SBS_VERT, CRect(), this, ScrollBarId);
}

void Ctrl::SetAccelerators(UINT table) {
    DestroyAcceleratorTable(m_accelerators);
    m_accelerators = LoadAccelerators(table);
}

bool Ctrl::PreTranslateMessage(MSG* message) {
    return (message->hwnd == m_hWnd && m_accelerators && TranslateAccelerator(m_hWnd, m_accelerators, message)) ||
           BoxWnd::PreTranslateMessage(message);
}

void Ctrl::AttachRootFolder(std::unique_ptr<Folder> root) {
    delete m_rootFolder;
    m_rootFolder = root.release();
    m_rootFolder->Create(&m_view);
}

void Ctrl::Clear() {
    m_rootFolder->Clear();
    UpdateLayout();
}

// --- Measures --------------------------------------------------------------------------------------------------------
void Ctrl::InsertColumn(int index, const CString& title, int width) {
    m_columns.insert(m_columns.begin() + index, {title, width});
}

CRect Ctrl::GetColumnRect(int column) const {
    int all = 0, right = 0;
    for (int i = 0; i < GetColumnCount(); ++i) {
        all += m_columns[i].width;
        right = i == column ? all : right;
    }
    right += std::max(0, m_view.GetRect().Width() - all);
    return {column == 0 ? 0 : right - m_columns[column].width, 0, right, 0};
}

void Ctrl::SetGridStyle(bool grid) {
    m_grid = grid;
    UpdateLayout();
}

void Ctrl::SetCellSize(const CSize& size) {
    m_cellSize = size;
    UpdateLayout();
}

CSize Ctrl::GetIconSize() const {
    return m_grid ? m_cellSize : CSize(m_cellSize.cx * ListIconHeight / m_cellSize.cy, ListIconHeight);
}

CSize Ctrl::GetBoxSize() const {
    const int text = OCGuiFont::Instance().GetFontHeight();
    return m_grid ? CSize(m_cellSize.cx + 8, m_cellSize.cy + text + 12) : CSize(0, std::max(text, ListIconHeight) + 6);
}

// --- Layout ----------------------------------------------------------------------------------------------------------
void Ctrl::UpdateLayout() {
    if (!m_hWnd) {
        return;
    }
    CRect client;
    GetClientRect(&client);
    const int header = m_grid ? 0 : OCGuiFont::Instance().GetFontHeight() + 6;
    const int page = std::max(0, client.Height() - header);
    int width = client.Width();
    m_height = m_rootFolder->Layout(*this, 0, 0, width);
    const bool scrolls = m_height > page;
    if (scrolls) {
        width = std::max(0, width - GetSystemMetrics(SM_CXVSCROLL));
        m_height = m_rootFolder->Layout(*this, 0, 0, width);
    }
    m_rootFolder->SetRect({0, 0, width, std::max(m_height, page)}); // what lies below the last row belongs to it
    m_view.SetRect({0, header, width, header + page});

    m_scrollBar.MoveWindow(CRect(width, 0, client.right, client.bottom));
    m_scrollBar.ShowWindow(scrolls ? SW_SHOW : SW_HIDE);
    SCROLLINFO info;
    info.nMax = m_height - 1;
    info.nPage = static_cast<UINT>(page);
    info.nPos = m_position;
    m_scrollBar.SetScrollInfo(&info);
    ScrollTo(m_position);
}

void Ctrl::ScrollTo(int position) {
    m_position = std::max(0, std::min(position, m_height - m_view.GetRect().Height()));
    m_scrollBar.SetScrollPos(m_position);
    m_view.SetChildOffset(0, -m_position);
    Invalidate(false);
    OnVisibleSetChanged();
}

void Ctrl::EnsureVisible(const Item& item) {
    const CRect view = m_view.GetRect();
    const CRect place = item.GetRowRect() + item.GetAncestorOffset(&m_view) + CPoint(0, m_position);
    if (place.top < m_position || place.Height() > view.Height()) { // its top, where all of it has no room
        ScrollTo(place.top);
    } else if (place.bottom > m_position + view.Height()) {
        ScrollTo(std::min(place.top, place.bottom - view.Height())); // of one that is higher, the beginning
    }
}

void Ctrl::OnSize(UINT type, int width, int height) {
    BoxWnd::OnSize(type, width, height);
    UpdateLayout();
}

void Ctrl::OnVScroll(UINT code, UINT position, CScrollBar*) {
    const int page = m_view.GetRect().Height();
    switch (code) {
    case SB_LINEUP:
        return ScrollTo(m_position - ListIconHeight);
    case SB_LINEDOWN:
        return ScrollTo(m_position + ListIconHeight);
    case SB_PAGEUP:
        return ScrollTo(m_position - page);
    case SB_PAGEDOWN:
        return ScrollTo(m_position + page);
    case SB_THUMBTRACK:
    case SB_THUMBPOSITION:
        return ScrollTo(static_cast<int>(position));
    default:
        break;
    }
}

bool Ctrl::OnMouseWheel(UINT, SHORT delta, CPoint) {
    constexpr int step = 60;
    if (OUIMouseWheel::Instance().IsHandling()) {
        ScrollTo(m_position - GetWheelSteps(delta, step));
        FakeMouseMove(); // another cell is under the pointer now
        return true;
    }
    return false;
}

Item* Ctrl::HitTestItems(CPoint client) const {
    const CRect view = m_view.GetRect();
    if (!view.PtInRect(client)) {
        return nullptr;
    }
    auto* const hit = dynamic_cast<Item*>(const_cast<OUI::Box&>(m_view).HitTest(m_view.AncestorToLocal(client)));
    const auto* const folder = dynamic_cast<Folder*>(hit);
    // Of a folder, only its own row is hit; elsewhere there is nothing.
    return folder && !folder->GetRowRect().PtInRect(folder->AncestorToLocal(client)) ? nullptr : hit;
}

int Ctrl::HitTestHeader(CPoint client) const {
    int column = client.y < m_view.GetRect().top ? GetColumnCount() - 1 : -1;
    while (column >= 0 && client.x < GetColumnRect(column).left) {
        --column;
    }
    return column;
}

Folder* Ctrl::HitTestFolders(CPoint client) const {
    CRect window;
    GetClientRect(&window);
    if (!window.PtInRect(client)) {
        return nullptr;
    }
    OUI::Box* box = const_cast<OUI::Box&>(m_view).HitTest(m_view.AncestorToLocal(client));
    while (box && !dynamic_cast<Folder*>(box)) {
        box = box->GetParent();
    }
    return box ? static_cast<Folder*>(box) : m_rootFolder;
}

void Ctrl::SetDropFolder(const Folder* folder) {
    if (folder != m_dropFolder) {
        m_dropFolder = folder;
        Invalidate(false);
    }
}

// --- Painting --------------------------------------------------------------------------------------------------------
COLORREF Ctrl::GetBackgroundColour() const {
    return GetSysColor(COLOR_WINDOW);
}

void Ctrl::OnPaintBackground(CDC& dc, const CRect& rect) {
    dc.FillSolidRect(&rect, GetBackgroundColour());
}

void Ctrl::OnPaint() {
    CPaintDC paint(this);
    OUIMemoryDC dc(paint, paint.m_ps.rcPaint);
    dc.SelectStockObject(DEFAULT_GUI_FONT);
    dc.SetBkMode(TRANSPARENT);
    OnPaintBackground(dc, m_view.GetRect());
    DrawHeader(dc);
    PaintBoxes(dc);
    OnPaintOver(dc);
}

void Ctrl::DrawHeader(CDC& dc) const {
    const int bottom = m_view.GetRect().top;
    if (bottom == 0) {
        return;
    }
    dc.FillSolidRect(0, 0, m_view.GetRect().right, bottom, GetSysColor(COLOR_3DFACE));
    dc.SetTextColor(GetSysColor(COLOR_BTNTEXT));
    for (int column = 0; column < GetColumnCount(); ++column) {
        const CRect place = GetColumnRect(column);
        CRect text(place.left + 6, 0, place.right - 4, bottom);
        dc.DrawText(m_columns[static_cast<std::size_t>(column)].title, &text,
                    DT_SINGLELINE | DT_VCENTER | DT_END_ELLIPSIS | DT_NOPREFIX);
        dc.FillSolidRect(place.right - 1, 3, 1, bottom - 6, GetSysColor(COLOR_3DSHADOW));
    }
    dc.FillSolidRect(0, bottom - 1, m_view.GetRect().right, 1, GetSysColor(COLOR_3DSHADOW));
}

void Ctrl::OnFocusChanged(CWnd*) {
    Default();
    Invalidate(false); // what is selected looks different
}

} // namespace OrvanUiGdi::TreeList
