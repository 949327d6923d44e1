#include "discdesigner/design/PageCapture.h"

#include "discdesigner/design/PageThemes.h"
#include "discdesigner/templates/MenuResources.h"
#include "discdesigner/templates/MenuUnits.h"

#include <cmath>

namespace {

int ToPixels(double units) {
    return static_cast<int>(std::lround(units / MenuUnits::PerPixel));
}
int ToPoints(int units) {
    return static_cast<int>(std::lround(static_cast<double>(units) / MenuUnits::PerPoint));
}

void TakePlace(XmlItem& place, const XmlItem& drawn) {
    const O2DLtTranslate& at = drawn.GetTranslate();
    place.SetTranslate({static_cast<double>(ToPixels(at.GetX())), static_cast<double>(ToPixels(at.GetY()))});
    place.SetTranslateAlign(drawn.GetTranslateAlign());
    place.SetRotate(drawn.GetRotate());
}

void TakeText(XmlText& place, const XmlText& drawn) {
    TakePlace(place, drawn);
    place.SetAlign(drawn.GetAlign());
    place.SetPointSize(ToPoints(drawn.GetPointSize()));
}

void TakePicture(XmlItem& place, const XmlItem& drawn) {
    TakePlace(place, drawn);
    place.SetDim({ToPixels(drawn.GetDim().cx), ToPixels(drawn.GetDim().cy)});
    place.SetScale(drawn.GetScale());
}

void TakePlaces(XmlLayout& layout, const std::vector<Kernel::CPtr<DrawObject>>& objects) {
    for (const Kernel::CPtr<DrawObject>& object : objects) {
        const PageElement element = GetElement(*object);
        const auto* const drawn = dynamic_cast<const XmlItem*>(object.Get());
        XmlItem* const item = layout.GetItemFromIndex(element.index);
        if (element.kind == PageElement::Title) {
            TakeText(*layout.GetTitle(), dynamic_cast<const XmlText&>(*drawn));
        } else if (element.kind == PageElement::Label) {
            TakeText(*item->GetLabel(), dynamic_cast<const XmlText&>(*drawn));
        } else if (element.kind == PageElement::Thumbnail) {
            TakePicture(*item, *drawn);
        } else if (element.kind == PageElement::Button) {
            TakePlace(*layout.GetButton(element.GetAction()), *drawn);
        }
    }
}

} // namespace

Kernel::CPtr<XmlMultiDocSizeLayout> CaptureLayout(const BurnDoc& document, const Page& page, const CString& name) {
    const MenuResources* const resources = MenuResources::Get();
    const auto* const original = resources ? resources->GetMultiDocSizeLayout(page.GetLook().layout) : nullptr;
    const XmlLayout* const current = GetLayout(page);
    if (!original || !current) {
        return nullptr;
    }
    PageContent content = document.GetPageContent(page);
    content.showChapters = true;
    content.chapters.resize(static_cast<std::size_t>(current->GetNumItems())); // else the last row is not where it was
    const Kernel::CPtr<XmlMultiDocSizeLayout> captured = new XmlMultiDocSizeLayout;
    captured->SetName(name);
    for (const XmlLayout* const layout : original->GetObjects<XmlLayout>()) {
        const Kernel::CPtr<XmlLayout> copy = layout->CloneUnique();
        if (layout == current) {
            TakePlaces(*copy, CreateDrawObjects(page, content));
        }
        captured->AddObject(copy);
    }
    return captured;
}

Kernel::CPtr<XmlTemplate> CaptureTemplate(const Page& page, const CString& name) {
    const Kernel::CPtr<XmlTemplate> captured = new XmlTemplate;
    captured->SetName(name);
    captured->look = page.GetLook();
    captured->titleEffectTheme = FindEffectTheme(page.GetEffects().title);
    captured->labelEffectTheme = FindEffectTheme(page.GetEffects().label);
    captured->itemEffectTheme = FindEffectTheme(page.GetEffects().item);
    captured->buttonEffectTheme = FindEffectTheme(page.GetEffects().button);
    captured->titleEffectPtSize = ToPoints(page.GetEffectSizes().title);
    captured->labelEffectPtSize = ToPoints(page.GetEffectSizes().label);
    captured->itemFlyoverColour = page.GetItemFlyover().colour;
    captured->itemFlyoverOpacity = page.GetItemFlyover().opacity;
    return captured;
}
