#include "discdesigner/design/PageCmds.h"

#include "discdesigner/design/DesignCmds.h"
#include "discdesigner/templates/XmlFiles.h"
#include "discdesigner/templates/XmlLayout.h"
#include "discdesigner/templates/XmlTemplate.h"
#include "discdesigner/templates/XmlValues.h"

#include <limits>

std::vector<Page*> GetTargetPages(const BurnDoc& document) {
    std::vector<Page*> pages;
    for (int i = 0; i < document.GetNumAllPages(); ++i) {
        if (document.GetInfo().prefs.globalXmlPageApply || i == document.GetActivePageIndex()) {
            pages.push_back(document.GetPage(i));
        }
    }
    return pages;
}

// --- Galleries -----------------------------------------------------------------------------------------------------
void CmdPageApplyXml(BurnDoc& document, PagePart part, const XmlObject& object) {
    const auto* const whole = dynamic_cast<const XmlTemplate*>(&object);
    const CString layout = whole ? whole->look.layout : part == PagePart::Layout ? object.GetName() : CString();
    const bool forAll = document.GetInfo().prefs.globalXmlPageApply;
    if (!layout.IsEmpty() && forAll) { // before the pages count as changed by the user: those without chapters go
        document.ReflowPages(layout);
    }
    for (Page* const page : GetTargetPages(document)) {
        const bool hadFilm = page->HasFilm();
        ApplyObject(*page, part, object);
        if (whole) {
            page->SetSelection({});
        }
        if (page->HasFilm() != hadFilm) {
            page->SetAnimateBackground(!hadFilm);
        }
    }
    document.SetModifiedFlag();
    if (!layout.IsEmpty()) {
        document.ReflowPages();
        document.Tell(Hint(Hint::Pages));
    } else {
        document.Tell(Hint(Hint::Look, forAll ? nullptr : document.GetActivePage()));
    }
}

// --- Texts ---------------------------------------------------------------------------------------------------------
void CmdPageTitleText(BurnDoc& document, const CString& text) {
    for (Page* const page : GetTargetPages(document)) {
        SetTitleText(*page, text);
    }
    document.SetModifiedFlag();
    document.Tell(Hint(Hint::Title, nullptr, true));
}

void CmdPageTextAtts(BurnDoc& document, PagePart part, const std::function<void(PageLook::Text&)>& change) {
    const auto getChanged = [&](const Page& page) {
        PageLook look = page.GetLook();
        change(part == PagePart::Title ? look.title : look.label);
        return look;
    };
    if (getChanged(*document.GetActivePage()) == document.GetActivePage()->GetLook()) {
        return; // the user sees what he wants already
    }
    for (Page* const page : GetTargetPages(document)) {
        page->SetLook(getChanged(*page));
    }
    document.SetModifiedFlag();
    document.Tell(Hint(part == PagePart::Title ? Hint::Title : Hint::Labels, nullptr, true));
}

void CmdPageSetup(BurnDoc& document, const PageSetup& setup, bool forAllPages) {
    document.GetInfo().prefs.globalAnimMusicPageApply = forAllPages;
    bool isChanged = false;
    for (int i = 0; i < document.GetNumAllPages(); ++i) {
        Page& page = *document.GetPage(i);
        if (!forAllPages && i != document.GetActivePageIndex()) {
            continue;
        }
        const CString before = XmlObjectSaver::SaveText(page);
        PageLook look = page.GetLook();
        if (!setup.ownBackground.IsEmpty()) {
            page.SetUserBackground(setup.ownBackground);
            look.background = XmlUserResourceBackground::m_csFixedName;
            page.SetLook(look);
        } else if (look.background == XmlUserResourceBackground::m_csFixedName) {
            look.background = page.GetNonUserBackground();
            page.SetLook(look);
        }
        page.SetMusicUsage(setup.musicUsage);
        page.SetUserMusic(setup.music);
        page.SetAnimateChapters(setup.animateChapters);
        page.SetAnimateLoopSecs(setup.loopSeconds);
        page.SetAnimateBackground(setup.animateBackground); // last: another background may move, or not
        isChanged |= XmlObjectSaver::SaveText(page) != before;
    }
    if (!isChanged) {
        return;
    }
    std::vector<CString> backgrounds = document.GetUserBackgrounds();
    if (XmlUserResource::ValidResourcePath(setup.ownBackground) &&
        std::ranges::find(backgrounds, setup.ownBackground) == backgrounds.end()) {
        backgrounds.push_back(setup.ownBackground);
        CmdSetUserBackgrounds(document, backgrounds);
    }
    document.SetModifiedFlag();
    document.Tell(Hint(Hint::Look));
}

