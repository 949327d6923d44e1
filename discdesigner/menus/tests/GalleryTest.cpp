// Every template in every format of disc. All together are left as sheet-FORMAT.png, to be looked at.

#include "discdesigner/design/PageDrawObjects.h"
#include "discdesigner/design/PageThemes.h"
#include "discdesigner/menus/MenuValues.h"
#include "discdesigner/rendering/Renderer.h"
#include "discdesigner/templates/XmlEffects.h"
#include "discdesigner/templates/XmlFills.h"
#include "discdesigner/templates/XmlLayout.h"
#include "discdesigner/templates/XmlValues.h"
#include "platform/common/FileName.h"
#include "platform/drawing/FilterManager.h"
#include "platform/windows/TestInput.h"

#include <gtest/gtest.h>

namespace {

// A sky over fields, with a sun that moves from chapter to chapter.
class Film : public PosterFrames {
public:
    Kernel::CPtr<OrvanGDI::CLtBitmap> GetPosterFrame(const OrvanAV::CTPos& time, const CSize& size,
                                                     bool& pending) override {
        pending = false;
        const Kernel::CPtr<OrvanGDI::CLtBitmap> picture = new OrvanGDI::CLtBitmap(size.cx, size.cy, 32);
        picture->Clear(RGB(120, 180, 230) | 0xFF000000);
        const int left = static_cast<int>(size.cx * (0.1 + 0.12 * time.GetSeconds())), sun = size.cy / 7;
        picture->Clear(RGB(255, 230, 120) | 0xFF000000, {left, sun, left + sun, 2 * sun});
        picture->Clear(RGB(80, 130, 60) | 0xFF000000, {0, size.cy * 2 / 3, size.cx, size.cy});
        return picture;
    }
};

class Gallery : public testing::Test {
protected:
    template<class T>
    std::vector<T*> GetAll(MenuPlaces::Category category) const {
        XmlObjectCollection all;
        for (XmlObject* const object : m_resources.GetDir(category).GetObjects(true)) {
            all.AddObject(object);
        }
        return all.GetObjects<T>();
    }

    template<class T>
    static void ExpectObject(MenuPlaces::Category category, const CString& name, const XmlObject& user) {
        EXPECT_TRUE(name.IsEmpty() || MenuResources::Find<T>(category, name))
            << user.GetName().ToUtf8() << ": " << name.ToUtf8();
    }
    static void ExpectFile(const XmlResource& folder, const CString& path, const XmlObject& user) {
        EXPECT_TRUE(path.Find(folder.GetSymbol()) < 0 || OCFileName::Exists(folder.LiteralPath(path)))
            << user.GetName().ToUtf8() << ": " << path.ToUtf8();
    }

