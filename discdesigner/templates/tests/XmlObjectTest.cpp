#include "discdesigner/templates/XmlEffects.h"
#include "discdesigner/templates/XmlFiles.h"
#include "discdesigner/templates/XmlFills.h"
#include "discdesigner/templates/XmlLayout.h"
#include "discdesigner/templates/XmlPage.h"
#include "discdesigner/templates/XmlTemplate.h"
#include "discdesigner/templates/XmlValues.h"
#include "platform/base/Archive.h"
#include "platform/base/File.h"

#include <gtest/gtest.h>

namespace {

template<class T>
CString ReadAndWrite(const char16_t* text) {
    T value{};
    FromXml(text, value);
    return ToXml(value);
}

TEST(XmlForms, OfValues) {
    EXPECT_EQ(ReadAndWrite<O2DLtScale>(u"2,1.5"), u"2, 1.500000");
    EXPECT_EQ(ReadAndWrite<O2DDblPoint>(u"5"), u"5, 1");
    EXPECT_EQ(ReadAndWrite<O2DLtTranslate>(u"-3.0000004, -0.0000004"), u"-3, 0");
    EXPECT_EQ(ReadAndWrite<O2DLtRotate>(u"-45"), u"-45");
    EXPECT_EQ(ReadAndWrite<CSize>(u"3"), u"3, 0");
    EXPECT_EQ(ReadAndWrite<COLORREF>(u"255, 0, 7"), u"255,0,7");
    EXPECT_EQ(ReadAndWrite<COLORREF>(u"255, 9"), u"0,0,0");
    EXPECT_EQ(ReadAndWrite<bool>(u"true"), u"False");
    EXPECT_EQ(ReadAndWrite<double>(u"1.4567901234567902"), u"1.4567901234567902");
    EXPECT_EQ(ReadAndWrite<std::vector<CString>>(u"a,b ,, c,"), u"a, b, , c");
    EXPECT_EQ(ReadAndWrite<XmlButton::Action>(u"backward"), u"None");

    O2DLtRotate quarter;
    FromXml(u"90", quarter);
    EXPECT_EQ(quarter.GetDeg(), -9000); // clockwise there, anticlockwise here
}

// One element of each class; what they write is what they were read from.
constexpr const char16_t* Everything = uR"(<XmlObjectCollection Name="All">
 <XmlDocSizeType Name="Format" Type="PAL_DVD_WIDESCREEN" />
 <XmlLabelName Name="Label" Text="First{105B7425-729C-4767-AE11-9BD06E1945AF}Second" />
 <XmlNamedBool Name="ShowChapters" Value="True" />
 <XmlNamedStringArray Name="UserBackgrounds" Value="/a%7Cb.png, c| /50%25.png" />
 <XmlColour Name="Red" Colour="255,0,0" />
 <XmlOpacity Name="Half" Opacity="128" />
 <XmlFont Name="Serif" FontFace="Caladea" Bold="True" Italic="False" />
 <XmlImage Name="Sea" Image="$Backgrounds/Sea.png" Mask="" />
 <XmlBackground Name="Sea" WSImage="Sea" Image="Sea" Colour="" Fill="Down, Red, Blue" />
 <XmlMusic Name="Song" Music="song.mp3" />
 <XmlUserResource Name="Mine" Path="/home/lake, 2024.jpg" />
 <XmlTemplate Name="Evening" TitleEffectTheme="Soft" LabelEffectTheme="" ItemEffectTheme="" ButtonEffectTheme="" ItemFlyoverColour="0,0,255" ItemFlyoverOpacity="127" LabelEffectPtSize="0" Background="Sea" Layout="Six" Item="Round" ButtonTheme="Arrows" QSBorderColour="Red" QSBorderOpacity="Half" TitleText="Our film" TitleFont="Serif" TitleColour="Red" TitleOpacity="" TitleBold="True" TitleItalic="False" TitleUnderline="False" LabelFont="Serif" LabelColour="" LabelOpacity="" LabelBold="False" LabelItalic="False" LabelUnderline="False" />
 <XmlEffectTheme Name="Soft">
  <XmlOuterShadowEffect Name="Shadow" On="True" Colour="0,0,0" BlendMode="Multiply" Opacity="192" Radius="5" Intensity="1" Angle="45" Distance="5" Type="OuterShadow" />
  <XmlInnerGlowEffect Name="Glow" On="True" Colour="190,250,250" BlendMode="Screen" Opacity="192" Radius="5" Intensity="1" Edge="True" Type="InnerGlow" />
  <XmlBevelEmbossEffect Name="Bevel" On="True" Colour="0,0,0" BlendMode="Multiply" Opacity="192" HeightRadius="0" GradRadius="5" Depth="5" SecondaryOpacity="192" SecondaryBlendMode="Screen" LightBlur="0" Bevel="Pillow" Angle="30" Elevation="45" Invert="False" SecondaryColour="255,255,255" Type="BevelEmboss" />
 </XmlEffectTheme>
 <XmlFillLinear Name="Down" Repeat="False" Start="0, 0" End="0, 576" />
 <XmlFillRadial Name="Sun" Repeat="True" Centre="500, 200" Radius1="900, 200" Radius2="500, 600" />
 <XmlQuickShapeItem Name="Round" Scale="1, 1" Rotate="0" Translate="0, 0" TranslateAlign="Centre" Type="QuickShape" QuickShape="0" Param1="110" Param2="0" Param3="0" Param4="0" BorderOpacity="" BorderWidthL="3" BorderColour="" />
 <XmlButton Name="Next" Scale="1, 1" Rotate="-5" Translate="0, 0" TranslateAlign="TopLeft" Type="Image" WSImage="" Image="Arrow" Action="Forward" />
</XmlObjectCollection>
)";

