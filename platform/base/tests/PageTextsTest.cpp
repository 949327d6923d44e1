#include "platform/base/PageTexts.h"

#include <gtest/gtest.h>
#include <vector>

// A page that is put together again is the same, and translators see only what people read.
TEST(PageTexts, AreHeadingsAndParagraphs) {
    const std::string page = R"(<html><head><title>Trim</title></head><body>
<h1 class="part"><a name="7"></a>Trim a clip</h1>
<p><img src="trim.png"></p>
<p class="do"><img src="do.png"> <a href="do:DIALOG TRIM">Trim it</a></p>
<table><tr><td><b>S</b></td><td>Click it, then <b>Trim</b>.<br>That is <a href="all.htm">all</a></td></tr></table>
</body></html>)";
    std::vector<CString> texts;
    EXPECT_EQ(ReplacePageTexts(page, [&](const CString& text) { return texts.push_back(text), text; }), page);
    const std::vector<CString> expected = {u"Trim",
                                           u"Trim a clip",
                                           u"Trim it",
                                           u"S",
                                           u"Click it, then <b>Trim</b>.",
                                           u"That is <a href=\"all.htm\">all</a>"};
    EXPECT_EQ(texts, expected);
    EXPECT_EQ(ReplacePageTexts("<p>One</p>", [](const CString&) { return CString(u"Zwölf"); }), "<p>Zwölf</p>");
    EXPECT_EQ(ReplacePageTexts("<p>One <b", [](const CString& text) { return text; }), "<p>One <b");
}
