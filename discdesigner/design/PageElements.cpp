#include "discdesigner/design/PageElements.h"

#include "discdesigner/rendering/DrawObjects.h"

PageElement GetElement(const DrawObject& object) {
    if (const auto* const button = dynamic_cast<const XmlButton*>(&object)) {
        return {PageElement::Button, button->GetAction()};
    }
    if (dynamic_cast<const XmlTitle*>(&object)) {
        return {PageElement::Title};
    }
    if (dynamic_cast<const XmlLabel*>(&object)) {
        return {PageElement::Label, object.GetPlace()};
    }
    return dynamic_cast<const XmlItem*>(&object) ? PageElement{PageElement::Thumbnail, object.GetPlace()}
                                                 : PageElement();
}

const DrawObject* FindDrawObject(const std::vector<Kernel::CPtr<DrawObject>>& objects, const PageElement& element) {
    const auto found = std::ranges::find(objects, element, [](const auto& object) { return GetElement(*object); });
    return found == objects.end() ? nullptr : found->Get();
}

PageDrawObjectPositions::PageDrawObjectPositions(const std::vector<Kernel::CPtr<DrawObject>>& objects) {
    for (const Kernel::CPtr<DrawObject>& object : objects) {
        const auto* const item = dynamic_cast<const XmlItem*>(object.Get());
        if (!item) {
            continue; // the background
        }
        const auto* const title = dynamic_cast<const TitleDrawObject*>(item);
        const auto* const label = dynamic_cast<const LabelDrawObject*>(item);
        const bool hasChapter = !object->GetEmptyPlace();
        const O2DDblPoint anchor(item->GetTranslate().GetX(), item->GetTranslate().GetY());
        m_places.push_back({GetElement(*object),
                            title                 ? GetQuadsOfWord(*title)
                            : label && hasChapter ? GetQuadsOfWord(*label)
                                                  : object->GetLogicalQuads(),
                            anchor, hasChapter, object->GetVisible()});
    }
}

const PageDrawObjectPositions::Place* PageDrawObjectPositions::Find(const PageElement& element) const {
    const auto found = std::ranges::find(m_places, element, &Place::element);
    return found == m_places.end() ? nullptr : &*found;
}

std::vector<std::pair<int, CRect>> PageDrawObjectPositions::GetThumbnails() const {
    std::vector<std::pair<int, CRect>> thumbnails;
    for (const Place& place : m_places) {
        if (place.element.kind == PageElement::Thumbnail && place.hasChapter && place.isVisible) {
            thumbnails.emplace_back(place.element.index, place.quads.border.GetBBox().Round());
        }
    }
    return thumbnails;
}

std::vector<int> PageDrawObjectPositions::GetThumbnailsOutsideSafeArea(CRect safe) const {
    constexpr int Margin = 3 * MenuUnits::PerPixel;
    safe.DeflateRect(Margin, Margin);
    std::vector<int> outside;
    for (const auto& [index, box] : GetThumbnails()) {
        if ((box & safe) != box) {
            outside.push_back(index);
        }
    }
    return outside;
}

std::vector<int> PageDrawObjectPositions::GetOverlappingThumbnails() const {
    const std::vector<std::pair<int, CRect>> thumbnails = GetThumbnails();
    std::vector<int> overlapping;
    for (const auto& [index, box] : thumbnails) {
        const auto overlaps = [&, index = index, box = box](const std::pair<int, CRect>& other) {
            return other.first != index && !(box & other.second).IsRectEmpty();
        };
        if (std::ranges::any_of(thumbnails, overlaps)) {
            overlapping.push_back(index);
        }
    }
    return overlapping;
}