TEST(XmlFiles, EveryClassReadsWhatItWrites) {
    XmlObjectLoader loader;
    ASSERT_TRUE(loader.LoadText(Everything));
    const auto* const all = loader.GetObject<XmlObjectCollection>();
    ASSERT_TRUE(all);
    EXPECT_EQ(XmlObjectSaver::SaveText(*all, XmlField::InExchange), CString(Everything));

    EXPECT_EQ(dynamic_cast<XmlLabelName*>(all->GetObjectFromName(u"LABEL"))->GetText(), u"First\r\nSecond");
    const std::vector<CString> paths = {u"/a|b.png, c", u"/50%.png"};
    EXPECT_EQ(dynamic_cast<XmlNamedStringArray*>(all->GetObjectFromName(u"UserBackgrounds"))->GetArray(), paths);
    EXPECT_EQ(all->GetObjects<XmlEffect>().size(), 3u);
    EXPECT_TRUE(all->GetObjectFromName(u"bevel")) << "within a theme";

    CSharedFile file;
    CArchive out(&file, CArchive::store);
    out.WriteObject(all);
    out.Close();
    file.SeekToBegin();
    CArchive in(&file, CArchive::load);
    const Kernel::CPtr<XmlObject> copy = ReadXmlObject(in);
    EXPECT_EQ(XmlObjectSaver::SaveText(*copy, XmlField::InExchange), CString(Everything));
}

