#pragma once

// A language that only tests speak. There before the program looks for translations.

#include "platform/base/Path.h"

#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <string>

class TestLanguage {
public:
    // `file` is that of a library, such as "OrvanAVLoc"; `texts` are as in translations/, with the head.
    TestLanguage(const std::string& name, const std::string& file, const std::string& texts)
        : m_folder(ToNative(GetProgramFolder()) + "/translations/" + name) {
        std::filesystem::create_directories(m_folder / "LC_MESSAGES");
        std::ofstream(name + ".po") << texts;
        const std::string target = (m_folder / "LC_MESSAGES" / file).string() + ".mo";
        m_isThere = std::system(("msgfmt " + name + ".po -o '" + target + "'").c_str()) == 0;
    }
    ~TestLanguage() { std::filesystem::remove_all(m_folder); }
    TestLanguage(const TestLanguage&) = delete;

    bool IsThere() const { return m_isThere; }

    // Who has set up no language, as machines for tests, gets no translations. So this makes one, and answers its name.
    // Without the folder of the translations the program would not look there again after its first text.
    static const char* SetUp() {
        std::filesystem::create_directories(ToNative(GetProgramFolder()) + "/translations");
        const std::filesystem::path folder = std::filesystem::absolute("locales");
        std::filesystem::create_directories(folder);
        std::filesystem::copy("/usr/lib/locale/C.utf8", folder / "qq_QQ.utf8",
                              std::filesystem::copy_options::recursive |
                                  std::filesystem::copy_options::overwrite_existing);
        setenv("LOCPATH", folder.c_str(), 1);
        return "qq_QQ.UTF-8";
    }

private:
    std::filesystem::path m_folder;
    bool m_isThere;
};
