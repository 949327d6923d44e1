#include "platform/base/Translation.h"

#include "platform/base/DecimalSign.h"
#include "platform/base/Path.h"

#include <algorithm>
#include <clocale>
#include <filesystem>
#include <libintl.h>

namespace {

// Of the program, the engine and the disc designer.
constexpr const char* Files[] = {"KestravaLoc", "OrvanAVLoc", "OrvanBurnUILoc"};

std::vector<const char16_t*>& EnteredTexts() {
    static std::vector<const char16_t*> texts;
    return texts;
}

// Whether there are translations at all.
bool Open() {
    const std::string folder = ToNative(GetProgramFolder()) + "/translations";
    std::setlocale(LC_MESSAGES, ""); // the desktop's
    std::error_code missing;
    return std::filesystem::is_directory(folder, missing) && std::ranges::all_of(Files, [&](const char* file) {
               return bindtextdomain(file, folder.c_str()) && bind_textdomain_codeset(file, "UTF-8");
           });
}

} // namespace

CString Translated(const char16_t* english) {
    return Translated(english, english, 1);
}

CString Translated(const char16_t* one, const char16_t* several, unsigned long count) {
    static const bool isOpen = Open();
    if (isOpen && one && *one) { // under an empty text the files tell about themselves
        const std::string first = CString(one).ToUtf8(), others = CString(several).ToUtf8();
        for (const char* const file : Files) {
            const char* const found = dngettext(file, first.c_str(), others.c_str(), count);
            if (found != first.c_str() && found != others.c_str()) {
                return CString::FromUtf8(found);
            }
        }
    }
    return count == 1 ? one : several;
}

// --- Names in lists --------------------------------------------------------------------------------------------------
void EnterListText(const char16_t* name) {
    EnteredTexts().push_back(name);
}

const std::vector<const char16_t*>& GetEnteredListTexts() {
    return EnteredTexts();
}

// A number is a word of its own: not those of "MPEG-1" and "1080p".
NamePattern::NamePattern(const CString& name) {
    const std::u16string_view all = name.View();
    constexpr std::u16string_view Before = u" (", After = u" ,)", Digits = u"0123456789.";
    CString* number = numbers;
    for (std::size_t i = 0; i < all.size();) {
        const std::size_t end = std::min(all.find_first_not_of(Digits, i), all.size());
        const bool isWord = end > i && (i == 0 || Before.find(all[i - 1]) != Before.npos) &&
                            (end == all.size() || After.find(all[end]) != After.npos);
        if (isWord && number != std::end(numbers)) {
            *number++ = CString(all.substr(i, end - i));
            text += u"%s";
        } else {
            text += all.substr(i, std::max<std::size_t>(end - i, 1));
        }
        i = std::max(end, i + 1);
    }
}

CString TranslatedName(const CString& name) {
    if (const CString found = Translated(name); found != name) {
        return found;
    }
    NamePattern pattern(name);
    if (const CString found = Translated(pattern.text); found != pattern.text) {
        const WithDecimalSign sign;
        for (CString& number : pattern.numbers) {
            if (number.Find(u'.') > 0) {
                number.Format(u"%g", _wtof(number));
            }
        }
        CString text;
        text.Format(found, pattern.numbers[0], pattern.numbers[1], pattern.numbers[2]);
        return text;
    }
    const int number = pattern.numbers[0].IsEmpty() ? -1 : name.ReverseFind(u' ');
    return number < 0 ? name : Translated(name.Left(number)) + name.Mid(number);
}
