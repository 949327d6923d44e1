#include "platform/base/Translation.h"

#include "platform/base/Path.h"

#include <algorithm>
#include <clocale>
#include <filesystem>
#include <libintl.h>

namespace {

// Of the program, the engine and the disc designer.
constexpr const char* files[] = {"KestravaLoc", "OrvanAVLoc", "OrvanBurnUILoc"};

// Whether there are translations at all.
bool Open() {
    const std::string folder = ToNative(GetProgramFolder()) + "/translations";
    std::setlocale(LC_MESSAGES, ""); // the desktop's
    return std::filesystem::is_directory(folder) && std::ranges::all_of(files, [&](const char* file) {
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
        for (const char* const file : files) {
            const char* const found = dngettext(file, first.c_str(), others.c_str(), count);
            if (found != first.c_str() && found != others.c_str()) {
                return CString::FromUtf8(found);
            }
        }
    }
    return count == 1 ? one : several;
}
