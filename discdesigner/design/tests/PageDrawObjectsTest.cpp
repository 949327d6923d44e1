// From a template to a page. The pictures are left as page-NAME.png, to be looked at.

#include "discdesigner/design/PageDrawObjects.h"
#include "discdesigner/design/PageThemes.h"
#include "discdesigner/rendering/PixelTools.h"
#include "discdesigner/rendering/Renderer.h"
#include "discdesigner/templates/MenuResources.h"
#include "discdesigner/templates/XmlLayout.h"
#include "platform/drawing/FilterManager.h"
#include "platform/windows/TestInput.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

namespace {

constexpr std::pair<MenuPlaces::Category, const char*> Files[] = {
    {MenuPlaces::Images, R"(<XmlObjectCollection>
        <XmlImage Name="Arrow" Image="$Here/arrow.png"/><XmlImage Name="Frame" Image="$Here/frame.png" Mask="$Here/mask.png"/>
        </XmlObjectCollection>)"},
    {MenuPlaces::Effects, R"(<XmlObjectCollection>
        <XmlOuterShadowEffect Name="Shadow" On="True" Distance="6" Radius="6"/></XmlObjectCollection>)"},
    {MenuPlaces::EffectThemes, R"(<XmlEffectTheme Name="Soft"><XmlObject Name="no effect"/>
        <XmlOuterShadowEffect Name="Shadow"/></XmlEffectTheme>)"},
    {MenuPlaces::Items, R"(<XmlObjectCollection>
        <XmlQuickShapeItem Name="Rounded" QuickShape="0" Param1="110" BorderWidthL="3"/>
        <XmlImageItem Name="Framed" WSImage="Frame" Image="Frame"/></XmlObjectCollection>)"},
    {MenuPlaces::Layouts, R"(<XmlMultiDocSizeLayout Name="Two">
        <XmlLayout Size="720, 576" PixelAspectRatio="1.0926"><XmlTitle Translate="393, 80" Align="Centre" PointSize="30"/>
          <XmlItem Translate="220, 300" Dim="300, 220"><XmlLabel Translate="220, 430" TranslateAlign="TopCentre" PointSize="15"/></XmlItem>
        </XmlLayout>
        <XmlLayout Size="720, 576" PixelAspectRatio="1.4568"><XmlTitle Translate="524, 80" Align="Centre" PointSize="37"/>
          <XmlItem Translate="290, 300" Dim="380, 210"><XmlLabel Translate="290, 420" TranslateAlign="TopCentre" Align="Centre" PointSize="15"/></XmlItem>
          <XmlItem Translate="760, 300" Dim="380, 210" Rotate="8"><XmlLabel Translate="760, 440" TranslateAlign="TopCentre" Align="Centre" PointSize="15"/></XmlItem>
          <XmlButton Action="Forward" Translate="960, 500" Dim="60, 60"/></XmlLayout></XmlMultiDocSizeLayout>)"},
    {MenuPlaces::Templates, R"(<XmlTemplate Name="Sky" Background="Sky" Layout="Two" Item="Rounded" ButtonTheme="Arrows"
        QSBorderColour="Cream" TitleText="Our summer" TitleFont="Liberation Serif" TitleColour="Cream" TitleBold="True"
        TitleUnderline="True" LabelFont="Liberation Sans" LabelColour="Cream" TitleEffectTheme="Soft" ItemEffectTheme="Soft"/>)"},
    {MenuPlaces::Backgrounds, R"(<XmlBackground Name="Sky" Fill="Down, Night, Rose, Cream"/>)"},
    {MenuPlaces::Colours, R"(<XmlObjectCollection><XmlColour Name="Night" Colour="20,30,90"/>
        <XmlColour Name="Rose" Colour="200,90,120"/><XmlColour Name="Cream" Colour="255,240,210"/></XmlObjectCollection>)"},
    {MenuPlaces::Fills, R"(<XmlFillLinear Name="Down" Start="0, 0" End="0, 576"/>)"},
    {MenuPlaces::Buttons, R"(<XmlButton Name="Right" Action="Forward" Image="Arrow"/>)"},
    {MenuPlaces::ButtonThemes, R"(<XmlButtonTheme Name="Arrows"><XmlObject Name="Right"/></XmlButtonTheme>)"},
};

class SunnyFilm : public PosterFrames {
public:
    Kernel::CPtr<OrvanGDI::CLtBitmap> GetPosterFrame(const OrvanAV::CTPos&, const CSize& size, bool& pending) override {
        const Kernel::CPtr<OrvanGDI::CLtBitmap> picture = new OrvanGDI::CLtBitmap(size.cx, size.cy, 32);
        picture->Clear(RGB(90, 170, 230) | 0xFF000000);
        picture->Clear(RGB(90, 150, 60) | 0xFF000000, CRect(0, size.cy * 2 / 3, size.cx, size.cy));
        pending = false;
        return picture;
    }
};

class PageObjects : public testing::Test {
protected:
    PageObjects() {
        TestInput::Start();
        const CString here = CString::FromUtf8(std::filesystem::current_path().string());
        MenuPlaces places;
        for (const auto& [category, text] : Files) {
            const std::string folder = "menus/" + std::to_string(category);
            std::filesystem::create_directories(folder);
            std::ofstream(folder + "/all.xml") << text;
            places.categories[category].folder = here + u"/" + CString::FromUtf8(folder);
        }
        for (XmlResource* const paths : {&places.items, &places.buttons, &places.backgrounds}) {
            *paths = {here + u"/menus", u"$Here"};
        }
        OrvanGDI::CLtBitmap arrow(100, 50, 32), frame(200, 110, 32), mask(200, 110, 32);
        arrow.Clear(RGB(255, 255, 255) | 0xFF000000, CRect(10, 10, 90, 40));
        frame.Clear(RGB(120, 70, 20) | 0xFF000000);
        frame.Clear(0, CRect(20, 20, 180, 90));
        mask.Clear(0xFFFFFFFF);
        mask.Clear(0xFF000000, CRect(15, 15, 185, 95));
        OrvanGDI::FilterManager().Save(arrow, u"menus/arrow.png");
        OrvanGDI::FilterManager().Save(frame, u"menus/frame.png");
        OrvanGDI::FilterManager().Save(mask, u"menus/mask.png");
        m_resources = std::make_unique<MenuResources>(places);
        ApplyTemplate(m_page, GetTemplate());
    }

