#include "discdesigner/design/BurnInfo.h"

#include <gtest/gtest.h>

TEST(BurnInfo, KeepsTheSettingsOfTheDiscAsText) {
    BurnInfo info;
    info.burnDocSize = DocSize(DocSize::PAL_DVD_WIDESCREEN);
    info.prefs.SetBurnLabel(u"Sun & <Sea>");
    info.showChapters = false;
    info.SaveXmlStream();

    BurnInfo again;
    again.StreamXml(BurnInfoStreamInfo(info.xmlBurnInfoStream));
    EXPECT_EQ(again.burnDocSize, info.burnDocSize);
    EXPECT_EQ(again.prefs.burnLabel, u"Sun & <Sea>");
    EXPECT_FALSE(again.showChapters);
    EXPECT_FALSE(again.introChapter);
    EXPECT_FALSE(again.chosenDocSize);
    info.chosenDocSize = info.burnDocSize;
    info.burnDocSize = DocSize(DocSize::PAL_VCD); // of another disc with the same menu
    info.proposedLabel = info.prefs.burnLabel;
    info.SaveXmlStream();
    const BurnInfoStreamInfo settings(info.xmlBurnInfoStream);
    EXPECT_EQ(settings.docSizeIsChosen, true);
    EXPECT_EQ(settings.docSize, info.chosenDocSize);
    EXPECT_FALSE(settings.label) << "it follows the film's name";
    EXPECT_EQ(BurnInfoStreamInfo(u"<nonsense"), BurnInfoStreamInfo());
}
