#include "platform/windows/TreeCtrl.h"

#include "platform/windows/ControlsQt.h"

#include <QTreeWidget>

IMPLEMENT_DYNCREATE(CTreeCtrl, CWnd)

namespace {

constexpr int NodeDataRole = Qt::UserRole;

QTreeWidgetItem* ItemOf(HTREEITEM item) {
    return reinterpret_cast<QTreeWidgetItem*>(item);
}
HTREEITEM HandleOf(const QTreeWidgetItem* item) {
    return reinterpret_cast<HTREEITEM>(const_cast<QTreeWidgetItem*>(item));
}
LPARAM DataOf(const QTreeWidgetItem* item) {
    return item ? static_cast<LPARAM>(item->data(0, NodeDataRole).toLongLong()) : 0;
}

class Tree final : public QTreeWidget {
public:
    explicit Tree(DWORD style) {
        setHeaderHidden(true);
        setUniformRowHeights(true);
        setEditTriggers(NoEditTriggers);
        setRootIsDecorated(style & TVS_LINESATROOT);
        connect(this, &QTreeWidget::currentItemChanged, this,
                [this](const auto* now, const auto* before) { Tell(TVN_SELCHANGED, 0, now, before); });
        connect(this, &QTreeWidget::itemExpanded, this,
                [this](const auto* item) { Tell(TVN_ITEMEXPANDED, TVE_EXPAND, item); });
        connect(this, &QTreeWidget::itemCollapsed, this,
                [this](const auto* item) { Tell(TVN_ITEMEXPANDED, TVE_COLLAPSE, item); });
    }

    QList<QIcon> pictures;

private:
    void Tell(int code, UINT action, const QTreeWidgetItem* item, const QTreeWidgetItem* before = nullptr) {
        NMTREEVIEW record;
        record.action = action;
        record.itemNew = {HandleOf(item), DataOf(item)};
        record.itemOld = {HandleOf(before), DataOf(before)};
        TellParent(this, code, &record.hdr);
    }
};

Tree* TreeOf(const CTreeCtrl* control) {
    const Window* const window = Window::Find(control->m_hWnd);
    return window ? dynamic_cast<Tree*>(window->widget.data()) : nullptr;
}

const QTreeWidgetItem* NextItem(const Tree& tree, const QTreeWidgetItem* item, UINT relation) {
    const QTreeWidgetItem* const outermost = tree.invisibleRootItem();
    if (relation == TVGN_CARET) {
        return tree.currentItem();
    }
    if (relation == TVGN_ROOT || !item) {
        return outermost->child(0);
    }
    if (relation == TVGN_CHILD) {
        return item->child(0);
    }
    if (relation == TVGN_PARENT) {
        return item->parent();
    }
    const QTreeWidgetItem* const parent = item->parent() ? item->parent() : outermost;
    const int place = parent->indexOfChild(const_cast<QTreeWidgetItem*>(item));
    return parent->child(relation == TVGN_NEXT ? place + 1 : place - 1);
}

LRESULT Answer(Window& window, UINT message, WPARAM wParam, LPARAM lParam) {
    if (message == WM_GETDLGCODE) {
        return DLGC_WANTARROWS;
    }
    if (message == TVM_GETNEXTITEM) {
        const QTreeWidgetItem* const item = ItemOf(reinterpret_cast<HTREEITEM>(lParam));
        return reinterpret_cast<LRESULT>(NextItem(static_cast<Tree&>(*window.widget), item, static_cast<UINT>(wParam)));
    }
    return DefaultControlMessage(window, message, wParam, lParam);
}

const bool treeAdded =
    (AddWindowClass({.name = u"SysTreeView32",
                     .makeWidget = [](const CREATESTRUCTW& create) -> QWidget* { return new Tree(create.style); },
                     .makeObject = []() -> CWnd* { return new CTreeCtrl; },
                     .answer = Answer}),
     true);

} // namespace

bool CTreeCtrl::Create(DWORD style, const RECT& rect, CWnd* parent, UINT id) {
    return CWnd::Create(u"SysTreeView32", nullptr, style, rect, parent, id);
}

void CTreeCtrl::SetPictures(std::shared_ptr<const Picture> strip) {
    Tree& tree = *TreeOf(this);
    const QPixmap all = ToPixmap(strip->GetPixels());
    const int side = all.height();
    tree.pictures.clear();
    for (int x = 0; x + side <= all.width(); x += side) {
        tree.pictures.append(all.copy(x, 0, side, side));
    }
    tree.setIconSize(QSize(side, side) / all.devicePixelRatio());
}

// --- Items ---------------------------------------------------------------------------------------------------------
HTREEITEM CTreeCtrl::InsertItem(const CString& text, HTREEITEM parent, HTREEITEM after) {
    QTreeWidgetItem* const above = parent && parent != TVI_ROOT ? ItemOf(parent) : TreeOf(this)->invisibleRootItem();
    auto* const item = new QTreeWidgetItem({ToQt(text)});
    const bool behindSister = after && after != TVI_FIRST && after != TVI_LAST;
    above->insertChild(after == TVI_FIRST ? 0
                       : behindSister     ? above->indexOfChild(ItemOf(after)) + 1
                                          : above->childCount(),
                       item);
    return HandleOf(item);
}

HTREEITEM CTreeCtrl::InsertItem(const CString& text, int picture, int selectedPicture, HTREEITEM parent,
                                HTREEITEM after) {
    const HTREEITEM item = InsertItem(text, parent, after);
    const QList<QIcon>& pictures = TreeOf(this)->pictures;
    QIcon icon = pictures.value(picture);
    if (selectedPicture != picture) {
        icon.addPixmap(pictures.value(selectedPicture).pixmap(TreeOf(this)->iconSize()), QIcon::Selected);
    }
    ItemOf(item)->setIcon(0, icon);
    return item;
}

bool CTreeCtrl::DeleteItem(HTREEITEM item) {
    if (item == TVI_ROOT) {
        TreeOf(this)->clear();
    } else {
        delete ItemOf(item);
    }
    return true;
}

CString CTreeCtrl::GetItemText(HTREEITEM item) const {
    return FromQt(ItemOf(item)->text(0));
}
bool CTreeCtrl::SetItemText(HTREEITEM item, const CString& text) {
    return ItemOf(item)->setText(0, ToQt(text)), true;
}
DWORD_PTR CTreeCtrl::GetItemData(HTREEITEM item) const {
    return static_cast<DWORD_PTR>(DataOf(ItemOf(item)));
}
bool CTreeCtrl::SetItemData(HTREEITEM item, DWORD_PTR data) {
    return ItemOf(item)->setData(0, NodeDataRole, static_cast<qlonglong>(data)), true;
}

HTREEITEM CTreeCtrl::GetNextItem(HTREEITEM item, UINT relation) const {
    return HandleOf(NextItem(*TreeOf(this), ItemOf(item), relation));
}

bool CTreeCtrl::SelectItem(HTREEITEM item) {
    return TreeOf(this)->setCurrentItem(ItemOf(item)), true;
}
bool CTreeCtrl::Expand(HTREEITEM item, UINT action) {
    ItemOf(item)->setExpanded(action == TVE_TOGGLE ? !ItemOf(item)->isExpanded() : action == TVE_EXPAND);
    return true;
}
bool CTreeCtrl::EnsureVisible(HTREEITEM item) {
    return TreeOf(this)->scrollToItem(ItemOf(item)), true;
}