TEST(XmlFiles, WhatDoesNotFit) {
    CString deep;
    for (int i = 0; i < 40; ++i) {
        deep = u"<XmlObjectCollection>" + deep + u"</XmlObjectCollection>";
    }
    const struct {
        CString text;
        bool isXml;
        std::size_t objects;
    } cases[] = {
        {u"<XmlColour", false, 0},
        {u"<Unknown><XmlColour/></Unknown>", true, 0},
        {u"<XmlObjectCollection><Unknown><CFile/></Unknown><XmlColour/></XmlObjectCollection>", true, 1},
        {u"<XmlObjectCollection><CFillNone/></XmlObjectCollection>", true, 0}, // a class of something else
        {u"<XmlObjectCollection><XmlInnerShadowEffect Type='OuterShadow'/></XmlObjectCollection>", true, 0},
        {u"<XmlObjectCollection><XmlQuickShapeItem Type='Image'/></XmlObjectCollection>", true, 0},
        {deep, true, 0},
    };
    for (const auto& [text, isXml, objects] : cases) {
        XmlObjectLoader loader;
        EXPECT_EQ(loader.LoadText(text), isXml) << text.ToUtf8();
        EXPECT_EQ(loader.GetObjects().size(), objects) << text.ToUtf8();
    }
    XmlObjectLoader loader;
    EXPECT_FALSE(loader.Load(u"missing.xml"));
    EXPECT_FALSE(XmlObjectSaver::Save(u"no folder/colour.xml", XmlColour(), XmlField::InTemplates));
}

TEST(XmlLayout, KnowsItsFormatAndLeavesPlacesOpen) {
    XmlObjectLoader loader;
    ASSERT_TRUE(loader.LoadText(uR"(<XmlMultiDocSizeLayout Name="One">
 <XmlLayout Size="720, 576" PixelAspectRatio="1.0926"><XmlTitle PointSize="30"/></XmlLayout>
 <XmlLayout Size="720, 576" PixelAspectRatio="1.4568"><XmlTitle PointSize="37"/>
  <XmlImageItem Dim="430, 200"><XmlLabel Text="gone" PointSize="15"/></XmlImageItem><XmlButton Action="Backward"/>
 </XmlLayout></XmlMultiDocSizeLayout>)"));
    auto* const layouts = loader.GetObject<XmlMultiDocSizeLayout>();
    EXPECT_EQ(layouts->GetLayout(DocSize(DocSize::NTSC_VCD))->GetTitle()->GetPointSize(), 30);
    XmlLayout* const wide = layouts->GetLayout(DocSize(DocSize::NTSC_DVD_WIDESCREEN));
    EXPECT_EQ(wide->GetDocSize().GetType(), DocSize::PAL_DVD_WIDESCREEN);
    EXPECT_TRUE(wide->GetButton(XmlButton::Backward) && !wide->GetButton(XmlButton::Forward));
    layouts->Validate();
    const XmlItem& item = *wide->GetItemFromIndex(0);
    EXPECT_NEAR(item.GetDim().cx / (item.GetDim().cy * item.GetScale().GetRy()), 1049.0 / 576, 1e-9);

    const CString text = XmlObjectSaver::SaveText(*wide, XmlField::InLayouts);
    EXPECT_GE(text.Find(u"<XmlItem "), 0);
    EXPECT_LT(text.Find(u"gone"), 0);
}

TEST(XmlPage, ReadsWhatItWrites) {
    XmlPage page;
    PageLook look;
    look.titleText = u"Our\nfilm";
    look.label.colour = u"Red";
    page.SetLook(look);
    page.SetThumbnailTransform(1, {{3, 4}, {2, 2}, O2DLtRotate(500)});
    page.SetBtnTransform(XmlButton::Backward, {{7, 8}, {}, {}});
    page.SetEffects({{u"Shadow"}, {}, {u"Glow", u"Bevel"}, {}});
    page.SetUserBackground(u"/lake, 2024.jpg");
    page.SetMusicUsage(XmlPage::Video);

    XmlObjectLoader loader;
    ASSERT_TRUE(loader.LoadText(XmlObjectSaver::SaveText(page)));
    const auto* const read = loader.GetObject<XmlPage>();
    ASSERT_TRUE(read);
    EXPECT_EQ(read->GetLook(), look);
    EXPECT_EQ(read->GetPlacements(), page.GetPlacements());
    EXPECT_EQ(read->GetEffects(), page.GetEffects());
    EXPECT_EQ(read->GetUserBackground(), page.GetUserBackground());
    EXPECT_EQ(read->GetMusicUsage(), XmlPage::Video);
    EXPECT_FALSE(read->GetDefaultProperties());
}

} // namespace
