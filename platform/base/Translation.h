#pragma once

// Texts in the language of the desktop. The English text is the key, so what a language lacks stays English, text by
// text, and a text that changes is English until it is translated anew:
//
//   SetWindowText(Translated(u"Apply changes?"));
//   text.Format(Translated(u"%d clip", u"%d clips", count), count);
//
// Texts, menus and dialogs in tables (Resources.h) are translated as they are loaded. What the program itself reads
// again stays English: settings, names of files, whatever is saved or compared. How a translator works, and how to see
// at a glance what is still English, stands in translations/README.md.

#include "platform/base/String.h"

#include <vector>

CString Translated(const char16_t* english);
CString Translated(const char16_t* one, const char16_t* several, unsigned long count);

// FormatTranslated(u"%s was not found.", name)
template<class... A>
CString FormatTranslated(const char16_t* english, const A&... values) {
    CString text;
    text.Format(Translated(english), values...);
    return text;
}

// Names in lists, of presets, templates or tracks, are saved and compared, so they stay English, and who shows one asks
// for TranslatedName(name). Translators are told of them where they are written: ListText(u"Vivid").
constexpr const char16_t* ListText(const char16_t* name) {
    return name;
}
// Or while their library loads, when a table has many.
void EnterListText(const char16_t* name);
const std::vector<const char16_t*>& GetEnteredListTexts();

// Numbers are no part of a name: "Wide 854 x 480, 25 frames" is translated as "Wide %s x %s, %s frames", and "Blur (2)"
// and "Audio Track 2" as what stands before the number.
CString TranslatedName(const CString& name);
struct NamePattern {
    explicit NamePattern(const CString& name);
    CString text;
    CString numbers[3];
};
