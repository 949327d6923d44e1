#include "app/shell/StyleImport.h"
#include "platform/base/File.h"

#include <gtest/gtest.h>

namespace {

std::optional<std::vector<CObjectStyle>> Read(const std::string& items) {
    const std::string text = "<Document>" + items + "</Document>";
    CFile(u"document.xml", CFile::modeCreate | CFile::modeWrite).Write(text.data(), static_cast<UINT>(text.size()));
    return ReadStyles(u"document.xml");
}

TEST(StyleImport, PutsStylesInTheirPlaces) {
    const auto item = [](const char* place, const std::string& attributes) {
        return std::string("<_item Label=\"") + place + "\">" + attributes + "</_item>";
    };
    const auto font = [](const std::string& face) {
        return "<Atts><_item _class=\"ObStyleAtt_Text_GlyphAtts\"><GlyphAtts><strings FontFace=\"" + face +
               "\"/></GlyphAtts></_item></Atts>";
    };
    const auto styles = Read("<StylesV>" + item("3", font("Third")) + item("1", font("First")) + item("2", "") +
                             item("9", font("Nowhere")) + "</StylesV>");
    ASSERT_TRUE(styles && styles->size() == 2);
    EXPECT_EQ(styles->at(0).face, u"First");
    EXPECT_EQ(styles->at(1).face, u"Third");
    EXPECT_FALSE(Read("<Styles/>"));
}

TEST(StyleImport, ReadsFillsLinesAndEffects) {
    const auto styles = Read(R"(<StylesV><_item Label="1"><Atts>
        <_item _class="ObStyleAtt_BrushFill"><fill _class="CFillLinear" Colours="#102030 #FFFFFF"/></_item>
        <_item _class="ObStyleAtt_LineFill"><fill _class="CFillSolid" Colours="#405060"/></_item>
        <_item _class="ObStyleAtt_LineStyle"><LineStyle _class="CLineStyleSolid" Width="2.5"/></_item>
        <_item _class="ObStyleAtt_FilterEffect"><LayerEffects _class="CLayerEffects">
          <XmlOuterShadowEffect On="True" Distance="7"/></LayerEffects></_item>
      </Atts></_item></StylesV>)");
    ASSERT_TRUE(styles && styles->size() == 1);
    const CObjectStyle& style = styles->front();
    const auto* const fill = dynamic_cast<const OrvanGDI::CFillLinear*>(style.fill.Get());
    ASSERT_TRUE(fill && fill->GetColourIntPairs().size() == 2 && style.pen && style.effects);
    EXPECT_EQ(fill->GetColourIntPairs()[0].GetColour().GetRGB(), RGB(0x10, 0x20, 0x30));
    EXPECT_EQ(style.pen->GetWidth(), 2.5);
    EXPECT_TRUE(*style.pen->GetFill() == OrvanGDI::CFillSolid(RGB(0x40, 0x50, 0x60)));
    EXPECT_TRUE(style.effects->IsAnyEnabled());
    EXPECT_EQ(dynamic_cast<const CShadowEffect*>(style.effects->GetEffect(Effect::OuterShadow))->GetDistance(), 7);
}

} // namespace
