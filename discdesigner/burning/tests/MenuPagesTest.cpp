// The menu that comes with the program becomes a disc's.

#include "discdesigner/burning/MenuPages.h"

#include "discdesigner/design/MenuPlayer.h"
#include "discdesigner/design/PageCmds.h"
#include "discdesigner/menus/MenuValues.h"
#include "platform/windows/TestInput.h"

#include <gmock/gmock.h>

using namespace OrvanAV;
using testing::Each;

namespace {

class MenuPages : public testing::TestWithParam<DocSize::Type> {
protected:
    MenuPages() {
        info.burnDocSize = DocSize(GetParam());
        info.endTime = CTPos(Seconds(1'000));
        std::vector<ChapterPoint> points(14);
        for (std::size_t i = 0; i < points.size(); ++i) {
            points[i].position = CTPos(Seconds(static_cast<double>(i) * 10));
        }
        info.SetChapterPoints(points);
        menus.SetDocSize(info.burnDocSize);
        document.SetChapterPoints(info.GetChapterPoints());
        document.ReflowPages();
    }

    const bool hasFonts = (TestInput::Start(), true);
    BurnInfo info;
    MenuResources menus{GetInstalledMenus()};
    BurnDoc document{info};
};

// Pictures of chapters light up at their borders, and can still be seen; all else in its middle. Nothing does outside.
TEST_P(MenuPages, LightUpWhereTheirButtonsAre) {
    ASSERT_GT(document.GetNumPages(), 1);
    int chapters = 0;
    for (int i = 0; i < document.GetNumPages(); ++i) {
        const Page& page = *document.GetPage(i);
        const RenderedMenuPage rendered = RenderMenuPage(document, page);
        ASSERT_TRUE(rendered.picture && rendered.mask);
        EXPECT_EQ(CSize(rendered.mask->Width(), rendered.mask->Height()), info.burnDocSize.GetDim());
        EXPECT_EQ(std::ssize(rendered.buttons), CountMenuButtons(document, page));
        const auto isLit = [&](CPoint at) { return rendered.mask->GetBits(at)[1] == 0; };
        int outside = 0;
        for (int y = 0; y < rendered.mask->Height(); ++y) {
            for (int x = 0; x < rendered.mask->Width(); ++x) {
                outside += isLit({x, y}) && std::ranges::none_of(rendered.buttons, [&](const auto& button) {
                               return button.area.PtInRect({x, y});
                           });
            }
        }
        EXPECT_EQ(outside, 0);
        for (const auto& [element, area, neighbours] : rendered.buttons) {
            const bool isPicture = element.kind == PageElement::Thumbnail;
            EXPECT_EQ(isLit(area.CenterPoint()), !isPicture) << element.kind << ' ' << element.index;
            EXPECT_TRUE(isLit({area.left + 1, area.CenterPoint().y}) || !isPicture) << element.index;
            EXPECT_LT(std::ranges::max(neighbours), std::ssize(rendered.buttons)) << "each key leads to a button";
            chapters += isPicture;
        }
    }
    EXPECT_EQ(chapters, 14);
    info.showChapters = false; // then their names
    const RenderedMenuPage names = RenderMenuPage(document, *document.GetPage(0));
    EXPECT_EQ(names.mask->GetBits(names.buttons[0].area.CenterPoint())[1], 0);
}

// Arrows that lie beside the first chapter are not below it.
TEST_P(MenuPages, LeadDownFromTheFirstChapterAndBack) {
    for (XmlObject* const layout : menus.GetDir(MenuPlaces::Layouts).GetObjects(true)) {
        CmdPageApplyXml(document, PagePart::Layout, *layout);
        const PagePreviewConfig first = StartMenu(document), below = PressKey(document, first, RemoteKey::Down);
        EXPECT_EQ(below.chosen.kind, PageElement::Thumbnail) << layout->GetName().ToUtf8();
        EXPECT_EQ(PressKey(document, below, RemoteKey::Up).chosen, first.chosen) << layout->GetName().ToUtf8();
    }
}

// The film behind the page turns from red to blue after a second.
TEST_P(MenuPages, Move) {
    ASSERT_EQ(std::system("ffmpeg -v error -y -f lavfi -i \"color=red:s=320x240:d=2,drawbox=color=blue:t=fill:"
                          "enable='gte(t,1)'\" -q:v 2 colours.mpg"),
              0);
    const Page& page = *document.GetPage(0);
    EXPECT_FALSE(AnimateMenuPage(document, page));
    XmlUserResourceBackground film;
    film.SetLiteralPath(u"colours.mpg");
    CmdPageApplyXml(document, PagePart::Background, film);
    const auto draw = AnimateMenuPage(document, page);
    ASSERT_TRUE(draw);
    const CSize size = info.burnDocSize.GetDim();
    std::vector<BYTE> pixels(static_cast<std::size_t>(size.cx * size.cy * 4));
    const BYTE* const last = &pixels[pixels.size() - 4];
    draw(0.5, pixels.data());
    EXPECT_GT(last[2], last[0] + 200);
    draw(1.5, pixels.data());
    EXPECT_GT(last[0], last[2] + 200);
}

INSTANTIATE_TEST_SUITE_P(Formats, MenuPages,
                         testing::Values(DocSize::PAL_DVD, DocSize::PAL_DVD_WIDESCREEN, DocSize::NTSC_DVD,
                                         DocSize::PAL_VCD));

} // namespace
