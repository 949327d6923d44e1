#include "platform/windows/ListCtrl.h"

#include "platform/windows/ControlsQt.h"

#include <QHeaderView>
#include <QTreeWidget>

#include <algorithm>

IMPLEMENT_DYNCREATE(CListCtrl, CWnd)

namespace {

constexpr int ItemDataRole = Qt::UserRole; // of the first column

class Columns final : public QTreeWidget {
public:
    explicit Columns(DWORD style) {
        setRootIsDecorated(false);
        setUniformRowHeights(true);
        setAllColumnsShowFocus(true);
        setEditTriggers(NoEditTriggers);
        setHeaderHidden(style & LVS_NOCOLUMNHEADER);
        setColumnCount(0);
        setSelectionMode(style & LVS_SINGLESEL ? SingleSelection : ExtendedSelection);
        header()->setSectionsMovable(false);
        header()->setStretchLastSection(false);
        header()->setSectionsClickable(!(style & LVS_NOSORTHEADER));
        connect(header(), &QHeaderView::sectionClicked, this,
                [this](int column) { Tell(LVN_COLUMNCLICK, nullptr, column); });
        connect(this, &QTreeWidget::itemClicked, this,
                [this](QTreeWidgetItem* item, int column) { Tell(NM_CLICK, item, column); });
        connect(this, &QTreeWidget::itemDoubleClicked, this,
                [this](QTreeWidgetItem* item, int column) { Tell(NM_DBLCLK, item, column); });
    }

    void Tell(int code, const QTreeWidgetItem* item, int column, UINT oldState = 0, UINT newState = 0) {
        NMLISTVIEW record;
        record.iItem = item ? indexOfTopLevelItem(const_cast<QTreeWidgetItem*>(item)) : -1;
        record.iSubItem = column;
        record.uOldState = oldState;
        record.uNewState = newState;
        record.lParam = item ? static_cast<LPARAM>(item->data(0, ItemDataRole).toLongLong()) : 0;
        TellParent(this, code, &record.hdr);
    }

protected:
    void dataChanged(const QModelIndex& first, const QModelIndex& last, const QList<int>& roles) override {
        QTreeWidget::dataChanged(first, last, roles);
        if (roles.contains(Qt::CheckStateRole)) {
            Tell(LVN_ITEMCHANGED, itemFromIndex(first), 0);
        }
    }
    void selectionChanged(const QItemSelection& on, const QItemSelection& off) override {
        QTreeWidget::selectionChanged(on, off);
        for (const QModelIndex& index : off.indexes()) {
            if (index.column() == 0) {
                Tell(LVN_ITEMCHANGED, itemFromIndex(index), 0, LVIS_SELECTED, 0);
            }
        }
        for (const QModelIndex& index : on.indexes()) {
            if (index.column() == 0) {
                Tell(LVN_ITEMCHANGED, itemFromIndex(index), 0, 0, LVIS_SELECTED);
            }
        }
    }
};

Columns* ColumnsOf(const CListCtrl* list) {
    const Window* const window = Window::Find(list->m_hWnd);
    return window ? dynamic_cast<Columns*>(window->widget.data()) : nullptr;
}

QTreeWidgetItem* ItemOf(const CListCtrl* list, int index) {
    const Columns* const columns = ColumnsOf(list);
    return columns ? columns->topLevelItem(index) : nullptr;
}

LRESULT Answer(Window& window, UINT message, WPARAM wParam, LPARAM lParam) {
    return message == WM_GETDLGCODE ? DLGC_WANTARROWS : DefaultControlMessage(window, message, wParam, lParam);
}

const bool listCtrlAdded =
    (AddWindowClass({.name = u"SysListView32",
                     .makeWidget = [](const CREATESTRUCTW& create) -> QWidget* { return new Columns(create.style); },
                     .makeObject = []() -> CWnd* { return new CListCtrl; },
                     .answer = Answer}),
     true);

} // namespace

bool CListCtrl::Create(DWORD style, const RECT& rect, CWnd* parent, UINT id) {
    return CWnd::Create(u"SysListView32", nullptr, style, rect, parent, id);
}

// --- Columns -------------------------------------------------------------------------------------------------------
int CListCtrl::InsertColumn(int, const CString& heading, int format, int width) {
    Columns& columns = *ColumnsOf(this);
    const int column = columns.columnCount();
    columns.setColumnCount(column + 1);
    const Qt::Alignment sides = format == LVCFMT_RIGHT    ? Qt::AlignRight
                                : format == LVCFMT_CENTER ? Qt::AlignHCenter
                                                          : Qt::AlignLeft;
    columns.headerItem()->setText(column, ToQt(heading));
    columns.headerItem()->setTextAlignment(column, sides | Qt::AlignVCenter);
    if (width >= 0) {
        SetColumnWidth(column, width);
    }
    return column;
}

