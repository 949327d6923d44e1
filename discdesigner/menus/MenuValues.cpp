#include "discdesigner/menus/MenuValues.h"

#include "platform/base/Path.h"

MenuPlaces GetInstalledMenus() {
    const CString objects = GetProgramFolder() + u"/menus";
    const CString pictures = GetProgramFolder() + u"/pictures/discdesigner/menus";
    MenuPlaces places;
    const std::pair<MenuPlaces::Category, const char16_t*> folders[] = {
        {MenuPlaces::Images, u"Images"},
        {MenuPlaces::Music, u"Music"},
        {MenuPlaces::Effects, u"Effects"},
        {MenuPlaces::EffectThemes, u"Effect Themes"},
        {MenuPlaces::Items, u"Items"},
        {MenuPlaces::AdditionalLayouts, u"Additional Layouts"},
        {MenuPlaces::Layouts, u"Layouts"},
        {MenuPlaces::Templates, u"Templates"},
        {MenuPlaces::Backgrounds, u"Backgrounds"},
        {MenuPlaces::Colours, u"Colours"},
        {MenuPlaces::Fills, u"Fills"},
        {MenuPlaces::Opacities, u"Opacities"},
        {MenuPlaces::Buttons, u"Buttons"},
        {MenuPlaces::ButtonThemes, u"Button Themes"},
    };
    for (const auto& [category, name] : folders) {
        const CString folder = objects + u"/" + name;
        places.categories[category] = {folder, folder + u".axml"};
    }
    places.xml = {objects, u"$Menus"};
    places.items = {pictures + u"/frames", u"$Frames"};
    places.buttons = {pictures + u"/buttons", u"$Buttons"};
    places.backgrounds = {pictures + u"/backgrounds", u"$Backgrounds"};
    places.defaultTemplate = u"Evening";
    places.defaultLayout = u"One large and five small";
    return places;
}
