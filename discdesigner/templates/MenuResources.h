#pragma once

// What menus are made of on this machine: the galleries with their files, the fonts, and the format of the disc that
// the menus are for. There is one at a time, which pages, templates and drawings ask. It is made on the thread of the
// user interface before the first page, and must outlive every drawing; then any thread may ask it.

#include "discdesigner/templates/DocSize.h"
#include "discdesigner/templates/FilmFrames.h"
#include "discdesigner/templates/SyncBitmapCache.h"
#include "discdesigner/templates/XmlCollections.h"

#include <array>

class XmlMultiDocSizeLayout;

// Where everything lies.
struct MenuPlaces {
    enum Category {
        Images,
        Music,
        Effects,
        EffectThemes,
        Items,
        AdditionalLayouts,
        Layouts,
        Templates,
        Backgrounds,
        Colours,
        Fills,
        Opacities,
        Buttons,
        ButtonThemes,
        CategoryCount
    };
    struct Objects {
        CString folder;
        CString archive; // of the same objects; read instead when it is there
    };
    std::array<Objects, CategoryCount> categories;
    XmlResource xml, items, music, buttons, backgrounds; // the folders of objects, and of the files that they name
    CString defaultTemplate, defaultLayout;
};

class MenuResources {
public:
    explicit MenuResources(const MenuPlaces& places);
    ~MenuResources();
    MenuResources(const MenuResources&) = delete;
    MenuResources& operator=(const MenuResources&) = delete;
    static MenuResources* Get(); // null while there is none

    // The object of a category with this name, whatever the case of its letters. Null when there is none.
    template<class T>
    static T* Find(MenuPlaces::Category category, const CString& name) {
        return Get() ? Get()->GetDir(category).GetObjectFromName<T>(name) : nullptr;
    }

    bool IsComplete() const; // nothing is missing that every menu needs

    const XmlObjectDir& GetImages() const { return GetDir(MenuPlaces::Images); }
    const XmlObjectDir& GetMusic() const { return GetDir(MenuPlaces::Music); }
    const XmlObjectDir& GetEffects() const { return GetDir(MenuPlaces::Effects); }
    const XmlObjectDir& GetEffectThemes() const { return GetDir(MenuPlaces::EffectThemes); }
    const XmlObjectDir& GetItems() const { return GetDir(MenuPlaces::Items); }
    const XmlObjectDir& GetTemplates() const { return GetDir(MenuPlaces::Templates); }
    const XmlObjectDir& GetBackgrounds() const { return GetDir(MenuPlaces::Backgrounds); }
    const XmlObjectDir& GetColours() const { return GetDir(MenuPlaces::Colours); }
    const XmlObjectDir& GetFills() const { return GetDir(MenuPlaces::Fills); }
    const XmlObjectDir& GetOpacities() const { return GetDir(MenuPlaces::Opacities); }
    const XmlObjectDir& GetButtons() const { return GetDir(MenuPlaces::Buttons); }
    const XmlObjectDir& GetButtonThemes() const { return GetDir(MenuPlaces::ButtonThemes); }
    const XmlObjectDir& GetFonts() const { return m_fonts; } // those installed
    const XmlObjectDir& GetDir(MenuPlaces::Category category) const { return *m_dirs[category]; }
    // Of the layouts, then of the additional ones; null when neither has it.
    const XmlMultiDocSizeLayout* GetMultiDocSizeLayout(const CString& name, bool withAdditional = true) const;

    const MenuPlaces& GetPlaces() const { return m_places; }
    SyncBitmapCache& GetPictures() const { return m_pictures; }
    bool CanShow(const CString& userPicture) const {
        return m_pictures.GetUserPicture(userPicture).bitmap;
    }                                                    // or a film
    FilmFrames& GetFilm() const { return m_film; }       // the one that moves
    CString ValidateFontFace(const CString& face) const; // the face itself if it is installed, else a similar one

    const DocSize& GetDocSize() const { return m_docSize; } // on the thread of the user interface
    void SetDocSize(const DocSize& docSize) { m_docSize = docSize; }

private:
    const MenuPlaces m_places;
    std::array<std::unique_ptr<XmlObjectDir>, MenuPlaces::CategoryCount> m_dirs;
    XmlObjectDir m_fonts;
    mutable SyncBitmapCache m_pictures;
    mutable FilmFrames m_film;
    DocSize m_docSize{DocSize::PAL_DVD_WIDESCREEN};
};
