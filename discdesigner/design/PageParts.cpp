#include "discdesigner/design/PageParts.h"

#include "discdesigner/design/PageDrawObjects.h"
#include "discdesigner/design/PageThemes.h"
#include "discdesigner/templates/MenuResources.h"
#include "discdesigner/templates/XmlEffects.h"
#include "discdesigner/templates/XmlLayout.h"
#include "discdesigner/templates/XmlValues.h"
#include "platform/base/Translation.h"
#include "platform/common/FileName.h"

namespace {

using Names = std::vector<CString>;

// The values of a part by which objects of a gallery change it.
struct Values {
    CString& style; // the font of a text, the shape or frame of a picture
    CString& colour;
    CString& opacity;
    Names& effects;
};

Values GetValues(PagePart part, PageLook& look, XmlPage::Effects& effects) {
    switch (part) {
    case PagePart::Title:
        return {look.title.font, look.title.colour, look.title.opacity, effects.title};
    case PagePart::Labels:
        return {look.label.font, look.label.colour, look.label.opacity, effects.label};
    default:
        return {look.item, look.borderColour, look.borderOpacity, effects.item};
    }
}

Names GetNames(const XmlObjectCollection& objects) {
    Names names;
    for (int i = 0; i < objects.GetNumObjects(); ++i) {
        names.push_back(objects.GetObjectFromIndex(i)->GetName());
    }
    return names;
}

// There is one effect of each type.
void AddEffect(Names& names, const XmlEffect& added) {
    std::erase_if(names, [&](const CString& name) {
        const auto* const effect = MenuResources::Find<XmlEffect>(MenuPlaces::Effects, name);
        return !effect || effect->GetType() == added.GetType();
    });
    names.push_back(added.GetName());
}

void Apply(const Values& values, const XmlObject& object) {
    if (dynamic_cast<const XmlColour*>(&object)) {
        values.colour = object.GetName();
    } else if (dynamic_cast<const XmlOpacity*>(&object)) {
        values.opacity = object.GetName();
    } else if (const auto* const theme = dynamic_cast<const XmlEffectTheme*>(&object)) {
        values.effects = GetNames(*theme);
    } else if (const auto* const effect = dynamic_cast<const XmlEffect*>(&object)) {
        AddEffect(values.effects, *effect);
    } else {
        values.style = object.GetName();
    }
}

bool Uses(const Values& values, const XmlObject& object) {
    if (dynamic_cast<const XmlColour*>(&object)) {
        return values.colour == object.GetName();
    }
    if (dynamic_cast<const XmlOpacity*>(&object)) {
        return values.opacity == object.GetName();
    }
    if (const auto* const theme = dynamic_cast<const XmlEffectTheme*>(&object)) {
        return HasSameNames(values.effects, GetNames(*theme));
    }
    if (dynamic_cast<const XmlEffect*>(&object)) {
        return std::ranges::find(values.effects, object.GetName()) != values.effects.end();
    }
    const bool isFont = dynamic_cast<const XmlFont*>(&object) != nullptr;
    return (isFont ? MenuResources::Get()->ValidateFontFace(values.style) : values.style) == object.GetName();
}

} // namespace

void ApplyObject(XmlPage& page, PagePart part, const XmlObject& object) {
    PageLook look = page.GetLook();
    XmlPage::Effects effects = page.GetEffects();
    if (const auto* const whole = dynamic_cast<const XmlTemplate*>(&object)) {
        const CString text = look.titleText;
        ApplyTemplate(page, *whole);
        if (!text.IsEmpty() && text != page.GetLook().titleText) {
            look = page.GetLook();
            look.titleText = text;
            page.SetLook(look);
        }
        return FitTexts(page);
    }
    if (dynamic_cast<const XmlMultiDocSizeLayout*>(&object)) {
        page.SetLayout(object.GetName());
        return FitTexts(page);
    }
    if (const auto* const picture = dynamic_cast<const XmlUserResourceBackground*>(&object)) {
        page.SetUserBackground(picture->GetLiteralPath());
        look.background = picture->GetName();
    } else if (part == PagePart::Background) {
        look.background = object.GetName();
    } else if (part == PagePart::Buttons) {
        look.buttonTheme = object.GetName();
    } else {
        Apply(GetValues(part, look, effects), object);
        page.SetEffects(effects);
    }
    page.SetLook(look);
}

