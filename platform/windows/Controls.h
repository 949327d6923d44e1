#pragma once

// The standard controls. Each class speaks to its control by messages, so it works for controls of a dialog's template
// and for those of another thread. Lists and trees with columns and pictures: ListCtrl.h, TreeCtrl.h.

#include "platform/base/Resources.h"
#include "platform/windows/ControlMessages.h"
#include "platform/windows/Wnd.h"

#include <vector>

// What an owner-drawn item looks like, and where it goes.
struct DRAWITEMSTRUCT {
    UINT CtlType = 0; // ODT_
    UINT CtlID = 0;
    UINT itemID = 0; // 0xFFFFFFFF: a list without selection
    UINT itemAction = 0;
    UINT itemState = 0; // ODS_
    HWND hwndItem = nullptr;
    HDC hDC = nullptr;
    RECT rcItem;
    UINT_PTR itemData = 0;
};
using LPDRAWITEMSTRUCT = DRAWITEMSTRUCT*;

struct MEASUREITEMSTRUCT {
    UINT CtlType = 0;
    UINT CtlID = 0;
    UINT itemID = 0;
    UINT itemWidth = 0;
    UINT itemHeight = 0;
    UINT_PTR itemData = 0;
};
using LPMEASUREITEMSTRUCT = MEASUREITEMSTRUCT*;

// A label, or a picture.
class CStatic : public CWnd {
    DECLARE_DYNAMIC(CStatic)
public:
    bool Create(const CString& text, DWORD style, const RECT& rect, CWnd* parent, UINT id = 0xFFFF);
    void SetPicture(Resources::Picture::Kind kind, UINT id) { SendMessage(STM_SETPICTURE, kind, id); }
};

class CButton : public CWnd {
    DECLARE_DYNAMIC(CButton)
public:
    bool Create(const CString& text, DWORD style, const RECT& rect, CWnd* parent, UINT id);
    int GetCheck() const { return static_cast<int>(SendMessage(BM_GETCHECK)); }
    void SetCheck(int state) { SendMessage(BM_SETCHECK, UINT(state)); }           // 0, 1, or 2: neither
    UINT GetState() const { return static_cast<UINT>(SendMessage(BM_GETSTATE)); } // BST_

    virtual void DrawItem(DRAWITEMSTRUCT*) {} // with BS_OWNERDRAW
    bool OnChildNotify(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result) override;
};

class CEdit : public CWnd {
    DECLARE_DYNAMIC(CEdit)
public:
    bool Create(DWORD style, const RECT& rect, CWnd* parent, UINT id);
    void SetSel(int first, int end, bool noScroll = false); // 0, -1: all
    void GetSel(int& first, int& end) const;
    void ReplaceSel(const CString& text);
    void SetLimitText(int length) { SendMessage(EM_SETLIMITTEXT, UINT(length)); }
    void LimitText(int length = 0) { SetLimitText(length); }
    void SetReadOnly(bool readOnly = true) { SendMessage(EM_SETREADONLY, readOnly); }
};

// What list boxes and combo boxes have in common: texts with a number each.
class CTextList : public CWnd {
    DECLARE_DYNAMIC(CTextList)
public:
    int GetCount() const { return static_cast<int>(SendMessage(CB_GETCOUNT)); }
    int AddString(const CString& text); // at the end, or in its order when the control sorts; answers its index
    int DeleteString(int index) { return static_cast<int>(SendMessage(CB_DELETESTRING, UINT(index))); }
    void ResetContent() { SendMessage(CB_RESETCONTENT); }
    CString GetText(int index) const;
    DWORD_PTR GetItemData(int index) const;
    bool SetItemData(int index, DWORD_PTR data);

    int GetCurSel() const { return static_cast<int>(SendMessage(CB_GETCURSEL)); } // -1: none
    int SetCurSel(int index) { return static_cast<int>(SendMessage(CB_SETCURSEL, UINT(index))); }
    // Upper and lower case are the same. The search begins after an index and goes round; -1: not found.
    int FindStringExact(int after, const CString& text) const;
    int SelectString(int after, const CString& beginning);
};

class CListBox : public CTextList {
    DECLARE_DYNAMIC(CListBox)
public:
    bool Create(DWORD style, const RECT& rect, CWnd* parent, UINT id);
};

