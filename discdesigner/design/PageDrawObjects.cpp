#include "discdesigner/design/PageDrawObjects.h"

#include "discdesigner/design/PageThemes.h"
#include "discdesigner/rendering/DrawObjects.h"
#include "discdesigner/templates/MenuResources.h"
#include "discdesigner/templates/XmlLayout.h"

namespace {

using Objects = std::vector<Kernel::CPtr<DrawObject>>;

O2DLtTranslate InUnits(const O2DLtTranslate& pixels) {
    return {std::floor(pixels.GetX() + 0.5) * MenuUnits::PerPixel,
            std::floor(pixels.GetY() + 0.5) * MenuUnits::PerPixel};
}

// What the user moved, turned and sized, on top of what the layout says.
void Add(const XmlPlacement& placement, XmlTransform& item) {
    item.SetTranslate(item.GetTranslate() + placement.translate);
    item.SetRotate(item.GetRotate() + placement.rotate);
    item.SetScale(item.GetScale() + placement.scale);
}

void Place(XmlItem& item, const XmlItem& place, const XmlPlacement& placement) {
    item.SetDim(MenuUnits::GetSize(place.GetDim()));
    item.SetScale(place.GetScale());
    item.SetTranslate(InUnits(place.GetTranslate()));
    item.SetTranslateAlign(place.GetTranslateAlign());
    item.SetRotate(place.GetRotate());
    item.SetID(place.GetID());
    Add(placement, item);
}

// The whole picture of a button, as large as fits into its place, in the middle of that.
void PlaceButton(XmlButton& button, const XmlButton& place, const XmlPlacement& placement) {
    const CSize size = button.GetDim(), room = MenuUnits::GetSize(place.GetDim());
    const double width = room.cx * place.GetScale().GetRx(), height = room.cy * place.GetScale().GetRy();
    O2DDblQuad box(O2DDblRect(0, 0, width, height));
    box.Transform(place.GetRotate());
    button.SetTranslate(InUnits(place.GetTranslate()) +
                        O2DLtTranslate(box.GetMidPoint() - box.GetAlignPoint(place.GetTranslateAlign())));
    button.SetTranslateAlign(XmlTransform::Centre);
    const double scale = size.cx > 0 && size.cy > 0 ? std::min(width / size.cx, height / size.cy) : 1;
    button.SetScale({scale, scale});
    Add(placement, button);
}

void SetStyle(XmlText& text, const PageLook::Text& style) {
    if (style.pointSize > 0) { // else the layout's
        text.SetPointSize(style.pointSize);
    }
    text.SetFont(style.font);
    text.SetBold(style.bold);
    text.SetItalic(style.italic);
    text.SetUnderline(style.underline);
    text.SetColour(style.colour);
    text.SetOpacity(style.opacity);
}

// They grow with the text.
CLayerEffects GetTextEffects(const std::vector<CString>& names, const XmlText& text, int sizeOfEffects,
                             int sizeInLayout) {
    CLayerEffects effects = GetLayerEffects(names);
    const int size = sizeOfEffects > 0 ? sizeOfEffects : sizeInLayout * MenuUnits::PerPoint;
    effects.SetScale(size > 0 ? static_cast<double>(text.GetPointSize()) / size : 1);
    return effects;
}

// The picture of a chapter, in a shape or a frame. Null for other styles.
Kernel::CPtr<DrawObject> MakeThumbnail(const XmlItem& style, const XmlItem& place, int index, const XmlPage& page) {
    const XmlPlacement placement = XmlPage::Placements::Get(page.GetPlacements().thumbnails, index);
    if (const auto* const shape = dynamic_cast<const XmlQuickShapeItem*>(&style)) {
        const Kernel::CPtr<QSDrawObject> object = new QSDrawObject(*shape);
        object->SetBorderColour(page.GetLook().borderColour);
        object->SetBorderOpacity(page.GetLook().borderOpacity);
        object->SetLayerEffects(GetLayerEffects(page.GetEffects().item)); // frames have their own
        Place(*object, place, placement);
        return object;
    }
    if (const auto* const frame = dynamic_cast<const XmlImageItem*>(&style)) {
        const Kernel::CPtr<ImageDrawObject> object = new ImageDrawObject(*frame);
        Place(*object, place, placement);
        return object;
    }
    return nullptr;
}

void AddChapters(Objects& objects, const XmlPage& page, const XmlLayout& layout, const PageContent& content) {
    const PageLook& look = page.GetLook();
    const auto* const style = MenuResources::Find<XmlItem>(MenuPlaces::Items, look.item);
    if (!style || content.chapters.empty()) {
        return;
    }
    Objects labels;
    for (int i = 0; i < layout.GetNumItems(); ++i) {
        const XmlItem& place = *layout.GetItemFromIndex(i);
        const PageChapter* const chapter =
            i < std::ssize(content.chapters) ? &content.chapters[static_cast<std::size_t>(i)] : nullptr;
        if (const Kernel::CPtr<DrawObject> thumbnail = MakeThumbnail(*style, place, i, page)) {
            thumbnail->SetVisible(content.showChapters);
            thumbnail->SetPlace(i, !chapter);
            if (chapter) {
                thumbnail->SetPosterFrame(chapter->posterFrame);
            }
            objects.push_back(thumbnail);
        }
        if (const XmlLabel* const ofPlace = place.GetLabel()) {
            const Kernel::CPtr<LabelDrawObject> label = new LabelDrawObject(*ofPlace);
            label->SetPlace(i, !chapter);
            label->SetText(chapter ? chapter->text : CString());
            SetStyle(*label, look.label);
            label->SetLayerEffects(GetTextEffects(page.GetEffects().label, *label, page.GetEffectSizes().label,
                                                  layout.GetFirstLabel()->GetPointSize()));
            Add(XmlPage::Placements::Get(page.GetPlacements().labels, i), *label);
            labels.emplace_back(label);
        }
    }
    objects.insert(objects.end(), labels.begin(), labels.end());
}

void AddButton(Objects& objects, const XmlPage& page, const XmlButton* place) {
    if (place) {
        const Kernel::CPtr<ButtonDrawObject> button = new ButtonDrawObject(*place);
        button->SetImageSymbol(GetThemeButtonImageSymbol(page.GetLook().buttonTheme, place->GetAction()));
        PlaceButton(*button, *place, page.GetPlacements().GetButton(place->GetAction()));
        button->SetLayerEffects(GetLayerEffects(page.GetEffects().button));
        objects.emplace_back(button);
    }
}

void AddTitle(Objects& objects, const XmlPage& page, const XmlTitle* place) {
    if (place) {
        const Kernel::CPtr<TitleDrawObject> title = new TitleDrawObject(*place);
        title->SetText(page.GetLook().titleText);
        SetStyle(*title, page.GetLook().title);
        title->SetLayerEffects(
            GetTextEffects(page.GetEffects().title, *title, page.GetEffectSizes().title, place->GetPointSize()));
        Add(page.GetPlacements().title, *title);
        objects.emplace_back(title);
    }
}

void AddBackground(Objects& objects, const XmlPage& page, double moment) {
    const CString& name = page.GetLook().background;
    if (const auto* const background = MenuResources::Find<XmlBackground>(MenuPlaces::Backgrounds, name)) {
        objects.emplace_back(new BackgroundDrawObject(*background));
    } else if (name == XmlUserResourceBackground::m_csFixedName) {
        XmlUserResourceBackground ofUser;
        ofUser.SetLiteralPath(page.GetUserBackground());
        const Kernel::CPtr<BackgroundDrawObject> film = new BackgroundDrawObject(ofUser);
        film->SetMoment(page.GetAnimateBackground() ? moment : 0);
        objects.emplace_back(film);
    }
}

} // namespace

const XmlLayout* GetLayout(const XmlPage& page) {
    const MenuResources* const resources = MenuResources::Get();
    const auto* const layouts = resources ? resources->GetMultiDocSizeLayout(page.GetLook().layout) : nullptr;
    return layouts ? layouts->GetLayout(resources->GetDocSize()) : nullptr;
}

std::vector<Kernel::CPtr<DrawObject>> CreateDrawObjects(const XmlPage& page, const PageContent& content) {
    Objects objects;
    if (MenuResources::Get()) {
        AddBackground(objects, page, content.seconds);
        if (const XmlLayout* const layout = GetLayout(page)) {
            AddChapters(objects, page, *layout, content);
            AddButton(objects, page, layout->GetBackwardBtn());
            AddButton(objects, page, layout->GetForwardBtn());
            AddTitle(objects, page, layout->GetTitle());
        }
    }
    return objects;
}

RendererInfo GetRendererInfo(const XmlPage& page) {
    RendererInfo info;
    if (const XmlLayout* const layout = GetLayout(page)) {
        info.layoutDocSize = layout->GetDocSize();
        info.logicalRect = MenuResources::Get()->GetDocSize().GetLayoutSafeLogicalRect(info.layoutDocSize);
    }
    return info;
}
