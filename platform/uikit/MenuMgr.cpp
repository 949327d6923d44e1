#include "platform/uikit/MenuMgr.h"

#include "platform/uikit/BitmapManager.h"

OUIMenuMgr& OUIMenuMgr::Instance() {
    static auto* instance = new OUIMenuMgr;
    return *instance;
}

void OUIMenuMgr::SetBitmapManager(const OUIBitmapManager* manager) {
    m_pictures = manager;
    SetMenuPictures([this](UINT command) { return m_pictures ? m_pictures->GetPicture(command) : PixelView(); });
}

bool OUIMenuMgr::RegisterDefaultMenu(const CString& name, UINT menu, int position) {
    m_places[name] = {menu, position};
    return GetDefaultMenu(name) != nullptr;
}

std::unique_ptr<CMenu> OUIMenuMgr::GetDefaultMenu(const CString& name) const {
    const auto place = m_places.find(name);
    CMenu menu;
    if (place == m_places.end() || !menu.LoadMenu(place->second.menu)) {
        return nullptr;
    }
    const int position = place->second.position;
    return position < menu.GetMenuItemCount() ? std::move(menu.Items()[static_cast<std::size_t>(position)].popup)
                                              : nullptr;
}

int OUIMenuSession::TrackPopupMenu(UINT flags, int x, int y, CWnd* owner) const {
    return m_menu ? m_menu->TrackPopupMenu(flags, x, y, owner) : 0;
}

void OUIPopupMenu::AddItem(UINT id, const CString& text, UINT pictureOf) {
    AppendMenu(MF_STRING, id, text);
    Items().back().picture = pictureOf;
}
