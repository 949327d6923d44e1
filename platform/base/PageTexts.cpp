#include "platform/base/PageTexts.h"

#include <algorithm>
#include <cctype>

namespace {

constexpr std::string_view inText[] = {"a", "b", "i", "img"}; // tags; all others end a text

std::string_view GetTagName(std::string_view tag) { // of "</b>"
    tag.remove_prefix(tag.starts_with("</") ? 2 : 1);
    return tag.substr(0, tag.find_first_of(" />"));
}

// What people read of it: no pictures and places before it, nor a link or bold letters that hold all of it.
std::string_view GetInside(std::string_view text) {
    constexpr std::string_view blanks = " \t\r\n";
    while (true) {
        text.remove_prefix(std::min(text.find_first_not_of(blanks), text.size()));
        text.remove_suffix(text.size() - (text.find_last_not_of(blanks) + 1));
        const std::size_t tagEnd = text.starts_with('<') ? text.find('>') : text.npos;
        if (tagEnd == text.npos) {
            return text;
        }
        const std::string_view name = GetTagName(text);
        const std::string closing = "</" + std::string(name) + '>';
        const std::size_t close = text.find(closing, tagEnd);
        if (name == "img") {
            text.remove_prefix(tagEnd + 1);
        } else if (close == tagEnd + 1) { // an empty one: a place that links lead to
            text.remove_prefix(close + closing.size());
        } else if (close != text.npos && close + closing.size() == text.size()) {
            text = text.substr(tagEnd + 1, close - tagEnd - 1);
        } else {
            return text;
        }
    }
}

} // namespace

std::string ReplacePageTexts(std::string_view page, const std::function<CString(const CString&)>& replace) {
    std::string replaced;
    std::size_t start = 0;
    const auto takeUntil = [&](std::size_t end) {
        const std::string_view all = page.substr(start, end - start), text = GetInside(all);
        if (std::ranges::any_of(text, [](unsigned char letter) { return std::isalpha(letter); })) {
            replaced.append(all.begin(), text.begin());
            replaced += replace(CString::FromUtf8(std::string(text).c_str())).ToUtf8();
            replaced.append(text.end(), all.end());
        } else {
            replaced += all;
        }
    };
    for (std::size_t tag = page.find('<'); tag != page.npos; tag = page.find('<', tag + 1)) {
        if (std::ranges::find(inText, GetTagName(page.substr(tag))) == std::end(inText)) {
            takeUntil(tag);
            start = std::min(page.find('>', tag), page.size() - 1) + 1;
            replaced += page.substr(tag, start - tag);
        }
    }
    takeUntil(page.size());
    return replaced;
}