    const bool m_hasFonts = (TestInput::Start(), true);
    MenuResources m_resources{GetInstalledMenus()};
    Film m_film;
};

TEST_F(Gallery, EveryNameIsThatOfAnObject) {
    EXPECT_TRUE(m_resources.IsComplete());
    for (const XmlTemplate* const each : GetAll<XmlTemplate>(MenuPlaces::Templates)) {
        const PageLook& look = each->look;
        ExpectObject<XmlBackground>(MenuPlaces::Backgrounds, look.background, *each);
        ExpectObject<XmlMultiDocSizeLayout>(MenuPlaces::Layouts, look.layout, *each);
        ExpectObject<XmlItem>(MenuPlaces::Items, look.item, *each);
        ExpectObject<XmlButtonTheme>(MenuPlaces::ButtonThemes, look.buttonTheme, *each);
        for (const CString& colour : {look.borderColour, look.title.colour, look.label.colour}) {
            ExpectObject<XmlColour>(MenuPlaces::Colours, colour, *each);
        }
        for (const CString& opacity : {look.borderOpacity, look.title.opacity, look.label.opacity}) {
            ExpectObject<XmlOpacity>(MenuPlaces::Opacities, opacity, *each);
        }
        for (const CString& theme :
             {each->titleEffectTheme, each->labelEffectTheme, each->itemEffectTheme, each->buttonEffectTheme}) {
            ExpectObject<XmlEffectTheme>(MenuPlaces::EffectThemes, theme, *each);
        }
        for (const CString& font : {look.title.font, look.label.font}) {
            EXPECT_EQ(m_resources.ValidateFontFace(font), font);
        }
    }
    for (const XmlEffectTheme* const theme : GetAll<XmlEffectTheme>(MenuPlaces::EffectThemes)) {
        for (const CString& effect : GetEffectThemeNames(theme->GetName())) {
            ExpectObject<XmlEffect>(MenuPlaces::Effects, effect, *theme);
        }
    }
    for (const XmlButtonTheme* const theme : GetAll<XmlButtonTheme>(MenuPlaces::ButtonThemes)) {
        EXPECT_FALSE(GetThemeButtonImageSymbol(theme->GetName(), XmlButton::Forward).IsEmpty());
        EXPECT_FALSE(GetThemeButtonImageSymbol(theme->GetName(), XmlButton::Backward).IsEmpty());
    }
    for (const MenuPlaces::Category category : {MenuPlaces::Items, MenuPlaces::Buttons}) {
        for (const XmlImageItem* const item : GetAll<XmlImageItem>(category)) {
            ExpectObject<XmlImage>(MenuPlaces::Images, item->GetImageSymbol(false), *item);
            ExpectObject<XmlImage>(MenuPlaces::Images, item->GetImageSymbol(true), *item);
        }
    }
    for (const XmlBackground* const background : GetAll<XmlBackground>(MenuPlaces::Backgrounds)) {
        ExpectObject<XmlImage>(MenuPlaces::Images, background->GetImageSymbol(false), *background);
        ExpectObject<XmlImage>(MenuPlaces::Images, background->GetImageSymbol(true), *background);
        ExpectObject<XmlColour>(MenuPlaces::Colours, background->GetColour(), *background);
        ExpectObject<XmlFill>(MenuPlaces::Fills, background->GetFill().name, *background);
        for (const CString& colour : background->GetFill().colours) {
            ExpectObject<XmlColour>(MenuPlaces::Colours, colour, *background);
        }
    }
    const MenuPlaces& places = m_resources.GetPlaces();
    for (const XmlImage* const image : GetAll<XmlImage>(MenuPlaces::Images)) {
        for (const XmlResource& folder : {places.items, places.buttons, places.backgrounds}) {
            ExpectFile(folder, image->GetImage(), *image);
            ExpectFile(folder, image->GetMask(), *image);
        }
    }
}

const CString LongName = u"Grandma Josephine tells the story of her wedding in 1952, and of all that came after it";

// Television cuts off the edges, and arrows lead from picture to picture.
TEST_F(Gallery, NothingOverlapsOrTouchesTheEdges) {
    for (const DocSize::Type format : {DocSize::PAL_DVD_WIDESCREEN, DocSize::PAL_DVD, DocSize::NTSC_DVD}) {
        m_resources.SetDocSize(DocSize(format));
        for (const XmlMultiDocSizeLayout* const layout : GetAll<XmlMultiDocSizeLayout>(MenuPlaces::Layouts)) {
            XmlPage page;
            ApplyTemplate(page, *MenuResources::Find<XmlTemplate>(MenuPlaces::Templates, u"Evening"));
            PageLook look = page.GetLook();
            look.titleText = LongName;
            page.SetLook(look);
            page.SetLayout(layout->GetName());
            FitTexts(page);
            ASSERT_TRUE(GetLayout(page));
            const int places = GetLayout(page)->GetNumItems();
            EXPECT_LE(places, 16); // with two buttons, what wide discs allow
            CRect safe = GetRendererInfo(page).logicalRect;
            safe.DeflateRect(safe.Width() * 6 / 100, safe.Height() * 6 / 100);
            for (const int chapters : {1, 2, places}) {
                PageContent content;
                content.chapters.assign(static_cast<std::size_t>(chapters), {LongName, {}});
                content.isOnlyPage = true;
                std::vector<CRect> boxes;
                for (const auto& object : CreateDrawObjects(page, content)) {
                    const CRect box = object->GetLogicalQuads().border.GetBBox().Round();
                    const auto where = [&] {
                        return layout->GetName().ToUtf8() + ": " + std::to_string(chapters) + " chapters, " +
                               std::to_string(box.left / 750) + ", " + std::to_string(box.top / 750) + " to " +
                               std::to_string(box.right / 750) + ", " + std::to_string(box.bottom / 750);
                    };
                    if (object->GetEmptyPlace()) {
                        continue;
                    }
                    EXPECT_EQ(box & safe, box) << where();
                    for (const CRect& other : boxes) {
                        EXPECT_TRUE((box & other).IsRectEmpty()) << where();
                    }
                    boxes.push_back(box);
                }
            }
        }
    }
}

TEST_F(Gallery, Sheets) {
    struct Sheet {
        const char16_t* name;
        DocSize::Type format;
        CString chapter = u"Chapter ";
        bool showChapters = true;
    };
    const Sheet sheets[] = {{u"wide", DocSize::PAL_DVD_WIDESCREEN},
                            {u"narrow", DocSize::PAL_DVD},
                            {u"NTSC-wide", DocSize::NTSC_DVD_WIDESCREEN},
                            {u"NTSC-narrow", DocSize::NTSC_DVD},
                            {u"VCD", DocSize::PAL_VCD},
                            {u"NTSC-VCD", DocSize::NTSC_VCD},
                            {u"long-names", DocSize::PAL_DVD_WIDESCREEN, LongName},
                            {u"without-pictures", DocSize::PAL_DVD_WIDESCREEN, u"Chapter ", false}};
    const std::vector<XmlTemplate*> templates = GetAll<XmlTemplate>(MenuPlaces::Templates);
    for (const Sheet& kind : sheets) {
        m_resources.SetDocSize(DocSize(kind.format));
        constexpr int Columns = 4, Gap = 8, Width = 520;
        const CSize size(Width, static_cast<int>(Width / DocSize(kind.format).GetAuthorAspectRatio()));
        const int rows = (static_cast<int>(templates.size()) + Columns - 1) / Columns;
        OrvanGDI::CLtBitmap sheet(Columns * (size.cx + Gap), rows * (size.cy + Gap), 32);
        for (int i = 0; i < std::ssize(templates); ++i) {
            XmlPage page;
            ApplyTemplate(page, *templates[static_cast<std::size_t>(i)]);
            PageContent content; // one template in three with a place left, as on last pages
            content.showChapters = kind.showChapters;
            for (int chapter = 0; chapter < GetLayout(page)->GetNumItems() - (i % 3 == 0); ++chapter) {
                content.chapters.push_back(
                    {kind.chapter + ToXml(chapter + 1), OrvanAV::CTPos(OrvanAV::Seconds(chapter))});
            }
            RendererInfo info = GetRendererInfo(page);
            info.size = size;
            info.posterFrames = &m_film;
            const auto picture = RenderPage(CreateDrawObjects(page, content), info);
            ASSERT_TRUE(picture);
            sheet.BitBlt(i % Columns * (size.cx + Gap), i / Columns * (size.cy + Gap), size.cx, size.cy, *picture, 0,
                         0);
        }
        OrvanGDI::FilterManager().Save(sheet, CString(u"sheet-") + kind.name + u".png");
    }
}

} // namespace
