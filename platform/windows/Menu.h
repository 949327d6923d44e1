#pragma once

// Menus: plain lists of items, from the program's resources or made by hand, shown in a frame or anywhere. For the
// user-interface thread.
//
// Before a popup opens, its owner gets WM_INITMENUPOPUP; by default it brings the items up to date by its update
// handlers. A chosen item posts its command to the owner; while the pointer is over an item the owner gets
// WM_MENUSELECT.

#include "platform/base/Resources.h"
#include "platform/base/String.h"
#include "platform/windows/Pixels.h"

#include <functional>
#include <memory>
#include <vector>

class CCmdTarget;
class CWnd;

// How an item is named: by its command, also in popups below, or by its place, counted from 0.
inline constexpr UINT MF_BYCOMMAND = 0x0000;
inline constexpr UINT MF_BYPOSITION = 0x0400;
// What it is, and how it looks.
inline constexpr UINT MF_STRING = 0x0000;
inline constexpr UINT MF_SEPARATOR = 0x0800;
inline constexpr UINT MF_ENABLED = 0x0000;
inline constexpr UINT MF_GRAYED = 0x0001;
inline constexpr UINT MF_UNCHECKED = 0x0000;
inline constexpr UINT MF_CHECKED = 0x0008;
inline constexpr UINT MF_POPUP = 0x0010;

// TrackPopupMenu
inline constexpr UINT TPM_LEFTBUTTON = 0x0000;
inline constexpr UINT TPM_RIGHTBUTTON = 0x0002;
inline constexpr UINT TPM_LEFTALIGN = 0x0000;
inline constexpr UINT TPM_CENTERALIGN = 0x0004;
inline constexpr UINT TPM_RIGHTALIGN = 0x0008;
inline constexpr UINT TPM_BOTTOMALIGN = 0x0020;
inline constexpr UINT TPM_RETURNCMD = 0x0100; // answers the command instead of sending it; the owner updates no items

class CMenu {
public:
    struct Item {
        UINT id = 0;  // its command; 0 for separators and popups
        CString text; // "&New\tCtrl+N"
        bool separator = false;
        bool enabled = true;
        bool checked = false;
        bool radio = false; // checked with a dot
        UINT picture = 0;   // the command whose picture it shows
        std::unique_ptr<CMenu> popup;
    };

    CMenu() = default;
    CMenu(const CMenu&) = delete;
    CMenu& operator=(const CMenu&) = delete;

    bool CreateMenu() { return m_items.clear(), true; }
    bool CreatePopupMenu() { return CreateMenu(); }
    bool LoadMenu(UINT id); // from the resources; false when there is none

    int GetMenuItemCount() const { return static_cast<int>(m_items.size()); }
    UINT GetMenuItemID(int position) const; // 0 for a separator, 0xFFFFFFFF for a popup or outside
    CMenu* GetSubMenu(int position) const;  // null when the item has none
    CString GetMenuString(UINT item, UINT flags) const;
    int GetMenuString(UINT item, CString& text, UINT flags) const;

    bool AppendMenu(UINT flags, UINT id = 0, const CString& text = {});
    bool InsertMenu(UINT before, UINT flags, UINT id = 0, const CString& text = {}); // at the end when not found
    CMenu* InsertPopup(int position, const CString& text);                           // an empty one; -1: at the end
    bool ModifyMenu(UINT item, UINT flags, UINT id, const CString& text);
    bool DeleteMenu(UINT item, UINT flags); // with its popup
    bool EnableMenuItem(UINT item, UINT flags);
    bool CheckMenuItem(UINT item, UINT flags);

    // Null when there is no such item. It lives until the menu changes.
    Item* FindItem(UINT item, UINT flags);
    const Item* FindItem(UINT item, UINT flags) const { return const_cast<CMenu*>(this)->FindItem(item, flags); }
    std::vector<Item>& Items() { return m_items; }

    // Shows the menu at a point of the screen and returns when it has closed: with TPM_RETURNCMD the command, 0 when
    // nothing was chosen, else whether it could be shown.
    int TrackPopupMenu(UINT flags, int x, int y, CWnd* owner, const RECT* = nullptr);

    HMENU GetSafeHmenu() const { return reinterpret_cast<HMENU>(const_cast<CMenu*>(this)); }
    static CMenu* FromHandle(HMENU menu) { return reinterpret_cast<CMenu*>(menu); }

private:
    CMenu* MenuOfItem(UINT wanted, UINT flags);

    std::vector<Item> m_items;
};

bool CloseMenus(); // all that are open; false: none was

// Lets the target's update handlers set the look of all items. Those whose command nobody handles are disabled.
void UpdateMenuItems(CMenu* menu, CCmdTarget* target);

// The picture beside a menu item, by its command; empty bits: none. The memory must stay while menus are shown.
void SetMenuPictures(std::function<PixelView(UINT command)> pictureOf);

// The bar of a top-level window. The menu must outlive the window or be taken away; null: no bar.
void SetMenu(HWND window, CMenu* menu);
CMenu* GetMenu(HWND window);
void DrawMenuBar(HWND window); // after the menu's own items have changed