bool CListCtrl::SetColumnWidth(int column, int width) {
    Columns* const columns = ColumnsOf(this);
    if (!columns || column >= columns->columnCount()) {
        return false;
    }
    const bool takesRest = width == LVSCW_AUTOSIZE_USEHEADER && column == columns->columnCount() - 1;
    columns->header()->setSectionResizeMode(column, takesRest ? QHeaderView::Stretch : QHeaderView::Interactive);
    if (width >= 0) {
        columns->setColumnWidth(column, width);
    } else if (!takesRest) {
        columns->resizeColumnToContents(column);
    }
    return true;
}

DWORD CListCtrl::SetExtendedStyle(DWORD style) {
    Columns& columns = *ColumnsOf(this);
    columns.setAllColumnsShowFocus(style & LVS_EX_FULLROWSELECT);
    return std::exchange(m_extendedStyle, style);
}

// --- Items ---------------------------------------------------------------------------------------------------------
int CListCtrl::InsertItem(int index, const CString& text) {
    Columns& columns = *ColumnsOf(this);
    auto* const item = new QTreeWidgetItem;
    item->setText(0, ToQt(text));
    for (int column = 0; column < columns.columnCount(); ++column) {
        item->setTextAlignment(column, Qt::Alignment(columns.headerItem()->textAlignment(column)));
    }
    if (m_extendedStyle & LVS_EX_CHECKBOXES) {
        item->setCheckState(0, Qt::Unchecked);
    }
    const int place = std::clamp(index, 0, columns.topLevelItemCount());
    columns.insertTopLevelItem(place, item);
    return place;
}

bool CListCtrl::SetItemText(int index, int column, const CString& text) {
    QTreeWidgetItem* const item = ItemOf(this, index);
    return item && (item->setText(column, ToQt(text)), true);
}
CString CListCtrl::GetItemText(int index, int column) const {
    const QTreeWidgetItem* const item = ItemOf(this, index);
    return item ? FromQt(item->text(column)) : CString();
}
bool CListCtrl::SetItemData(int index, DWORD_PTR data) {
    QTreeWidgetItem* const item = ItemOf(this, index);
    return item && (item->setData(0, ItemDataRole, static_cast<qlonglong>(data)), true);
}
DWORD_PTR CListCtrl::GetItemData(int index) const {
    const QTreeWidgetItem* const item = ItemOf(this, index);
    return item ? static_cast<DWORD_PTR>(item->data(0, ItemDataRole).toLongLong()) : 0;
}

int CListCtrl::GetItemCount() const {
    return ColumnsOf(this)->topLevelItemCount();
}
bool CListCtrl::DeleteItem(int index) {
    const std::unique_ptr<QTreeWidgetItem> item(ItemOf(this, index));
    return item != nullptr;
}
bool CListCtrl::DeleteAllItems() {
    return ColumnsOf(this)->clear(), true;
}

// --- State ---------------------------------------------------------------------------------------------------------
bool CListCtrl::SetItemState(int index, UINT state, UINT mask) {
    if (index == -1) {
        for (int each = 0; each < GetItemCount(); ++each) {
            SetItemState(each, state, mask);
        }
        return true;
    }
    QTreeWidgetItem* const item = ItemOf(this, index);
    if (!item) {
        return false;
    }
    if (mask & LVIS_FOCUSED && state & LVIS_FOCUSED) {
        ColumnsOf(this)->setCurrentItem(item, 0, QItemSelectionModel::NoUpdate);
    }
    if (mask & LVIS_SELECTED) {
        if (state & LVIS_SELECTED && !item->isSelected() && GetStyle() & LVS_SINGLESEL) {
            ColumnsOf(this)->clearSelection();
        }
        item->setSelected(state & LVIS_SELECTED);
    }
    return true;
}

UINT CListCtrl::GetItemState(int index, UINT mask) const {
    const QTreeWidgetItem* const item = ItemOf(this, index);
    if (!item) {
        return 0;
    }
    return mask &
           ((item->isSelected() ? LVIS_SELECTED : 0) | (item == ColumnsOf(this)->currentItem() ? LVIS_FOCUSED : 0));
}

int CListCtrl::GetNextItem(int after, UINT flags) const {
    for (int index = after + 1; index < GetItemCount(); ++index) {
        if (GetItemState(index, flags) == flags) {
            return index;
        }
    }
    return -1;
}

bool CListCtrl::EnsureVisible(int index) {
    const QTreeWidgetItem* const item = ItemOf(this, index);
    return item && (ColumnsOf(this)->scrollToItem(item), true);
}

bool CListCtrl::SetCheck(int index, bool checked) {
    QTreeWidgetItem* const item = ItemOf(this, index);
    return item && (item->setCheckState(0, checked ? Qt::Checked : Qt::Unchecked), true);
}
bool CListCtrl::GetCheck(int index) const {
    const QTreeWidgetItem* const item = ItemOf(this, index);
    return item && item->checkState(0) == Qt::Checked;
}
