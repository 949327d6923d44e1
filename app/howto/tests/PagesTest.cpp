// What the pages offer is there: steps, other pages and their places, pictures.

#include "app/howto/Interpreter.h"
#include "platform/base/AllResources.h"
#include "platform/base/KeyNames.h"
#include "platform/base/Path.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <regex>
#include <set>

namespace {

namespace fs = std::filesystem;

std::string ReadPage(const fs::path& path) {
    std::ostringstream text;
    text << std::ifstream(path).rdbuf();
    return text.str();
}

std::set<std::string> FindValues(const std::string& page, const std::string& attribute) {
    const std::regex pattern(attribute + "=\"([^\"]*)\"");
    std::set<std::string> values;
    for (std::sregex_iterator found(page.begin(), page.end(), pattern), end; found != end; ++found) {
        values.insert((*found)[1]);
    }
    return values;
}

bool LeadsSomewhere(const std::string& link, const fs::path& page) {
    const std::size_t hash = std::min(link.find('#'), link.size());
    const fs::path target = hash == 0 ? page : page.parent_path() / link.substr(0, hash);
    return fs::exists(target) &&
           (hash == link.size() || FindValues(ReadPage(target), "name").contains(link.substr(hash + 1)));
}

bool DoesSomething(const std::string& steps) {
    const CString script = FromNative(steps);
    int start = 0;
    CString step = script.Tokenize(u";", start);
    for (; start >= 0 && IsHowToStep(step); step = script.Tokenize(u";", start)) {
    }
    return start < 0;
}

TEST(HowToPages, EveryLinkLeadsSomewhereAndEveryPictureIsThere) {
    int pages = 0;
    for (const fs::directory_entry& entry : fs::directory_iterator(ToNative(GetProgramFolder() + u"/howto"))) {
        const fs::path& path = entry.path();
        const std::string page = ReadPage(path);
        pages += path.extension() == ".htm";
        for (const std::string& link : FindValues(page, "href")) {
            EXPECT_TRUE(link.starts_with("do:") ? DoesSomething(link.substr(3)) : LeadsSomewhere(link, path))
                << path.filename() << ": " << link;
        }
        for (const std::string& picture : FindValues(page, "src")) {
            EXPECT_TRUE(fs::exists(path.parent_path() / picture)) << path.filename() << ": " << picture;
        }
    }
    EXPECT_GE(pages, 15);
}

TEST(HowToPages, NameKeysThatDoSomething) {
    std::set<std::string> keys{"Enter"}; // the Media pane's own
    for (const auto* table : Resources::GetAll<Resources::Accelerators>()) {
        for (const Resources::Accelerator& key : table->keys) {
            keys.insert(GetEnglishName(key).ToUtf8());
        }
    }
    const std::string help = ReadPage(ToNative(GetProgramFolder() + u"/howto/help.htm"));
    const std::string table = help.substr(help.find("name=\"keyboard\""));
    const std::regex row("<td><b>(.*?)(, (.*?))?</b>");
    int rows = 0;
    for (std::sregex_iterator found(table.begin(), table.end(), row), end; found != end; ++found, ++rows) {
        for (const std::string& key : {(*found)[1].str(), (*found)[3].str()}) {
            EXPECT_TRUE(key.empty() || keys.contains(key)) << key;
        }
    }
    EXPECT_GE(rows, 15);
}

} // namespace
