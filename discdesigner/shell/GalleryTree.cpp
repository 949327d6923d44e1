#include "discdesigner/shell/GalleryTree.h"

#include "discdesigner/shell/Ids.h"
#include "platform/base/Translation.h"
#include "platform/windows/DC.h"
#include "platform/windows/Look.h"
#include "ui/controls/UiHelpers.h"

namespace {

constexpr UINT TreeId = 1;
constexpr int HeaderHeight = 26, Gap = 6;

} // namespace

BEGIN_MESSAGE_MAP(GalleryTree, CWnd)
ON_MESSAGE(WM_PAINT, OnPaint)
ON_MESSAGE(WM_ERASEBKGND, OnEraseBkgnd)
ON_MESSAGE(WM_SIZE, OnSize)
ON_NOTIFY(TVN_SELCHANGED, TreeId, OnSelectionChanged)
END_MESSAGE_MAP()

bool GalleryTree::Create(CWnd* parent, UINT id) {
    const DWORD look = TVS_HASBUTTONS | TVS_HASLINES | TVS_LINESATROOT | TVS_SHOWSELALWAYS;
    return CreateEx(WS_EX_CONTROLPARENT, nullptr, u"", WS_CHILD | WS_VISIBLE | WS_CLIPCHILDREN, CRect(), parent, id) &&
           m_tree.Create(WS_CHILD | WS_VISIBLE | WS_TABSTOP | look, CRect(), this, TreeId);
}

void GalleryTree::OnSize(UINT, int width, int height) {
    if (m_tree.m_hWnd) {
        m_tree.MoveWindow({0, HeaderHeight, width, height});
    }
}

// With picture and name of its button on the tool bar.
void GalleryTree::OnPaint() {
    CPaintDC dc(this);
    CRect header;
    GetClientRect(&header);
    header.bottom = HeaderHeight;
    dc.FillSolidRect(&header, GetSysColor(COLOR_BTNFACE));
    const UINT part = static_cast<UINT>(m_part);
    const PixelView picture = LoadPicture(Resources::Picture::Png, ID_GALLERY_TEMPLATES + part)->GetPixels();
    const CSize size(picture.width, picture.height);
    dc.DrawPixels(picture, CRect(CPoint(Gap, (HeaderHeight - size.cy) / 2), size));
    header.left = Gap + size.cx + Gap;
    dc.SelectStockObject(DEFAULT_GUI_FONT);
    dc.SetBkMode(TRANSPARENT);
    dc.SetTextColor(GetSysColor(COLOR_BTNTEXT));
    dc.DrawText(LoadResourceString(part ? Text_Background + part - 1 : Text_Gallery), &header,
                DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX);
}

void GalleryTree::ShowPart(PagePart part) {
    m_isFilling = true;
    m_part = part;
    Invalidate(false);
    m_tree.DeleteAllItems();
    m_folders = GetGallery(part);
    Insert(m_folders, TVI_ROOT);
    const HTREEITEM first = m_tree.GetRootItem();
    m_tree.Expand(first, TVE_EXPAND);
    m_tree.SelectItem(first);
    m_isFilling = false;
    if (!m_folders.empty()) {
        onChosen(m_folders.front());
    }
}

void GalleryTree::Insert(const std::vector<GalleryFolder>& folders, HTREEITEM parent) {
    for (const GalleryFolder& folder : folders) {
        const HTREEITEM item = m_tree.InsertItem(TranslatedName(folder.name), parent);
        m_tree.SetItemData(item, reinterpret_cast<DWORD_PTR>(&folder));
        Insert(folder.folders, item);
    }
}

void GalleryTree::OnSelectionChanged(NMHDR*, LRESULT*) {
    if (const HTREEITEM item = m_tree.GetSelectedItem(); item && !m_isFilling) {
        onChosen(*reinterpret_cast<const GalleryFolder*>(m_tree.GetItemData(item)));
    }
}
