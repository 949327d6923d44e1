#pragma once

// The program's context menus by name, and menus with pictures.

#include "platform/windows/Menu.h"

#include <map>

class OUIBitmapManager;

class OUIMenuMgr {
public:
    static OUIMenuMgr& Instance();

    // All menus show its pictures from then on. It must outlive them, or be taken away with null.
    void SetBitmapManager(const OUIBitmapManager* manager);
    const OUIBitmapManager* GetBitmapManager() const { return m_pictures; }

    // The popup at this position of a menu resource; false when there is none.
    bool RegisterDefaultMenu(const CString& name, UINT menu, int position);
    std::unique_ptr<CMenu> GetDefaultMenu(const CString& name) const; // a fresh one, or null

private:
    struct Place {
        UINT menu;
        int position;
    };
    std::map<CString, Place> m_places;
    const OUIBitmapManager* m_pictures = nullptr;
};

// A copy of such a menu, to be changed and shown.
class OUIMenuSession {
public:
    explicit OUIMenuSession(const CString& name) : m_menu(OUIMenuMgr::Instance().GetDefaultMenu(name)) {}
    CMenu* GetMenu() const { return m_menu.get(); } // null when nobody has registered it
    int TrackPopupMenu(UINT flags, int x, int y, CWnd* owner) const;

private:
    std::unique_ptr<CMenu> m_menu;
};

// A menu made by hand, whose pictures may be those of other commands.
class OUIPopupMenu : public CMenu {
public:
    void AddItem(UINT id, const CString& text, UINT pictureOf = 0);
    void AddSeparator() { AppendMenu(MF_SEPARATOR); }
};