class CComboBox : public CTextList {
    DECLARE_DYNAMIC(CComboBox)
public:
    bool Create(DWORD style, const RECT& rect, CWnd* parent, UINT id);
    CString GetLBText(int index) const { return GetText(index); }
    void GetLBText(int index, CString& text) const { text = GetText(index); }
    void LimitText(int length) { SendMessage(CB_LIMITTEXT, UINT(length)); }
    bool GetDroppedState() const { return SendMessage(CB_GETDROPPEDSTATE) != 0; }
    void SetDroppedWidth(int width) { SendMessage(CB_SETDROPPEDWIDTH, UINT(width)); }
    void SetItemHeight(int index, int height) { SendMessage(CB_SETITEMHEIGHT, UINT(index), height); } // -1: the field

    virtual void DrawItem(DRAWITEMSTRUCT*) {} // with CBS_OWNERDRAWFIXED
    virtual void MeasureItem(MEASUREITEMSTRUCT*) {}
    bool OnChildNotify(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result) override;
};

struct SCROLLINFO {
    UINT cbSize = sizeof(SCROLLINFO);
    UINT fMask = SIF_ALL; // which of the following are set or asked for
    int nMin = 0;
    int nMax = 0;
    UINT nPage = 0; // the position goes from nMin to nMax - nPage + 1
    int nPos = 0;
    int nTrackPos = 0; // while the user drags
};

class CScrollBar : public CWnd {
    DECLARE_DYNAMIC(CScrollBar)
public:
    bool Create(DWORD style, const RECT& rect, CWnd* parent, UINT id);
    bool SetScrollInfo(const SCROLLINFO* info, bool redraw = true);
    bool GetScrollInfo(SCROLLINFO* info, UINT mask = SIF_ALL) const;
    int GetScrollPos() const;
    int SetScrollPos(int position, bool redraw = true); // answers the one before
};

// Two small arrows. With a buddy, the control beside them, they count its number up and down.
class CSpinButtonCtrl : public CWnd {
    DECLARE_DYNAMIC(CSpinButtonCtrl)
public:
    bool Create(DWORD style, const RECT& rect, CWnd* parent, UINT id);
    void SetRange(int least, int most) { SendMessage(UDM_SETRANGE32, static_cast<WPARAM>(least), most); }
    int SetPos(int position) { return static_cast<int>(SendMessage(UDM_SETPOS32, 0, position)); }
    int GetPos() const { return static_cast<int>(SendMessage(UDM_GETPOS32)); }
    void SetBuddy(CWnd* buddy) { SendMessage(UDM_SETBUDDY, reinterpret_cast<WPARAM>(buddy->GetSafeHwnd())); }
    CWnd* GetBuddy() const { return FromHandle(reinterpret_cast<HWND>(SendMessage(UDM_GETBUDDY))); }
};

// Sent by WM_NOTIFY with UDN_DELTAPOS before the position changes; an answer of TRUE keeps it.
struct NMUPDOWN {
    NMHDR hdr;
    int iPos = 0;
    int iDelta = 0; // negative: the upper arrow, as long as the range has not been turned round
};

class CSliderCtrl : public CWnd {
    DECLARE_DYNAMIC(CSliderCtrl)
public:
    bool Create(DWORD style, const RECT& rect, CWnd* parent, UINT id);
    void SetRange(int least, int most, bool redraw = false);
    int GetPos() const { return static_cast<int>(SendMessage(TBM_GETPOS)); }
    void SetPos(int position) { SendMessage(TBM_SETPOS, TRUE, position); }
    void SetPageSize(int size) { SendMessage(TBM_SETPAGESIZE, 0, size); }
    void SetLineSize(int size) { SendMessage(TBM_SETLINESIZE, 0, size); }
};

class CProgressCtrl : public CWnd {
    DECLARE_DYNAMIC(CProgressCtrl)
public:
    bool Create(DWORD style, const RECT& rect, CWnd* parent, UINT id);
    void SetRange(int least, int most) { SendMessage(PBM_SETRANGE32, static_cast<WPARAM>(least), most); }
    int SetPos(int position) { return static_cast<int>(SendMessage(PBM_SETPOS, static_cast<WPARAM>(position))); }
    int GetPos() const { return static_cast<int>(SendMessage(PBM_GETPOS)); }
};