    const XmlTemplate& GetTemplate() const {
        return *m_resources->GetTemplates().GetObjectFromName<XmlTemplate>(u"sky");
    }

    Kernel::CPtr<OrvanGDI::CLtBitmap> Render(const char16_t* name) {
        RendererInfo info = GetRendererInfo(m_page);
        info.size = m_resources->GetDocSize().GetAuthorDim();
        info.posterFrames = &m_film;
        const auto picture = RenderPage(CreateDrawObjects(m_page, m_content), info);
        OrvanGDI::FilterManager().Save(*picture, CString(u"page-") + name + u".png");
        return picture;
    }

    SunnyFilm m_film;
    std::unique_ptr<MenuResources> m_resources;
    XmlPage m_page;
    PageContent m_content{{{u"The beach", {}}, {u" ", {}}}};
};

COLORREF GetColour(const OrvanGDI::CLtBitmap& picture, int x, int y) {
    return GetAverageColour(picture, {x, y, x + 1, y + 1});
}

TEST_F(PageObjects, FollowTheTemplate) {
    EXPECT_EQ(m_page.GetLook().title.pointSize, 37000);
    EXPECT_TRUE(m_page.GetDefaultProperties());
    EXPECT_TRUE(MatchesTemplate(m_page, GetTemplate()));
    const auto picture = Render(u"wide");
    EXPECT_EQ(GetColour(*picture, 290, 260), RGB(90, 170, 230));  // a chapter
    EXPECT_EQ(GetColour(*picture, 960, 500), RGB(255, 255, 255)); // the button
    EXPECT_EQ(GetColour(*picture, 5, 0), RGB(20, 30, 90));

    PageLook look = m_page.GetLook();
    look.item = u"Framed";
    m_page.SetLook(look);
    m_page.SetThumbnailTransform(0, {{-30 * 750, 0}, {-1, 1}, O2DLtRotate(1000)});
    EXPECT_FALSE(MatchesTemplate(m_page, GetTemplate()));
    EXPECT_EQ(GetColour(*Render(u"framed"), 260, 300), RGB(90, 170, 230));

    m_resources->SetDocSize(DocSize(DocSize::NTSC_DVD));
    Render(u"narrow");
}

TEST_F(PageObjects, StandForTheirPlaces) {
    const auto count = [this] { return CreateDrawObjects(m_page, m_content).size(); };
    EXPECT_EQ(count(), 7u);
    m_content.chapters.pop_back(); // the place stays
    EXPECT_EQ(count(), 7u);
    const auto objects = CreateDrawObjects(m_page, m_content);
    EXPECT_EQ(dynamic_cast<XmlItem*>(objects[2].Get())->GetID(), GetLayout(m_page)->GetItemFromIndex(1)->GetID());
    EXPECT_FALSE(objects[2]->IsShown({}));
    m_content.chapters.clear();
    EXPECT_EQ(count(), 3u);
    m_page.SetLayout(u"None");
    EXPECT_EQ(count(), 1u);
}

} // namespace
