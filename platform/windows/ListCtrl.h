#pragma once

// A list with columns, and what it tells its parent.

#include "platform/windows/Wnd.h"

inline constexpr DWORD LVS_REPORT = 0x0001;
inline constexpr DWORD LVS_SINGLESEL = 0x0004;
inline constexpr DWORD LVS_SHOWSELALWAYS = 0x0008; // also without the focus: lists always do
inline constexpr DWORD LVS_NOCOLUMNHEADER = 0x4000;
inline constexpr DWORD LVS_NOSORTHEADER = 0x8000;
inline constexpr DWORD LVS_EX_CHECKBOXES = 0x0004;
inline constexpr DWORD LVS_EX_FULLROWSELECT = 0x0020;
inline constexpr int LVCFMT_LEFT = 0;
inline constexpr int LVCFMT_RIGHT = 1;
inline constexpr int LVCFMT_CENTER = 2;
inline constexpr int LVSCW_AUTOSIZE = -1;           // as wide as its texts
inline constexpr int LVSCW_AUTOSIZE_USEHEADER = -2; // with its heading too; the last column takes the rest
inline constexpr UINT LVIS_FOCUSED = 0x0001;
inline constexpr UINT LVIS_SELECTED = 0x0002;
inline constexpr UINT LVNI_SELECTED = 0x0002;

inline constexpr int NM_CLICK = -2;
inline constexpr int NM_DBLCLK = -3;
inline constexpr int LVN_ITEMCHANGED = -101;
inline constexpr int LVN_COLUMNCLICK = -108;

struct NMLISTVIEW { // of the LVN_ codes
    NMHDR hdr;
    int iItem = -1;
    int iSubItem = 0;
    UINT uNewState = 0;
    UINT uOldState = 0;
    LPARAM lParam = 0; // the item's data
};

class CListCtrl : public CWnd {
    DECLARE_DYNCREATE(CListCtrl)
public:
    bool Create(DWORD style, const RECT& rect, CWnd* parent, UINT id);
    DWORD SetExtendedStyle(DWORD style); // LVS_EX_; answers the one before

    // Columns come from left to right, and before the first item.
    int InsertColumn(int index, const CString& heading, int format = LVCFMT_LEFT, int width = -1);
    bool SetColumnWidth(int column, int width);

    int InsertItem(int index, const CString& text); // answers its index
    bool SetItemText(int index, int column, const CString& text);
    CString GetItemText(int index, int column) const;
    bool SetItemData(int index, DWORD_PTR data);
    DWORD_PTR GetItemData(int index) const;
    int GetItemCount() const;
    bool DeleteItem(int index);
    bool DeleteAllItems();

    bool SetItemState(int index, UINT state, UINT mask); // LVIS_; index -1: all items
    UINT GetItemState(int index, UINT mask) const;
    int GetNextItem(int after, UINT flags) const; // -1: from the beginning; answers -1 when there is none
    int GetSelectionMark() const { return GetNextItem(-1, LVNI_SELECTED); }
    bool EnsureVisible(int index);
    bool SetCheck(int index, bool checked = true); // with LVS_EX_CHECKBOXES
    bool GetCheck(int index) const;

private:
    DWORD m_extendedStyle = 0;
};
