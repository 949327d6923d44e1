#include "platform/uikit/TreeListItems.h"

#include "platform/uikit/Fonts.h"
#include "platform/uikit/TreeList.h"
#include "platform/uikit/Util.h"
#include "platform/windows/Arrow.h"
#include "platform/windows/DC.h"
#include "platform/windows/Look.h"

#include <QtCore/QCollator>

#include <algorithm>
#include <ranges>

namespace OrvanUiGdi::TreeList {

namespace {

constexpr int Indent = 10;
constexpr int Gap = 4; // around pictures and names

int GetRowHeight() {
    return OCGuiFont::Instance().GetFontHeight() + 6;
}

// The text in the colour that goes with what is behind it, which is drawn too.
void DrawLabel(CDC& dc, const CString& text, CRect rect, UINT format, bool selected, bool focused) {
    if (selected) {
        constexpr COLORREF WithoutKeyboard = RGB(108, 106, 114);
        dc.FillSolidRect(&rect, focused ? GetSysColor(COLOR_HIGHLIGHT) : WithoutKeyboard);
    }
    dc.SetTextColor(GetSysColor(selected ? COLOR_HIGHLIGHTTEXT : COLOR_WINDOWTEXT));
    rect.DeflateRect(Gap / 2, format & DT_WORDBREAK ? Gap / 2 : 0);
    dc.DrawText(text, &rect, format | DT_NOPREFIX | (format & DT_WORDBREAK ? 0 : DT_SINGLELINE | DT_VCENTER));
}

} // namespace

// --- Item ------------------------------------------------------------------------------------------------------------
bool Item::IsInside(const Folder& folder) const {
    const Folder* above = m_folder;
    while (above && above != &folder) {
        above = above->m_folder;
    }
    return above != nullptr;
}

void Item::SetSelected(bool selected) {
    if (selected != m_selected) {
        m_selected = selected;
        Invalidate();
    }
}

Ctrl& Item::GetCtrl() const {
    return static_cast<Ctrl&>(*GetWnd());
}

bool Item::CanMove() const {
    return m_folder && m_folder->CanDropItems();
}

template<class T, class GetText>
static void SortByText(std::vector<T>& items, GetText getText) {
    QCollator order(QLocale(QLocale::English)); // without a language it does not know numbers
    order.setNumericMode(true);
    order.setCaseSensitivity(Qt::CaseInsensitive);
    std::ranges::stable_sort(items, [&](const T& a, const T& b) {
        const CString first = getText(*a), second = getText(*b);
        return order.compare(QStringView(first.GetString(), first.GetLength()),
                             QStringView(second.GetString(), second.GetLength())) < 0;
    });
}

void SortByLabel(Items& items) {
    SortByText(items, [](const Item& item) { return item.GetLabel(); });
}

// Names that a Mac has written have accents as letters of their own.
CString ForSearch(const CString& text) {
    const QString composed = QString(reinterpret_cast<const QChar*>(text.GetString()), text.GetLength())
                                 .normalized(QString::NormalizationForm_C);
    return CString(reinterpret_cast<const char16_t*>(composed.utf16())).MakeLower();
}

// --- Cell ------------------------------------------------------------------------------------------------------------
CRect Cell::GetIconRect() const {
    const CSize size = GetCtrl().GetIconSize();
    const CRect local = GetLocalRect();
    const int left = GetCtrl().IsGridStyle() ? (local.Width() - size.cx) / 2 : Gap;
    return CRect(CPoint(left, GetCtrl().IsGridStyle() ? Gap : (local.Height() - size.cy) / 2), size);
}

int Cell::CountNameLines(const Ctrl& ctrl, int width) const {
    if (!ctrl.WrapsNames()) {
        return 1;
    }
    constexpr int Most = 3;
    CClientDC dc(nullptr);
    dc.SelectObject(&OCGuiFont::Instance());
    const CString name = GetText(0);
    CRect needed(0, 0, width - 2 * Gap, 0);
    const int height = dc.DrawText(name, &needed, DT_CALCRECT | DT_WORDBREAK | DT_NOPREFIX);
    return std::clamp(height / static_cast<int>(dc.GetTextExtent(name).cy), 1, Most);
}

CRect Cell::GetLabelRect() const {
    const CRect local = GetLocalRect();
    const CRect icon = GetIconRect();
    if (GetCtrl().IsGridStyle()) {
        const int lines = CountNameLines(GetCtrl(), local.Width());
        const int top = icon.bottom + Gap / 2;
        return {Gap / 2, top, local.right - Gap / 2, top + lines * OCGuiFont::Instance().GetFontHeight() + Gap};
    }
    return {icon.right + Gap, 0, GetCtrl().GetColumnRect(0).right - GetAncestorOffset().x, local.bottom};
}

void Cell::OnDraw(CDC& dc) {
    const Ctrl& ctrl = GetCtrl();
    const bool focused = CWnd::GetFocus() == &ctrl;
    CRect icon = GetIconRect();
    DrawIcon(dc, icon);
    if (IsSelected()) {
        const CBrush frame(GetSysColor(focused ? COLOR_HIGHLIGHT : COLOR_3DSHADOW));
        for (int i = 0; i < 2; ++i) {
            icon.InflateRect(1, 1);
            dc.FrameRect(&icon, &frame);
        }
    }
    // The names of a camera's files differ at their ends. What has a "/" would be shortened like a path.
    const CString label = GetText(0);
    const UINT format =
        CountNameLines(ctrl, GetLocalRect().Width()) > 1
            ? DT_CENTER | DT_WORDBREAK | DT_END_ELLIPSIS
            : (ctrl.IsGridStyle() ? DT_CENTER : DT_LEFT) | (label.Find(u"/") < 0 ? DT_PATH_ELLIPSIS : DT_END_ELLIPSIS);
    DrawLabel(dc, label, GetLabelRect(), format, IsSelected(), focused);
    if (!ctrl.IsGridStyle()) {
        for (int column = 1; column < ctrl.GetColumnCount(); ++column) {
            const CRect place = ctrl.GetColumnRect(column) + CPoint(-GetAncestorOffset().x, 0);
            DrawLabel(dc, GetText(column), {place.left, 0, place.right, GetLocalRect().bottom}, DT_END_ELLIPSIS, false,
                      false);
        }
    }
}

// --- Folder ----------------------------------------------------------------------------------------------------------
namespace {

template<class T>
void Collect(const Folder& folder, bool onlyShown, std::vector<T*>& all) {
    if (onlyShown && folder.IsCollapsed() && folder.GetParentFolder()) {
        return;
    }
    const auto isWanted = [onlyShown](const Item* item) { return !onlyShown || !item->IsFilteredOut(); };
    for (Folder* inside : folder.GetFolders() | std::views::filter(isWanted)) {
        if constexpr (std::derived_from<Folder, T>) {
            all.push_back(inside);
        }
        Collect(*inside, onlyShown, all);
    }
    if constexpr (std::derived_from<Cell, T>) {
        std::ranges::copy_if(folder.GetCells(), std::back_inserter(all), isWanted);
    }
}

template<class T>
std::vector<T*> Collect(const Folder& folder, bool onlyShown) {
    std::vector<T*> all;
    Collect(folder, onlyShown, all);
    return all;
}

} // namespace

std::vector<Item*> Folder::GetItems() const {
    std::vector<Item*> items(m_folders.begin(), m_folders.end());
    items.insert(items.end(), m_cells.begin(), m_cells.end());
    return items;
}

std::vector<Cell*> Folder::GetAllCells(bool onlyShown) const {
    return Collect<Cell>(*this, onlyShown);
}
std::vector<Item*> Folder::GetAllItems(bool onlyShown) const {
    return Collect<Item>(*this, onlyShown);
}

int Folder::IndexOf(const Item& item) const {
    const auto find = [&](const auto& row) {
        const auto found = std::ranges::find(row, &item);
        return found == row.end() ? -1 : static_cast<int>(found - row.begin());
    };
    return std::max(find(m_folders), find(m_cells));
}

void Folder::Add(std::unique_ptr<Item> item, int index) {
    item->m_folder = this;
    const auto insert = [&](auto& row, auto* added) {
        row.insert(index < 0 || index > static_cast<int>(row.size()) ? row.end() : row.begin() + index, added);
    };
    if (auto* folder = dynamic_cast<Folder*>(item.get())) {
        insert(m_folders, folder);
    } else {
        insert(m_cells, static_cast<Cell*>(item.get()));
    }
    item.release()->Create(this);
}

void Folder::AddItems(Items items) {
    for (std::unique_ptr<Item>& item : items) {
        Add(std::move(item));
    }
}

void Folder::OnRemoved() {
    for (Cell* cell : GetAllCells()) {
        static_cast<Item*>(cell)->OnRemoved();
    }
}

std::unique_ptr<Item> Folder::Remove(Item& item) {
    std::erase(m_folders, &item);
    std::erase(m_cells, &item);
    item.OnRemoved();
    item.m_folder = nullptr;
    item.Detach();
    return std::unique_ptr<Item>(&item);
}

Items Folder::TakeItems() {
    Items items;
    for (Item* item : GetItems()) {
        items.push_back(Remove(*item));
    }
    return items;
}

std::vector<Cell*> Folder::GetSorted(int column) const {
    std::vector<Cell*> cells = m_cells;
    SortByText(cells, [column](const Cell& cell) { return cell.GetText(column); });
    return cells;
}

void Folder::Clear() {
    m_folders.clear();
    m_cells.clear();
    DeleteChildren();
}

bool Folder::Filter(const std::vector<CString>& words, const CString& above) {
    const auto hasAll = [&](const CString& names) {
        const CString text = ForSearch(names);
        return std::ranges::all_of(words, [&](const CString& word) { return text.Find(word) >= 0; });
    };
    const CString names = above + u" " + GetLabel();
    bool isFound = false;
    for (Folder* folder : m_folders) {
        folder->m_filteredOut = !folder->Filter(words, names);
        isFound |= !folder->m_filteredOut;
    }
    for (Cell* cell : m_cells) {
        cell->m_filteredOut = !hasAll(names + u" " + cell->GetText(0));
        isFound |= !cell->m_filteredOut;
    }
    m_found = isFound && !words.empty();
    return isFound || hasAll(names);
}

// Other languages have longer words than English. What somebody has named may still be cut.
int Folder::GetCellWidth(const Ctrl& ctrl) const {
    const int usual = ctrl.GetBoxSize().cx;
    if (!ctrl.WrapsNames()) {
        return usual;
    }
    int longest = usual;
    for (const Cell* cell : m_cells) {
        const CString name = cell->GetText(0);
        for (int start = 0; start >= 0;) {
            const CString word = name.Tokenize(u" -", start);
            longest = std::max<int>(longest, OCGuiFont::Instance().GetTextSize(word).cx + 2 * Gap);
        }
    }
    return std::min(longest, usual * 3 / 2);
}

int Folder::Layout(const Ctrl& ctrl, int left, int top, int right) {
    const int width = right - left;
    int below = GetRowRect().Height();
    if (!IsCollapsed() || !GetParentFolder()) {
        for (Folder* folder : m_folders) {
            if (folder->m_filteredOut) {
                folder->SetRect({});
            } else {
                below = folder->Layout(ctrl, GetParentFolder() ? Indent : 0, below, width);
            }
        }
        const int leastWidth = GetCellWidth(ctrl);
        const int inset = GetParentFolder() ? Indent : 0;
        const int columns = ctrl.IsGridStyle() ? std::max(1, (width - inset) / leastWidth) : 1;
        const int cellWidth = std::max(leastWidth, (width - inset) / columns); // what is left over is shared
        const int usualHeight = ctrl.GetBoxSize().cy, lineHeight = OCGuiFont::Instance().GetFontHeight();
        std::vector<Cell*> row;
        const auto layOutRow = [&] {
            int lines = 1; // of the longest name
            for (const Cell* cell : row) {
                lines = std::max(lines, cell->CountNameLines(ctrl, cellWidth));
            }
            const int bottom = below + usualHeight + (lines - 1) * lineHeight;
            int x = inset;
            for (Cell* cell : row) {
                cell->SetRect({x, below, x + cellWidth, bottom});
                x += cellWidth;
            }
            below = bottom;
            row.clear();
        };
        for (Cell* cell : m_cells) {
            if (cell->m_filteredOut) {
                cell->SetRect({});
                continue;
            }
            row.push_back(cell);
            if (std::ssize(row) == columns) {
                layOutRow();
            }
        }
        if (!row.empty()) {
            layOutRow();
        }
    }
    SetRect({left, top, right, top + below});
    return top + below;
}

CRect Folder::GetRowRect() const {
    return {0, 0, GetLocalRect().right, GetParentFolder() ? GetRowHeight() : 0};
}

CRect Folder::GetLabelRect() const {
    CRect rect = GetRowRect();
    rect.left += GetRowHeight();
    return rect;
}

void Folder::OnDraw(CDC& dc) {
    const Ctrl& ctrl = GetCtrl();
    CRect row = GetRowRect();
    if (!row.IsRectEmpty() && dc.RectVisible(&row)) {
        row.bottom -= 1;
        const bool isDropPlace = ctrl.GetDropFolder() == this;
        dc.FillSolidRect(&row, isDropPlace ? GetSysColor(COLOR_HIGHLIGHT)
                                           : OUIUtil::GetColourShade(ctrl.GetBackgroundColour(), 0.92));

        const int middle = row.Height() / 2;
        DrawArrow(dc, {middle, middle}, IsCollapsed() ? ArrowTo::Right : ArrowTo::Bottom);

        CRect label = GetLabelRect();
        label.bottom -= 1;
        DrawLabel(dc, m_label, label, DT_END_ELLIPSIS, IsSelected() || isDropPlace,
                  CWnd::GetFocus() == &ctrl || isDropPlace);
    }
    Box::OnDraw(dc);
}

} // namespace OrvanUiGdi::TreeList
