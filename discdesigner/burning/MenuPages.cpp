#include "discdesigner/burning/MenuPages.h"

#include "discdesigner/rendering/DrawObjects.h"
#include "discdesigner/rendering/Renderer.h"
#include "discdesigner/templates/MenuUnits.h"
#include "ui/controls/UiHelpers.h"

#include <omp.h>

using OrvanGDI::CLtBitmap;

namespace {

constexpr BYTE buttonColour[] = {0xFF, 0, 0}, groundColour[] = {0xFF, 0xFF, 0xFF}; // blue comes first

// Video CDs know no highlight: their viewers type the number of a chapter.
PageContent Number(PageContent content, const DocSize& disc) {
    int number = 0;
    for (PageChapter& chapter : content.chapters) {
        if (!disc.IsDVD()) {
            chapter.text = FormatText(u"%d. %s", ++number, chapter.text);
        }
    }
    return content;
}

// Only its shape counts. False: nothing lights up there.
bool MakeSolid(DrawObject& object, int leastBorder) {
    static const Kernel::CPtr<CLtBitmap> black = new CLtBitmap(1, 1, 24);
    object.SetLayerEffects({});
    if (auto* const shape = dynamic_cast<QSDrawObject*>(&object)) {
        shape->SetBorderWidth(std::max(shape->GetBorderWidthL(), leastBorder));
        shape->SetPicture(black);
    } else if (auto* const frame = dynamic_cast<ImageDrawObject*>(&object)) {
        frame->SetPicture(black);
    } else if (auto* const button = dynamic_cast<ButtonDrawObject*>(&object)) {
        button->SetUseMask(true);
        return true;
    } else {
        return false;
    }
    return object.GetVisible() && !object.GetEmptyPlace();
}

void Fill(CLtBitmap& mask, const CRect& area) {
    for (int y = area.top; y < area.bottom; ++y) {
        for (int x = area.left; x < area.right; ++x) {
            std::ranges::copy(buttonColour, mask.GetBits(CPoint(x, y)));
        }
    }
}

Kernel::CPtr<CLtBitmap> MakeMask(const CLtBitmap& shapes) {
    const Kernel::CPtr<CLtBitmap> mask = new CLtBitmap(shapes.Width(), shapes.Height(), 24);
    for (int y = 0; y < shapes.Height(); ++y) {
        for (int x = 0; x < shapes.Width(); ++x) {
            const bool isShape = shapes.GetBits(CPoint(x, y))[3] >= 128;
            std::ranges::copy(isShape ? buttonColour : groundColour, mask->GetBits(CPoint(x, y)));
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
    case PageElement::BackwardButton:
        return info.backwardButton;
    case PageElement::ForwardButton:
        return info.forwardButton;
    default:
        return false;
    }
}

} // namespace

RenderedMenuPage RenderMenuPage(const BurnDoc& document, const Page& page) {
    const PageContent content = GetContent(document, page);
    const BurnInfo& disc = document.GetInfo();
    RendererInfo info = document.GetRendererInfo(page);
    info.size = disc.burnDocSize.GetDim();

    RenderedMenuPage result;
    result.picture = RenderPage(CreateDrawObjects(page, content), info);
    const std::vector<Kernel::CPtr<DrawObject>> objects = CreateDrawObjects(page, content);
    std::vector<Kernel::CPtr<DrawObject>> shapes;
    std::ranges::copy_if(objects, std::back_inserter(shapes), [&](const auto& object) {
        return MakeSolid(*object, disc.prefs.minBurnBorderDim * MenuUnits::PerPixel);
    });
    const Kernel::CPtr<CLtBitmap> drawn = RenderPage(shapes, info);
    if (!result.picture || !drawn) {
        return {};
    }
    result.mask = MakeMask(*drawn);

    const O2DLtGeneral toFrame = info.GetLogicalToDevice();
    const PageDrawObjectPositions positions(objects);
    for (const PageDrawObjectPositions::Place& place : positions.GetPlaces()) {
        if (IsButton(place, content, info)) {
            O2DDblQuad quad = place.quads.border;
            quad.Transform(toFrame);
            const CRect area = quad.GetBBox().Ceil() & CRect(CPoint(), info.size);
            if (place.element.kind == PageElement::Label) {
                Fill(*result.mask, area);
            }
            result.buttons.push_back({place.element, area});
        }
    }
    // Players begin with the first chapter, wherever the others lie.
    std::ranges::stable_sort(result.buttons, {}, [](const RenderedMenuPage::Button& button) {
        const bool leads =
            button.element.kind == PageElement::BackwardButton || button.element.kind == PageElement::ForwardButton;
        return std::pair(leads, leads ? 0 : button.element.index);
    });
    return result;
}

int CountMenuButtons(const BurnDoc& document, const Page& page) {
    return static_cast<int>(document.GetPageContent(page).chapters.size()) + document.HasNextPage(&page) +
           document.HasPreviousPage(&page);
}

std::function<void(double, BYTE*)> AnimateMenuPage(const BurnDoc& document, const Page& page) {
    if (!document.IsMoving(page)) {
        return {};
    }
    RendererInfo info = document.GetRendererInfo(page);
    info.size = disc.GetDim();
    return [info, &document, &page](double seconds, BYTE* pixels) {
        omp_set_num_threads(1); // the encoder works at the same time, and such small pictures are not worth the waiting
        const PageContent content = Number(document.GetPlayingContent(page, seconds), disc);
        if (const Kernel::CPtr<CLtBitmap> picture = RenderPage(CreateDrawObjects(page, content), info)) {
            const auto rowBytes = static_cast<std::size_t>(picture->Width()) * 4;
            for (int y = 0; y < picture->Height(); ++y) {
                pixels = std::copy_n(picture->GetBits(CPoint(0, y)), rowBytes, pixels);
            }
        }
    };
}
