#include "platform/base/String.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <functional>
#include <vector>

namespace {

TEST(String, FormatsValuesByTheirRealType) {
    const auto formatted = [](const char16_t* pattern, const auto&... values) {
        CString text;
        text.Format(pattern, values...);
        return text.ToUtf8();
    };
    EXPECT_EQ(formatted(u"%02d:%02d:%02d.%03i", 1, 2, 3, 45), "01:02:03.045");
    EXPECT_EQ(formatted(u"%s has %li of %I64d", CString(u"Ünit"), 5, std::int64_t{1} << 40),
              "Ünit has 5 of 1099511627776");
    EXPECT_EQ(formatted(u"%08X %x %u", -1, 255, 4000000000u), "FFFFFFFF ff 4000000000");
    EXPECT_EQ(formatted(u"%.2f %g %5.1f%%", 1.005, 0.5, 99.94), "1.00 0.5  99.9%");
    EXPECT_EQ(formatted(u"[%-5s|%5s|%.2s]", u"ab", u"cd", u"efgh"), "[ab   |   cd|ef]");
    // A wrong translation cannot crash.
    EXPECT_EQ(formatted(u"%s %d %f", 7, u"text", 3), "7 text 3.000000");
    EXPECT_EQ(formatted(u"%d and %s", 1), "1 and %s");
    EXPECT_EQ(formatted(u"100%", 1), "100%");
}

TEST(String, FillsByPosition) {
    CString text;
    text.FormatMessage(u"%2 of %1, 100%% %3", 9, u"two");
    EXPECT_EQ(text, u"two of 9, 100% %3");
}

TEST(String, ConvertsUtf8BothWays) {
    const std::string valid = "a\u00E4\u20AC\U0001F3AC";
    EXPECT_EQ(CString::FromUtf8(valid).GetLength(), 5);
    EXPECT_EQ(CString::FromUtf8(valid).ToUtf8(), valid);
    for (const char* wrong : {"\xFF", "\xC0\x80", "\xE2\x82", "\xED\xA0\x80"}) {
        EXPECT_EQ(CString::FromUtf8(wrong)[0], 0xFFFD) << wrong;
    }
}

TEST(String, IsSortedByItsText) {
    std::vector<CString> names{u"b", u"c", u"a"};
    std::ranges::sort(names);
    EXPECT_EQ(names, (std::vector<CString>{u"a", u"b", u"c"}));
    EXPECT_TRUE(std::less<>()(u"a", names[1]));
    EXPECT_TRUE(std::ranges::less()(names[1], u"c"));
}

TEST(String, PartsStayInsideTheText) {
    const CString text = u"film.ksf";
    EXPECT_EQ(text.Left(100), text);
    EXPECT_EQ(text.Right(3), u"ksf");
    EXPECT_EQ(text.Mid(5), u"ksf");
    EXPECT_EQ(text.Mid(20, 4), u"");
    EXPECT_EQ(text.Find(u"x"), -1);
    EXPECT_EQ(text.ReverseFind(u'f'), 7);
    EXPECT_EQ(_wtoi(u"  42 clips"), 42);
    EXPECT_EQ(_wtoi(u"none"), 0);
}

} // namespace
