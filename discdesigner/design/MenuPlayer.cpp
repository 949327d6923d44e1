#include "discdesigner/design/MenuPlayer.h"

#include "discdesigner/design/BurnDoc.h"
#include "discdesigner/rendering/Highlight.h"

#include <ranges>

using OrvanAV::CTRange;

namespace {

using Places = std::vector<const PageDrawObjectPositions::Place*>;

// Round and round: the chapters, then the buttons to other pages.
Places GetButtons(const BurnDoc& document, const Page& page, const PageDrawObjectPositions& positions) {
    Places buttons;
    for (const PageDrawObjectPositions::Place& place : positions.GetPlaces()) {
        if (place.element.kind == PageElement::Thumbnail && place.hasChapter) {
            buttons.push_back(&place);
        }
    }
    for (const XmlButton::Action action : std::views::reverse(XmlButton::Actions)) { // the way on comes first
        if (const auto* const place = positions.Find({PageElement::Button, action});
            place && document.GetTarget(page, action)) {
            buttons.push_back(place);
        }
    }
    return buttons;
}

O2DDblPoint GetMiddle(const PageDrawObjectPositions::Place& place) {
    return place.quads.outline.GetMidPoint();
}

// In the nearest row above or below, or else in the last one on the other side: the one that lies nearest.
PageElement MoveVertically(const Places& buttons, const PageDrawObjectPositions::Place& from, bool up) {
    const O2DDblPoint here = GetMiddle(from);
    const auto getWay = [&](const PageDrawObjectPositions::Place* to) { // how far it is in that direction
        const double way = GetMiddle(*to).y - here.y;
        return up ? -way : way;
    };
    const PageDrawObjectPositions::Place* best = &from;
    const auto isBetter = [&](const PageDrawObjectPositions::Place* candidate) {
        const double way = getWay(candidate), bestWay = getWay(best);
        if (way == 0) {
            return false;
        }
        if (best == &from || (way > 0) != (bestWay > 0)) {
            return best == &from || way > 0;
        }
        return way != bestWay ? way < bestWay
                              : std::abs(GetMiddle(*candidate).x - here.x) < std::abs(GetMiddle(*best).x - here.x);
    };
    for (const auto* const candidate : buttons) {
        best = isBetter(candidate) ? candidate : best;
    }
    return best->element;
}

PagePreviewConfig ShowPage(int page) {
    return {PagePreviewConfig::Menu, page, -1, {PageElement::Thumbnail, 0}};
}

PagePreviewConfig Enter(const BurnDoc& document, PagePreviewConfig now) {
    switch (now.chosen.kind) {
    case PageElement::Thumbnail:
        now.mode = PagePreviewConfig::Chapter;
        now.chapter = document.GetFirstChapter(now.page) + now.chosen.index;
        return now;
    case PageElement::Button:
        return ShowPage(document.GetTarget(*document.GetPage(now.page), now.chosen.GetAction()).value_or(now.page));
    default:
        return now;
    }
}

} // namespace

XmlPage::Highlight GetHighlight(const BurnDoc& document, const XmlPage& page) {
    XmlPage::Highlight highlight = page.GetItemFlyover();
    if (!document.GetInfo().showChapters) {
        highlight.opacity = std::min(highlight.opacity, XmlPage::Highlight().opacity);
    }
    return highlight;
}

// The name of a chapter stands for its picture when that is not shown.
Kernel::CPtr<OrvanGDI::CLtBitmap> RenderChosen(const BurnDoc& document,
                                               const std::vector<Kernel::CPtr<DrawObject>>& objects,
                                               const PageElement& chosen, const RendererInfo& info,
                                               const XmlPage::Highlight& highlight) {
    const HighlightLook look{highlight.colour, highlight.opacity, document.GetInfo().prefs.minBurnBorderDim};
    const DrawObject* lit = FindDrawObject(objects, chosen);
    if (lit && !lit->GetVisible()) {
        lit = FindDrawObject(objects, {PageElement::Label, chosen.index});
    }
    return lit ? RenderHighlight(*lit, info, look) : nullptr;
}

PagePreviewConfig StartMenu(const BurnDoc& document) {
    PagePreviewConfig first = ShowPage(0);
    if (document.GetInfo().HasIntro()) {
        first.mode = PagePreviewConfig::Intro;
    }
    return first;
}

PagePreviewConfig EndPlaying(const BurnDoc&, const PagePreviewConfig& now) {
    if (now.mode == PagePreviewConfig::Off) {
        return now;
    }
    PagePreviewConfig menu = now;
    menu.mode = PagePreviewConfig::Menu;
    menu.chapter = -1;
    return menu;
}

PagePreviewConfig PressKey(const BurnDoc& document, const PagePreviewConfig& now, RemoteKey key) {
    const Page* const page = document.GetPage(now.page);
    if (now.mode != PagePreviewConfig::Menu || !page) {
        return key == RemoteKey::Menu && now.mode != PagePreviewConfig::Off ? EndPlaying(document, now) : now;
    }
    if (key == RemoteKey::Enter) {
        return Enter(document, now);
    }
    const PageDrawObjectPositions positions = document.GetPositions(*page);
    const Places buttons = GetButtons(document, *page, positions);
    const auto chosen = std::ranges::find(buttons, now.chosen, &PageDrawObjectPositions::Place::element);
    if (chosen == buttons.end() || key == RemoteKey::Menu) {
        return now;
    }
    PagePreviewConfig next = now;
    // In a list of names one goes from line to line: the buttons to other pages lie beside it.
    if ((key == RemoteKey::Up || key == RemoteKey::Down) && document.GetInfo().showChapters) {
        next.chosen = MoveVertically(buttons, **chosen, key == RemoteKey::Up);
    } else {
        const std::size_t index = static_cast<std::size_t>(chosen - buttons.begin());
        const std::size_t step = key == RemoteKey::Right || key == RemoteKey::Down ? 1 : buttons.size() - 1;
        next.chosen = buttons[(index + step) % buttons.size()]->element;
    }
    return next;
}

CTRange GetPlayedRange(const BurnDoc& document, const PagePreviewConfig& now) {
    if (now.mode == PagePreviewConfig::Intro) {
        return document.GetChapterRange(-1);
    }
    int last = now.chapter;
    while (last < document.GetNumChapters() - 1 &&
           document.GetChapterPoint(last)->progress == ChapterPoint::NextChapter) {
        ++last;
    }
    return {document.GetChapterRange(now.chapter).GetLeft(), document.GetChapterRange(last).GetRight()};
}
