#include "discdesigner/shell/GalleryTree.h"

BEGIN_MESSAGE_MAP(GalleryTree, CTreeCtrl)
ON_NOTIFY_REFLECT(TVN_SELCHANGED, OnSelectionChanged)
END_MESSAGE_MAP()

bool GalleryTree::Create(CWnd* parent, UINT id) {
    const DWORD look = TVS_HASBUTTONS | TVS_HASLINES | TVS_LINESATROOT | TVS_SHOWSELALWAYS;
    return CTreeCtrl::Create(WS_CHILD | WS_VISIBLE | WS_TABSTOP | look, CRect(), parent, id);
}

void GalleryTree::ShowPart(PagePart part) {
    m_isFilling = true;
    m_part = part;
    DeleteAllItems();
    m_folders = GetGallery(part);
    Insert(m_folders, TVI_ROOT);
    const HTREEITEM first = GetRootItem();
    Expand(first, TVE_EXPAND);
    SelectItem(first);
    m_isFilling = false;
    if (!m_folders.empty()) {
        onChosen(m_folders.front());
    }
}

void GalleryTree::Insert(const std::vector<GalleryFolder>& folders, HTREEITEM parent) {
    for (const GalleryFolder& folder : folders) {
        const HTREEITEM item = InsertItem(folder.name, parent);
        SetItemData(item, reinterpret_cast<DWORD_PTR>(&folder));
        Insert(folder.folders, item);
    }
}

void GalleryTree::OnSelectionChanged(NMHDR*, LRESULT*) {
    if (const HTREEITEM item = GetSelectedItem(); item && !m_isFilling) {
        onChosen(*reinterpret_cast<const GalleryFolder*>(GetItemData(item)));
    }
}
