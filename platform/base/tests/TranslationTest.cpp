#include "platform/base/Translation.h"

#include "platform/base/DecimalSign.h"
#include "platform/base/tests/TestLanguage.h"

#include <gtest/gtest.h>

// The desktop's language and numbers, before anybody asks for them.
const bool isSet = unsetenv("LC_ALL") == 0 && setenv("LC_MESSAGES", TestLanguage::SetUp(), 1) == 0 &&
                   setenv("LC_NUMERIC", "de_DE.UTF-8", 1) == 0;

// What a language lacks is English; numbers choose among its own forms, and words may stand in another order.
TEST(Translations, ComeTextByText) {
    const TestLanguage language("qq", "OrvanAVLoc", R"(msgid ""
msgstr "Content-Type: text/plain; charset=UTF-8\nPlural-Forms: nplurals=3; plural=n==1 ? 0 : n<5 ? 1 : 2;\n"
msgid "Save"
msgstr "Speichern für später"
msgid "%s in %s"
msgstr "%2$s: %1$s"
msgid "%d clip"
msgid_plural "%d clips"
msgstr[0] "%d klip"
msgstr[1] "%d klipy"
msgstr[2] "%d klipů"
msgid "Blur"
msgstr "Unschärfe"
msgid "Wide %s x %s, %s frames"
msgstr "%3$s Bilder, %1$s x %2$s breit"
)");
    ASSERT_TRUE(language.IsThere());
    setenv("LANGUAGE", "qq", 1);

    EXPECT_EQ(Translated(u"Save"), u"Speichern für später");
    EXPECT_EQ(Translated(u"Open"), u"Open");
    EXPECT_EQ(Translated(u""), u"");
    CString text;
    text.Format(Translated(u"%s in %s"), u"a clip", u"a film");
    EXPECT_EQ(text, u"a film: a clip");
    EXPECT_EQ(Translated(u"%d clip", u"%d clips", 1), u"%d klip");
    EXPECT_EQ(Translated(u"%d clip", u"%d clips", 3), u"%d klipy");
    EXPECT_EQ(Translated(u"%d clip", u"%d clips", 7), u"%d klipů");
    EXPECT_EQ(Translated(u"%d film", u"%d films", 7), u"%d films");

    EXPECT_EQ(TranslatedName(u"Blur"), u"Unschärfe");
    EXPECT_EQ(TranslatedName(u"Blur (12)"), u"Unschärfe (12)"); // the twelfth of its kind
    EXPECT_EQ(TranslatedName(u"Wide 854 x 480, 29.97 frames"), u"29,97 Bilder, 854 x 480 breit");
    EXPECT_EQ(TranslatedName(u"100% mine, 2 frames"), u"100% mine, 2 frames");

    setenv("LANGUAGE", "en", 1);
}

TEST(Translations, OnlyPeopleReadNumbersWithAComma) {
    CString stored, shown;
    {
        const WithDecimalSign sign;
        shown.Format(u"%s: %.1f s", u"a.mp4", 12.5);
    }
    stored.Format(u"%f", 0.25);
    EXPECT_EQ(shown, u"a.mp4: 12,5 s");
    EXPECT_EQ(stored, u"0.250000");
}
