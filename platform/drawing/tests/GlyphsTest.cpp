#include "platform/drawing/GlyphOutlines.h"

#include <QGuiApplication>
#include <gtest/gtest.h>

namespace {

// Fonts need the application object.
class Application : public testing::Environment {
    void SetUp() override { m_application = std::make_unique<QGuiApplication>(m_count, m_arguments); }
    void TearDown() override { m_application.reset(); }

    int m_count = 1;
    char m_name[8] = "tests";
    char* m_arguments[2] = {m_name, nullptr};
    std::unique_ptr<QGuiApplication> m_application;
};
const testing::Environment* const application = testing::AddGlobalTestEnvironment(new Application);

LOGFONTW GetFont(int height, int weight = 400) {
    LOGFONTW font;
    font.lfHeight = -height;
    font.lfWeight = weight;
    std::copy_n(u"Liberation Sans", 16, font.lfFaceName);
    return font;
}

std::vector<PlacedGlyph> Shape(const char* utf8, std::vector<FontRun> runs) {
    std::vector<PlacedGlyph> glyphs;
    ShapeLine(CString::FromUtf8(utf8), runs, glyphs);
    return glyphs;
}

std::vector<const O2DPolyCurve*> GetOutlines(const std::vector<PlacedGlyph>& glyphs) {
    std::vector<const O2DPolyCurve*> outlines;
    for (const PlacedGlyph& glyph : glyphs) {
        outlines.push_back(glyph.outline);
    }
    return outlines;
}

TEST(GlyphOutlines, LettersKeepTheirShapeAtEverySize) {
    const auto small = Shape("Wave", {{GetFont(12), 4}}), large = Shape("Wave", {{GetFont(12000), 4}});
    ASSERT_EQ(small.size(), 4u);
    EXPECT_EQ(GetOutlines(small), GetOutlines(large));
    for (std::size_t i = 0; i < 4; ++i) {
        EXPECT_NEAR(small[i].place.x * 1000, large[i].place.x, 1e-6);
        EXPECT_NEAR(large[i].place.y, 0, 1);
    }
    const O2DDblRect box = large[0].outline->GetBBox(); // a W stands on the baseline
    EXPECT_NEAR(box.bottom, 0, 2);
    EXPECT_NEAR(box.top, -690, 30);
}

// Such as Type 1, which comes with many a Linux; missing ones are replaced.
TEST(GlyphOutlines, FontsOfOldKindsHaveLetters) {
    for (const int weight : {400, 700}) {
        LOGFONTW font = GetFont(100, weight);
        font.lfFaceName[std::u16string_view(u"P052").copy(font.lfFaceName, 4)] = 0;
        EXPECT_FALSE(GetTextOutline(u"Title", font).IsEmpty()) << weight;
    }
}

TEST(GlyphOutlines, SizesMixInOneLine) {
    const auto glyphs = Shape("aaaa", {{GetFont(1000), 2}, {GetFont(2000), 2}});
    ASSERT_EQ(glyphs.size(), 4u);
    const double width = glyphs[0].advance;
    EXPECT_NEAR(glyphs[2].place.x, 2 * width, 1e-6);
    EXPECT_NEAR(glyphs[3].place.x, 4 * width, 1e-6);
    EXPECT_NEAR(glyphs[3].advance, 2 * width, 1e-6);
}

TEST(GlyphOutlines, ArabicJoinsAndRunsFromTheRight) {
    const char* const word = "\u0633\u0644\u0627\u0645"; // with two letters that become one
    const auto glyphs = Shape(word, {{GetFont(1000), 4}});
    ASSERT_EQ(glyphs.size(), 3u);
    EXPECT_EQ(glyphs[2].firstCharacter, 0);
    EXPECT_EQ(glyphs[1].characterCount, 2);
    EXPECT_TRUE(glyphs[0].rightToLeft);
    // Runs that differ only in their colour keep the joins.
    EXPECT_EQ(GetOutlines(Shape(word, {{GetFont(1000), 1}, {GetFont(1000), 3}})), GetOutlines(glyphs));
}

TEST(GlyphOutlines, LinesEndWhereTheirScriptAllowsIt) {
    EXPECT_EQ(FindLineBreaks(u"Our wedding"), (std::vector{4, 11}));
    EXPECT_EQ(FindLineBreaks(u"\u6211\u4EEC\u7684"), (std::vector{1, 2, 3})); // Chinese
}

TEST(GlyphOutlines, EmptyLinesAndShortRuns) {
    EXPECT_TRUE(Shape("", {}).empty());
    EXPECT_EQ(Shape("abc", {{GetFont(1000), 2}}).size(), 2u);
    EXPECT_EQ(Shape("abc", {{GetFont(1000), 20}}).size(), 3u);
}

} // namespace
