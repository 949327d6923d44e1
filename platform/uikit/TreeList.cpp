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

constexpr UINT ScrollBarId = 0xE800, ColumnBarId = 0xE801;
constexpr int ListIconHeight = 20;

int GetScrollTarget(UINT code, UINT position, int from, int page) {
    switch (code) {
    case SB_LINEUP:
        return from - ListIconHeight;
    case SB_LINEDOWN:
        return from + ListIconHeight;
    case SB_PAGEUP:
        return from - page;
    case SB_PAGEDOWN:
        return from + page;
    case SB_THUMBTRACK:
    case SB_THUMBPOSITION:
        return static_cast<int>(position);
    default:
        return from;
    }
}

} // namespace

BEGIN_MESSAGE_MAP(Ctrl, BoxWnd)
ON_MESSAGE(WM_PAINT, OnPaint)
ON_MESSAGE(WM_SIZE, OnSize)
ON_MESSAGE(WM_VSCROLL, OnVScroll)
ON_MESSAGE(WM_HSCROLL, OnHScroll)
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
    return BoxWnd::Create(parent, id) && m_scrollBar.Create(WS_CHILD | SBS_VERT, CRect(), this, ScrollBarId) &&
           m_columnBar.Create(WS_CHILD | SBS_HORZ, CRect(), this, ColumnBarId);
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
    m_left = 0;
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
    right += std::max(0, m_view.GetRect().Width() - all) - m_left;
    return {column == 0 ? -m_left : right - m_columns[column].width, 0, right, 0};
}

int Ctrl::GetColumnsWidth() const {
    int width = 0;
    for (const Column& column : m_columns) {
        width += m_grid ? 0 : column.width;
    }
    return width;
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
    const int columns = GetColumnsWidth(), barHeight = GetSystemMetrics(SM_CYHSCROLL);
    const auto getPage = [&](int width) {
        return std::max(0, client.Height() - header - (columns > width ? barHeight : 0));
    };
    int width = client.Width();
    m_height = m_rootFolder->Layout(*this, 0, 0, std::max(width, columns));
    const bool scrolls = m_height > getPage(width);
    if (scrolls) {
        width = std::max(0, width - GetSystemMetrics(SM_CXVSCROLL));
        m_height = m_rootFolder->Layout(*this, 0, 0, std::max(width, columns));
    }
    const int page = getPage(width);
    // What lies below the last row belongs to it.
    m_rootFolder->SetRect({0, 0, std::max(width, columns), std::max(m_height, page)});
    m_view.SetRect({0, header, width, header + page});

    m_left = std::max(0, std::min(m_left, columns - width));
    SCROLLINFO across;
    across.nMax = columns - 1;
    across.nPage = static_cast<UINT>(width);
    across.nPos = m_left;
    m_columnBar.SetScrollInfo(&across);
    m_columnBar.MoveWindow(CRect(0, header + page, width, header + page + barHeight));
    m_columnBar.ShowWindow(columns > width ? SW_SHOW : SW_HIDE);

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
    m_view.SetChildOffset(-m_left, -m_position);
    Invalidate(false);
    OnVisibleSetChanged();
}

void Ctrl::ScrollColumnsTo(int left) {
    m_left = std::max(0, std::min(left, GetColumnsWidth() - m_view.GetRect().Width()));
    m_columnBar.SetScrollPos(m_left);
    ScrollTo(m_position);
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
    ScrollTo(GetScrollTarget(code, position, m_position, m_view.GetRect().Height()));
}

void Ctrl::OnHScroll(UINT code, UINT position, CScrollBar*) {
    ScrollColumnsTo(GetScrollTarget(code, position, m_left, m_view.GetRect().Width()));
}

bool Ctrl::OnMouseWheel(UINT keys, SHORT delta, CPoint) {
    constexpr int Step = 60;
    if (OUIMouseWheel::Instance().IsHandling()) {
        if (keys & MK_SHIFT) {
            ScrollColumnsTo(m_left - GetWheelSteps(delta, Step));
        } else {
            ScrollTo(m_position - GetWheelSteps(delta, Step));
        }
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
