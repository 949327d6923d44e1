#include "platform/common/XMLUtils.h"

#include <gtest/gtest.h>
#include <pugixml.hpp>

namespace {

TEST(XMLUtils, AttributesHaveTypesAndDefaults) {
    pugi::xml_document document;
    document.load_string("<clip name='\xC3\x84 &amp; B' gain='-0.5' count='12' on='true' off='0'/>");
    OCXMLUtils::CAttributeMap map(document.first_child());
    EXPECT_EQ(map.GetString("name"), u"\u00C4 & B");
    EXPECT_EQ(map.GetDouble("gain"), -0.5);
    EXPECT_EQ(map.GetLong("count"), 12);
    EXPECT_EQ(map.GetLong("missing", 7), 7);
    EXPECT_TRUE(map.GetBool("on"));
    EXPECT_FALSE(map.GetBool("off", true));
    EXPECT_FALSE(map.GetBool("missing"));

    map.SetBool("off", true);
    map.SetString("new", u"<\u00E4>");
    EXPECT_TRUE(map.GetBool("off"));
    EXPECT_EQ(map.GetString("new"), u"<\u00E4>");
    EXPECT_TRUE(OCXMLUtils::ValidateNodeName(document.first_child(), "clip"));
    EXPECT_FALSE(OCXMLUtils::ValidateNodeName(document.first_child(), "Clip"));
}

} // namespace
