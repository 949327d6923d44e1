#include "discdesigner/design/PageThemes.h"

#include "discdesigner/templates/MenuResources.h"
#include "discdesigner/templates/MenuUnits.h"
#include "discdesigner/templates/XmlEffects.h"
#include "platform/base/Translation.h"

namespace {

XmlPage::Effects GetEffects(const XmlTemplate& from) {
    return {GetEffectThemeNames(from.titleEffectTheme), GetEffectThemeNames(from.itemEffectTheme),
            GetEffectThemeNames(from.labelEffectTheme), GetEffectThemeNames(from.buttonEffectTheme)};
}

std::vector<CString> GetNames(const XmlEffectTheme& theme) {
    std::vector<CString> names;
    for (const XmlEffect* const effect : theme.GetObjects<XmlEffect>()) {
        names.push_back(effect->GetName());
    }
    return names;
}

// The sizes that the template sets, or else those of the page's layout.
XmlPage::EffectSizes GetEffectSizes(const XmlTemplate& from, const XmlPage& page) {
    const auto getSize = [](const std::optional<std::int32_t>& points, const PageLook::Text& text) {
        return points ? *points * MenuUnits::PerPoint : text.pointSize;
    };
    return {getSize(from.titleEffectPtSize, page.GetLook().title),
            getSize(from.labelEffectPtSize, page.GetLook().label)};
}

} // namespace

bool HasSameNames(std::vector<CString> a, std::vector<CString> b) {
    std::sort(a.begin(), a.end());
    std::sort(b.begin(), b.end());
    return a == b;
}

void ApplyTemplate(XmlPage& page, const XmlTemplate& from) {
    page.SetUserBackground({});
    page.SetUserMusic({});
    page.SetMusicUsage(XmlPage::None);
    PageLook look = from.look;
    look.titleText = Translated(look.titleText); // from now on it is the user's
    page.SetLook(look);
    page.SetLayout(from.look.layout);
    page.SetEffects(GetEffects(from));
    page.SetEffectSizes(GetEffectSizes(from, page));
    page.SetItemFlyover({from.itemFlyoverColour, from.itemFlyoverOpacity});
    page.SetDefaultProperties(true);
}

bool MatchesTemplate(const XmlPage& page, const XmlTemplate& with) {
    const PageLook &a = page.GetLook(), &b = with.look;
    const auto getText = [](const PageLook::Text& text) { return std::tie(text.font, text.colour, text.opacity); };
    const auto getLook = [&](const PageLook& look) {
        return std::tuple_cat(getText(look.title), getText(look.label),
                              std::tie(look.item, look.borderColour, look.borderOpacity, look.background, look.layout));
    };
    const auto hasSameButton = [&](XmlButton::Action action) {
        return GetThemeButtonImageSymbol(a.buttonTheme, action) == GetThemeButtonImageSymbol(b.buttonTheme, action);
    };
    const XmlPage::Effects &mine = page.GetEffects(), its = GetEffects(with);
    return page.GetItemFlyover() == XmlPage::Highlight{with.itemFlyoverColour, with.itemFlyoverOpacity} &&
           getLook(a) == getLook(b) && std::ranges::all_of(XmlButton::Actions, hasSameButton) &&
           HasSameNames(mine.title, its.title) && HasSameNames(mine.item, its.item) &&
           HasSameNames(mine.label, its.label) && HasSameNames(mine.button, its.button);
}

std::vector<CString> GetEffectThemeNames(const CString& name) {
    const auto* const theme = MenuResources::Find<XmlEffectTheme>(MenuPlaces::EffectThemes, name);
    return theme ? GetNames(*theme) : std::vector<CString>();
}

CString FindEffectTheme(const std::vector<CString>& effects) {
    const MenuResources* const resources = MenuResources::Get();
    if (!resources || effects.empty()) {
        return {};
    }
    XmlObjectCollection all; // themes may lie in collections
    for (XmlObject* const object : resources->GetEffectThemes().GetObjects(true)) {
        all.AddObject(object);
    }
    for (const XmlEffectTheme* const theme : all.GetObjects<XmlEffectTheme>()) {
        if (HasSameNames(GetNames(*theme), effects)) {
            return theme->GetName();
        }
    }
    return {};
}

CLayerEffects GetLayerEffects(const std::vector<CString>& names) {
    std::vector<const XmlEffect*> list;
    for (const CString& name : names) {
        if (const auto* const effect = MenuResources::Find<XmlEffect>(MenuPlaces::Effects, name)) {
            list.push_back(effect);
        }
    }
    CLayerEffects effects;
    XmlEffect::ApplyEffects(effects, list);
    return effects;
}

CString GetThemeButtonImageSymbol(const CString& name, XmlButton::Action action) {
    const auto* const theme = MenuResources::Find<XmlButtonTheme>(MenuPlaces::ButtonThemes, name);
    for (int i = 0; theme && i < theme->GetNumObjects(); ++i) {
        const auto* const button =
            MenuResources::Find<XmlButton>(MenuPlaces::Buttons, theme->GetObjectFromIndex(i)->GetName());
        if (button && button->GetAction() == action) {
            return button->GetImageSymbol();
        }
    }
    return {};
}
