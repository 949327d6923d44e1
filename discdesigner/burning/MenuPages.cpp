#include "discdesigner/burning/MenuPages.h"

#include "discdesigner/design/MenuPlayer.h"
#include "discdesigner/rendering/Highlight.h"
#include "discdesigner/rendering/Renderer.h"
#include "discdesigner/templates/MenuResources.h"
#include "ui/controls/UiHelpers.h"

#include <omp.h>

using OrvanGDI::CLtBitmap;

namespace {

constexpr BYTE ButtonColour[] = {0xFF, 0, 0}, GroundColour[] = {0xFF, 0xFF, 0xFF}; // blue comes first

Kernel::CPtr<CLtBitmap> MakeMask(const CLtBitmap& shapes) {
    const Kernel::CPtr<CLtBitmap> mask = new CLtBitmap(shapes.Width(), shapes.Height(), 24);
    for (int y = 0; y < shapes.Height(); ++y) {
        for (int x = 0; x < shapes.Width(); ++x) {
            const bool isShape = shapes.GetBits(CPoint(x, y))[3] >= 128;
            std::ranges::copy(isShape ? ButtonColour : GroundColour, mask->GetBits(CPoint(x, y)));
        }
    }
    return mask;
}

bool IsButton(const PageDrawObjectPositions::Place& place, const PageContent& content, const RendererInfo& info) {
    switch (place.element.kind) {
    case PageElement::Thumbnail:
        return place.hasChapter && content.showChapters;
    case PageElement::Label: // stands for the picture
        return place.hasChapter && !content.showChapters;
    case PageElement::Button:
        return std::ranges::count(info.hiddenButtons, place.element.GetAction()) == 0;
    default:
        return false;
    }
}

// As in the designer, where the name of a chapter stands for its picture too.
void SetNeighbours(std::vector<RenderedMenuPage::Button>& buttons, const BurnDoc& document, const Page& page) {
    const auto getChoice = [](const RenderedMenuPage::Button& button) {
        const PageElement& element = button.element;
        return element.kind == PageElement::Label ? PageElement{PageElement::Thumbnail, element.index} : element;
    };
    constexpr std::array Keys = {RemoteKey::Up, RemoteKey::Down, RemoteKey::Left, RemoteKey::Right};
    for (RenderedMenuPage::Button& button : buttons) {
        const PagePreviewConfig shown{PagePreviewConfig::Menu, document.FindPage(&page), -1, getChoice(button)};
        std::ranges::transform(Keys, button.neighbours.begin(), [&](RemoteKey key) {
            const PageElement next = PressKey(document, shown, key).chosen;
            return static_cast<int>(std::ranges::find(buttons, next, getChoice) - buttons.begin());
        });
    }
}

} // namespace

RenderedMenuPage RenderMenuPage(const BurnDoc& document, const Page& page) {
    const BurnInfo& disc = document.GetInfo();
    const PageContent content = document.GetDiscContent(page);
    RendererInfo info = document.GetRendererInfo(page);
    info.size = disc.burnDocSize.GetDim();
    const std::vector<Kernel::CPtr<DrawObject>> objects = CreateDrawObjects(page, content);

    RenderedMenuPage result;
    result.picture = RenderPage(objects, info);
    std::vector<Kernel::CPtr<DrawObject>> lit;
    const O2DLtGeneral toFrame = info.GetLogicalToDevice();
    const PageDrawObjectPositions positions(objects);
    for (const PageDrawObjectPositions::Place& place : positions.GetPlaces()) {
        if (IsButton(place, content, info)) {
            lit.push_back(MakeLit(*FindDrawObject(objects, place.element), disc.prefs.minBurnBorderDim));
            O2DDblQuad quad = lit.back()->GetLogicalQuads().border;
            quad.Transform(toFrame);
            result.buttons.push_back({place.element, quad.GetBBox().Ceil() & CRect(CPoint(), info.size)});
        }
    }
    info.posterFrames = nullptr; // of a chapter only the border lights up
    const Kernel::CPtr<CLtBitmap> shapes = RenderPage(lit, info);
    if (!result.picture || !shapes) {
        return {};
    }
    result.mask = MakeMask(*shapes);
    // Players begin with the first chapter, wherever the others lie.
    std::ranges::stable_sort(result.buttons, {}, [](const RenderedMenuPage::Button& button) {
        const bool leads = button.element.kind == PageElement::Button;
        return std::pair(leads, leads ? 0 : button.element.index);
    });
    SetNeighbours(result.buttons, document, page);
    return result;
}

int CountMenuButtons(const BurnDoc& document, const Page& page) {
    const auto leads = [&](XmlButton::Action action) { return document.GetTarget(page, action).has_value(); };
    return static_cast<int>(document.GetPageContent(page).chapters.size() +
                            std::ranges::count_if(XmlButton::Actions, leads));
}

std::function<bool(double, BYTE*)> AnimateMenuPage(const BurnDoc& document, const Page& page) {
    if (!document.IsMoving(page)) {
        return {};
    }
    RendererInfo info = document.GetRendererInfo(page);
    info.size = document.GetInfo().burnDocSize.GetDim();
    return [info, &document, &page](double seconds, BYTE* pixels) {
        omp_set_num_threads(1); // the encoder works at the same time, and such small pictures are not worth the waiting
        const PageContent content = document.GetPlayingContent(page, seconds);
        const Kernel::CPtr<CLtBitmap> picture = RenderPage(CreateDrawObjects(page, content), info);
        for (int y = 0; picture && y < picture->Height(); ++y) {
            pixels =
                std::copy_n(picture->GetBits(CPoint(0, y)), static_cast<std::size_t>(picture->Width()) * 4, pixels);
        }
        const MenuResources& resources = *MenuResources::Get();
        return picture && !resources.GetFilm().HasReadErrors() &&
               (!page.HasOwnBackground() || resources.CanShow(page.GetUserBackground()));
    };
}
