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

CString Translated(const char16_t* english);
CString Translated(const char16_t* one, const char16_t* several, unsigned long count);

// FormatTranslated(u"%s was not found.", name)
template<class... A>
CString FormatTranslated(const char16_t* english, const A&... values) {
    CString text;
    text.Format(Translated(english), values...);
    return text;
}

// For a name in a list that is compared or saved: tells translators of it, and stays English. Who shows it asks for
// Translated(name).
constexpr const char16_t* ListText(const char16_t* name) {
    return name;
}