bool UsesObject(const XmlPage& page, PagePart part, const XmlObject& object) {
    PageLook look = page.GetLook();
    if (const auto* const whole = dynamic_cast<const XmlTemplate*>(&object)) {
        return MatchesTemplate(page, *whole);
    }
    if (const auto* const picture = dynamic_cast<const XmlUserResourceBackground*>(&object)) {
        return look.background == picture->GetName() && page.GetUserBackground() == picture->GetLiteralPath();
    }
    switch (part) {
    case PagePart::Layout:
        return look.layout == object.GetName();
    case PagePart::Background:
        return look.background == object.GetName();
    case PagePart::Buttons:
        return look.buttonTheme == object.GetName();
    default:
        XmlPage::Effects effects = page.GetEffects();
        return Uses(GetValues(part, look, effects), object);
    }
}

// --- Folders ---------------------------------------------------------------------------------------------------------
namespace {

template<class Object>
GalleryFolder MakeFolder(const CString& name, const XmlObjectDir& dir) {
    XmlObjectCollection all; // they may lie in collections
    for (XmlObject* const object : dir.GetObjects(true)) {
        all.AddObject(object);
    }
    GalleryFolder folder{name, {}};
    for (Object* const object : all.GetObjects<Object>()) {
        folder.objects.emplace_back(object);
    }
    for (int i = 0; dir.GetNumChildren() > 1 && i < dir.GetNumChildren(); ++i) {
        const XmlObjectDir& within = *dir.GetChildFromIndex(i);
        folder.folders.push_back(MakeFolder<Object>(OCFileName::GetFile(within.GetLiteralDir()), within));
    }
    return folder;
}

template<class Object>
GalleryFolder MakeFolder(const CString& name, MenuPlaces::Category category) {
    return MakeFolder<Object>(name, MenuResources::Get()->GetDir(category));
}

// Themes for texts and for pictures lie in folders of their own.
GalleryFolder MakeThemes(const char16_t* which) {
    GalleryFolder all = MakeFolder<XmlEffectTheme>(ListText(u"Styles"), MenuPlaces::EffectThemes);
    for (GalleryFolder& folder : all.folders) {
        if (folder.name == which) {
            return {all.name, folder.objects};
        }
    }
    return all;
}

std::vector<GalleryFolder> GetTextGallery() {
    return {MakeFolder<XmlFont>(ListText(u"Fonts"), MenuResources::Get()->GetFonts()), MakeThemes(u"Texts"),
            MakeFolder<XmlColour>(ListText(u"Colours"), MenuPlaces::Colours),
            MakeFolder<XmlOpacity>(ListText(u"Opacity"), MenuPlaces::Opacities),
            MakeFolder<XmlEffect>(ListText(u"Effects"), MenuPlaces::Effects)};
}

} // namespace

std::vector<GalleryFolder> GetGallery(PagePart part) {
    if (!MenuResources::Get()) {
        return {};
    }
    switch (part) {
    case PagePart::Template:
        return {MakeFolder<XmlTemplate>(ListText(u"All templates"), MenuPlaces::Templates)};
    case PagePart::Background:
        return {MakeFolder<XmlBackground>(ListText(u"All backgrounds"), MenuPlaces::Backgrounds),
                {ListText(u"My pictures"), {}, {}, true}};
    case PagePart::Layout:
        return {MakeFolder<XmlMultiDocSizeLayout>(ListText(u"All layouts"), MenuPlaces::Layouts)};
    case PagePart::Thumbnails:
        return {MakeFolder<XmlItem>(ListText(u"Shapes and frames"), MenuPlaces::Items), MakeThemes(u"Pictures"),
                MakeFolder<XmlColour>(ListText(u"Border colours"), MenuPlaces::Colours),
                MakeFolder<XmlOpacity>(ListText(u"Border opacity"), MenuPlaces::Opacities),
                MakeFolder<XmlEffect>(ListText(u"Effects"), MenuPlaces::Effects)};
    case PagePart::Buttons:
        return {MakeFolder<XmlButtonTheme>(ListText(u"Buttons"), MenuPlaces::ButtonThemes)};
    default:
        return GetTextGallery();
    }
}