void CmdPageSetSelection(BurnDoc& document, Page& page, const PageSelection& selection) {
    if (page.GetSelection() != selection) {
        page.SetSelection(selection);
        document.Tell(Hint(Hint::Selection, &page));
    }
}

// --- Dragging ------------------------------------------------------------------------------------------------------
namespace {

// `held`: the point of the page that the element goes with.
XmlPlacement Transform(XmlPlacement placement, const O2DDblPoint& held, const O2DLtGeneral& change) {
    placement.translate += O2DLtTranslate(change.ApplyTo(held) - held);
    placement.rotate += change.GetRotation();
    return placement;
}

// Of the corners and the middles of the sides.
O2DDblPoint GetNearestEdge(const O2DDblQuad& picture, const O2DDblPoint& to) {
    O2DDblPoint nearest = picture.GetAlignPoint(XmlTransform::TopLeft);
    for (int align = XmlTransform::TopLeft; align <= XmlTransform::BottomRight; ++align) {
        const O2DDblPoint point = picture.GetAlignPoint(align);
        if (align != XmlTransform::Centre && Distance(point, to) < Distance(nearest, to)) {
            nearest = point;
        }
    }
    return nearest;
}

void SetPointSize(PageLook::Text& text, int before, const O2DLtGeneral& change) {
    text.pointSize = std::clamp(RoundToInt(before * change.GetScale().GetRx()), LeastPointSize, MostPointSize);
}

XmlPlacement GetPlacement(const BurnDoc& document, const XmlPage& page, const PageElement& element) {
    const XmlPage::Placements& all = page.GetPlacements();
    switch (element.kind) {
    case PageElement::Title:
        return all.title;
    case PageElement::Thumbnail:
        return XmlPage::Placements::Get(all.thumbnails, element.index);
    case PageElement::Label:
        return XmlPage::Placements::Get(document.GetInfo().showChapters ? all.labels : all.listed, element.index);
    default:
        return all.GetButton(element.GetAction());
    }
}

void SetPlacement(const BurnDoc& document, Page& page, const PageElement& element, const XmlPlacement& placement) {
    if (!page.HasMovedChapters()) {
        page.SetArrangedChapters(static_cast<int>(document.GetPageContent(page).chapters.size()));
        page.SetArrangedLarger(true);
    }
    switch (element.kind) {
    case PageElement::Title:
        return page.SetTitleTransform(placement);
    case PageElement::Thumbnail:
        return page.SetThumbnailTransform(element.index, placement);
    case PageElement::Label:
        return document.GetInfo().showChapters ? page.SetLabelTransform(element.index, placement)
                                               : page.SetListedLabelTransform(element.index, placement);
    default:
        return page.SetBtnTransform(element.GetAction(), placement);
    }
}

} // namespace

void TransformElement(const BurnDoc& document, Page& page, const XmlPage& before,
                      const PageDrawObjectPositions& positions, const PageElement& element,
                      const O2DLtGeneral& change) {
    const auto* const place = positions.Find(element);
    if (!place) {
        return;
    }
    XmlPlacement placement = Transform(GetPlacement(document, before, element), place->anchor, change);
    if (element.kind == PageElement::Thumbnail) {
        placement.scale += change.GetScale();
    }
    SetPlacement(document, page, element, placement);
    PageLook look = page.GetLook();
    if (element.kind == PageElement::Thumbnail) {
        const PageElement label{PageElement::Label, element.index};
        if (const auto* const name = positions.Find(label)) { // keeps its distance when the picture is sized
            const bool isSized = !O2DLtScale().IsAlmostEqual(change.GetScale(), 1e-9);
            const O2DDblPoint held = isSized ? GetNearestEdge(place->quads.outline, name->anchor) : name->anchor;
            SetPlacement(document, page, label, Transform(GetPlacement(document, before, label), held, change));
        }
    } else if (element.kind == PageElement::Title) {
        SetPointSize(look.title, before.GetLook().title.pointSize, change);
        page.SetLook(look);
    } else if (element.kind == PageElement::Label) {
        SetPointSize(look.label, before.GetLook().label.pointSize, change);
        page.SetLook(look);
    }
}

