#include "discdesigner/design/PageCmds.h"

#include "discdesigner/design/DesignCmds.h"
#include "discdesigner/templates/XmlLayout.h"
#include "discdesigner/templates/XmlTemplate.h"
#include "discdesigner/templates/XmlValues.h"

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
        ApplyObject(*page, part, object);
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
        PageLook look = page->GetLook();
        look.titleText = text;
        page->SetLook(look);
    }
    document.SetModifiedFlag();
    document.Tell(Hint(Hint::Title, nullptr, true));
}

void CmdPageTextAtts(BurnDoc& document, PagePart part, const std::function<void(PageLook::Text&)>& change) {
    for (Page* const page : GetTargetPages(document)) {
        PageLook look = page->GetLook();
        change(part == PagePart::Title ? look.title : look.label);
        page->SetLook(look);
    }
    document.SetModifiedFlag();
    document.Tell(Hint(part == PagePart::Title ? Hint::Title : Hint::Labels, nullptr, true));
}

void CmdPageSetup(BurnDoc& document, const PageSetup& setup, bool forAllPages) {
    document.GetInfo().prefs.globalAnimMusicPageApply = forAllPages;
    for (int i = 0; i < document.GetNumAllPages(); ++i) {
        Page& page = *document.GetPage(i);
        if (!forAllPages && i != document.GetActivePageIndex()) {
            continue;
        }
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
    }
    std::vector<CString> backgrounds = document.GetUserBackgrounds();
    if (!setup.ownBackground.IsEmpty() && std::ranges::find(backgrounds, setup.ownBackground) == backgrounds.end()) {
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

XmlPlacement Transform(XmlPlacement placement, const PageDrawObjectPositions::Place* place, const O2DLtGeneral& change,
                       bool sizes) {
    if (place) {
        placement.translate += O2DLtTranslate(change.ApplyTo(place->anchor) - place->anchor);
        placement.rotate += change.GetRotation();
        if (sizes) {
            placement.scale += change.GetScale();
        }
    }
    return placement;
}

void SetPointSize(PageLook::Text& text, int before, const O2DLtGeneral& change) {
    text.pointSize = std::clamp(RoundToInt(before * change.GetScale().GetRx()), LeastPointSize, MostPointSize);
}

XmlButton::Action GetAction(const PageElement& element) {
    return element.kind == PageElement::ForwardButton ? XmlButton::Forward : XmlButton::Backward;
}

} // namespace

void TransformElement(Page& page, const XmlPage& before, const PageDrawObjectPositions& positions,
                      const PageElement& element, const O2DLtGeneral& change) {
    const auto* const place = positions.Find(element);
    const XmlPage::Placements& all = before.GetPlacements();
    PageLook look = page.GetLook();
    switch (element.kind) {
    case PageElement::Title:
        page.SetTitleTransform(Transform(all.title, place, change, false));
        SetPointSize(look.title, before.GetLook().title.pointSize, change);
        page.SetLook(look);
        break;
    case PageElement::Thumbnail:
        page.SetThumbnailTransform(
            element.index, Transform(XmlPage::Placements::Get(all.thumbnails, element.index), place, change, true));
        page.SetLabelTransform(element.index,
                               Transform(XmlPage::Placements::Get(all.labels, element.index),
                                         positions.Find({PageElement::Label, element.index}), change, false));
        break;
    case PageElement::Label:
        page.SetLabelTransform(element.index,
                               Transform(XmlPage::Placements::Get(all.labels, element.index), place, change, false));
        SetPointSize(look.label, before.GetLook().label.pointSize, change);
        page.SetLook(look);
        break;
    case PageElement::BackwardButton:
    case PageElement::ForwardButton:
        page.SetBtnTransform(GetAction(element), Transform(all.GetButton(GetAction(element)), place, change, false));
        break;
    default:
        break;
    }
}

void CmdPageTransform(BurnDoc& document, Page& page, const PageElement& element) {
    const XmlPage::Placements& all = page.GetPlacements();
    for (Page* const other : GetTargetPages(document)) {
        if (other == &page || other->GetLook().layout != page.GetLook().layout) {
            continue;
        }
        PageLook look = other->GetLook();
        switch (element.kind) {
        case PageElement::Title:
            other->SetTitleTransform(all.title);
            look.title.pointSize = page.GetLook().title.pointSize;
            break;
        case PageElement::Thumbnail:
            other->SetThumbnailTransform(element.index, XmlPage::Placements::Get(all.thumbnails, element.index));
            [[fallthrough]];
        case PageElement::Label:
            other->SetLabelTransform(element.index, XmlPage::Placements::Get(all.labels, element.index));
            look.label.pointSize = page.GetLook().label.pointSize;
            break;
        default:
            other->SetBtnTransform(GetAction(element), all.GetButton(GetAction(element)));
        }
        other->SetLook(look);
    }
    document.SetModifiedFlag();
    document.Tell(Hint(Hint::Places));
}
