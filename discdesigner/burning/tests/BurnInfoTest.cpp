#include "discdesigner/burning/BurnInfo.h"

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
    EXPECT_FALSE(again.docSizeIsChosen);
    info.docSizeIsChosen = true;
    info.SaveXmlStream();
    EXPECT_EQ(BurnInfoStreamInfo(info.xmlBurnInfoStream).docSizeIsChosen, true);
    EXPECT_EQ(BurnInfoStreamInfo(u"<nonsense"), BurnInfoStreamInfo());
}
