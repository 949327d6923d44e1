#pragma once

// A tree of items that open and close, and what it tells its parent.

#include "platform/windows/Picture.h"
#include "platform/windows/Wnd.h"

using HTREEITEM = struct TreeItemHandle*;
inline const HTREEITEM TVI_ROOT = reinterpret_cast<HTREEITEM>(-0x10000);
inline const HTREEITEM TVI_FIRST = reinterpret_cast<HTREEITEM>(-0x0FFFF);
inline const HTREEITEM TVI_LAST = reinterpret_cast<HTREEITEM>(-0x0FFFE);

inline constexpr DWORD TVS_HASBUTTONS = 0x0001;
inline constexpr DWORD TVS_HASLINES = 0x0002;
inline constexpr DWORD TVS_LINESATROOT = 0x0004; // buttons at the outermost items too
inline constexpr DWORD TVS_SHOWSELALWAYS = 0x0020;
inline constexpr UINT TVE_COLLAPSE = 1;
inline constexpr UINT TVE_EXPAND = 2;
inline constexpr UINT TVE_TOGGLE = 3;
inline constexpr UINT TVGN_ROOT = 0;
inline constexpr UINT TVGN_NEXT = 1;
inline constexpr UINT TVGN_PREVIOUS = 2;
inline constexpr UINT TVGN_PARENT = 3;
inline constexpr UINT TVGN_CHILD = 4;
inline constexpr UINT TVGN_CARET = 9; // the selected one
inline constexpr UINT TVM_GETNEXTITEM = 0x110A;

inline constexpr int TVN_SELCHANGED = -402;
inline constexpr int TVN_ITEMEXPANDED = -406;

struct TVITEM {
    HTREEITEM hItem = nullptr;
    LPARAM lParam = 0; // the item's data
};
struct NMTREEVIEW { // of the TVN_ codes
    NMHDR hdr;
    UINT action = 0; // of TVN_ITEMEXPANDED: TVE_
    TVITEM itemOld;
    TVITEM itemNew;
};

class CTreeCtrl : public CWnd {
    DECLARE_DYNCREATE(CTreeCtrl)
public:
    bool Create(DWORD style, const RECT& rect, CWnd* parent, UINT id);
    // Small pictures side by side, each as wide as they are high; items name theirs by its place.
    void SetPictures(std::shared_ptr<const Picture> strip);

    HTREEITEM InsertItem(const CString& text, HTREEITEM parent = TVI_ROOT, HTREEITEM after = TVI_LAST);
    HTREEITEM InsertItem(const CString& text, int picture, int selectedPicture, HTREEITEM parent = TVI_ROOT,
                         HTREEITEM after = TVI_LAST);
    bool DeleteItem(HTREEITEM item); // TVI_ROOT: all
    bool DeleteAllItems() { return DeleteItem(TVI_ROOT); }

    CString GetItemText(HTREEITEM item) const;
    bool SetItemText(HTREEITEM item, const CString& text);
    DWORD_PTR GetItemData(HTREEITEM item) const;
    bool SetItemData(HTREEITEM item, DWORD_PTR data);

    HTREEITEM GetNextItem(HTREEITEM item, UINT relation) const; // TVGN_
    HTREEITEM GetRootItem() const { return GetNextItem(nullptr, TVGN_ROOT); }
    HTREEITEM GetSelectedItem() const { return GetNextItem(nullptr, TVGN_CARET); }
    HTREEITEM GetChildItem(HTREEITEM item) const { return GetNextItem(item, TVGN_CHILD); }
    HTREEITEM GetNextSiblingItem(HTREEITEM item) const { return GetNextItem(item, TVGN_NEXT); }
    HTREEITEM GetParentItem(HTREEITEM item) const { return GetNextItem(item, TVGN_PARENT); }
    bool ItemHasChildren(HTREEITEM item) const { return GetChildItem(item) != nullptr; }

    bool SelectItem(HTREEITEM item); // null: none
    bool Expand(HTREEITEM item, UINT action);
    bool EnsureVisible(HTREEITEM item);
};