// Far beside the page nobody could take it again: then so much of it is brought back.
static constexpr double Hold = 24 * MenuUnits::PerPixel;
static void KeepWithinReach(const BurnDoc& document, Page& page, const PageElement& element, double part = Hold) {
    const PageDrawObjectPositions positions = document.GetPositions(page);
    const auto* const place = positions.Find(element);
    if (!place) {
        return;
    }
    const O2DDblRect box = place->quads.border.GetBBox(), room = document.GetRendererInfo(page).logicalRect;
    const auto getWay = [&](double seen) { // until so much of it is
        const auto along = [seen](double first, double last, double from, double to) {
            const double hold = std::min(seen, last - first);
            return std::max(from + hold - last, 0.0) + std::min(to - hold - first, 0.0);
        };
        return O2DLtTranslate(along(box.left, box.right, room.left, room.right),
                              along(box.top, box.bottom, room.top, room.bottom));
    };
    if (!getWay(Hold).IsAlmostEqual(O2DLtTranslate(), 1)) {
        TransformElement(document, page, XmlPage(page), positions, element, getWay(part));
    }
}

void KeepAllWithinReach(const BurnDoc& document) {
    for (int i = 0; i < document.GetNumAllPages(); ++i) {
        Page& page = *document.GetPage(i);
        const PageDrawObjectPositions positions = document.GetPositions(page);
        for (const PageDrawObjectPositions::Place& place : positions.GetPlaces()) {
            if (GetPlacement(document, page, place.element) != XmlPlacement()) {
                KeepWithinReach(document, page, place.element, std::numeric_limits<double>::max());
            }
        }
    }
}

void CmdPageTransform(BurnDoc& document, Page& page, const PageElement& element) {
    KeepWithinReach(document, page, element);
    for (Page* const other : GetTargetPages(document)) {
        if (other == &page || other->GetLook().layout != page.GetLook().layout) {
            continue;
        }
        SetPlacement(document, *other, element, GetPlacement(document, page, element));
        PageLook look = other->GetLook();
        if (element.kind == PageElement::Title) {
            look.title.pointSize = page.GetLook().title.pointSize;
        } else if (element.kind == PageElement::Label) {
            look.label.pointSize = page.GetLook().label.pointSize;
        } else if (element.kind == PageElement::Thumbnail) {
            const PageElement label{PageElement::Label, element.index};
            SetPlacement(document, *other, label, GetPlacement(document, page, label));
        }
        other->SetLook(look);
    }
    document.SetModifiedFlag();
    document.Tell(Hint(Hint::Places));
}

// With the text in the size of the layout.
static PageLook ResetSize(const Page& page, const PageElement& element) {
    const TextSizes sizes = GetFittingSizes(page);
    PageLook look = page.GetLook();
    look.title.pointSize = element.kind == PageElement::Title ? sizes.title : look.title.pointSize;
    look.label.pointSize = element.kind == PageElement::Label ? sizes.label : look.label.pointSize;
    return look;
}

bool HasMovedSelection(const BurnDoc& document, const Page& page) {
    return std::ranges::any_of(page.GetSelection(), [&](const PageElement& element) {
        return GetPlacement(document, page, element) != XmlPlacement() || ResetSize(page, element) != page.GetLook();
    });
}

void CmdPageResetPlaces(BurnDoc& document, Page& page) {
    for (const PageElement& element : PageSelection(page.GetSelection())) {
        SetPlacement(document, page, element, {});
        page.SetLook(ResetSize(page, element));
        if (element.kind == PageElement::Thumbnail) {
            SetPlacement(document, page, {PageElement::Label, element.index}, {});
        }
        CmdPageTransform(document, page, element);
    }
}
