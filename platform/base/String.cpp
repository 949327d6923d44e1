#include "platform/base/String.h"

#include "platform/base/DecimalSign.h"
#include "platform/base/KeyNames.h"
#include "platform/base/Resources.h"
#include "platform/base/Translation.h"

#include <QLocale>

#include <algorithm>
#include <charconv>
#include <clocale>
#include <cstdio>
#include <cwctype>
#include <ostream>

namespace {

thread_local char decimalSign = '.';

bool IsDigit(char16_t c) {
    return c >= u'0' && c <= u'9';
}

std::u16string Widen(std::string_view ascii) {
    return {ascii.begin(), ascii.end()};
}

// The characters from the start of a text that can belong to a number, for functions that take 8-bit text.
std::string NumberAtStart(const char16_t* text, std::string_view allowed) {
    while (*text == u' ' || (*text >= u'\t' && *text <= u'\r')) {
        ++text;
    }
    if (*text == u'+') {
        ++text;
    }
    std::string number;
    for (; *text && *text < 0x80 && allowed.find(static_cast<char>(*text)) != allowed.npos; ++text) {
        number += static_cast<char>(*text);
    }
    return number;
}

template<class T>
T ParseNumber(const char16_t* text, std::string_view allowed) {
    T value{};
    if (text) {
        const std::string number = NumberAtStart(text, allowed);
        std::from_chars(number.data(), number.data() + number.size(), value);
    }
    return value;
}

std::uint64_t CutTo(int bytes, std::uint64_t value) {
    return bytes >= 8 ? value : value & ((std::uint64_t{1} << (8 * bytes)) - 1);
}

// Names and keys must compare alike on every desktop, so the user's language has no say in this.
locale_t AnyLanguage() {
    static const locale_t language = newlocale(LC_CTYPE_MASK, "C.UTF-8", nullptr);
    return language;
}
char16_t Upper(char16_t c) {
    return static_cast<char16_t>(towupper_l(c, AnyLanguage()));
}
char16_t Lower(char16_t c) {
    return static_cast<char16_t>(towlower_l(c, AnyLanguage()));
}

void AppendUtf8(std::string& out, char32_t c) {
    if (c < 0x80) {
        out += static_cast<char>(c);
    } else if (c < 0x800) {
        out += {static_cast<char>(0xC0 | c >> 6), static_cast<char>(0x80 | (c & 0x3F))};
    } else if (c < 0x10000) {
        out += {static_cast<char>(0xE0 | c >> 12), static_cast<char>(0x80 | (c >> 6 & 0x3F)),
                static_cast<char>(0x80 | (c & 0x3F))};
    } else {
        out += {static_cast<char>(0xF0 | c >> 18), static_cast<char>(0x80 | (c >> 12 & 0x3F)),
                static_cast<char>(0x80 | (c >> 6 & 0x3F)), static_cast<char>(0x80 | (c & 0x3F))};
    }
}

} // namespace

bool ReadUtf8(std::string_view text, std::size_t& at, char32_t& character) {
    const std::size_t start = at++;
    const auto first = static_cast<unsigned char>(text[start]);
    const int more = first < 0x80 ? 0 : first >> 5 == 6 ? 1 : first >> 4 == 14 ? 2 : first >> 3 == 30 ? 3 : -1;
    if (more < 0 || text.size() - at < static_cast<std::size_t>(more)) {
        return false;
    }
    character = more ? first & (0x3F >> more) : first;
    for (int i = 0; i < more; ++i) {
        const auto next = static_cast<unsigned char>(text[at + static_cast<std::size_t>(i)]);
        if (next >> 6 != 2) {
            return false;
        }
        character = character << 6 | (next & 0x3F);
    }
    constexpr char32_t Least[] = {0, 0x80, 0x800, 0x10000};
    if (character < Least[more] || character > 0x10FFFF || (character >= 0xD800 && character < 0xE000)) {
        return false;
    }
    at += static_cast<std::size_t>(more);
    return true;
}

void AppendCharacter(std::u16string& text, char32_t c) {
    if (c < 0x10000) {
        text += static_cast<char16_t>(c);
    } else {
        text += {static_cast<char16_t>(0xD7C0 + (c >> 10)), static_cast<char16_t>(0xDC00 | (c & 0x3FF))};
    }
}

CString CString::FromUtf8(std::string_view text) {
    std::u16string out;
    out.reserve(text.size());
    for (std::size_t at = 0; at < text.size();) {
        char32_t character = 0;
        AppendCharacter(out, ReadUtf8(text, at, character) ? character : 0xFFFD);
    }
    return CString(std::move(out));
}

CString CString::FromAnsi(std::string_view text) {
    // 0x80 to 0x9F; the others have the number of their character.
    constexpr char16_t Windows1252[] =
        u"\u20AC\u0081\u201A\u0192\u201E\u2026\u2020\u2021\u02C6\u2030\u0160\u2039\u0152\u008D\u017D\u008F"
        u"\u0090\u2018\u2019\u201C\u201D\u2022\u2013\u2014\u02DC\u2122\u0161\u203A\u0153\u009D\u017E\u0178";
    std::u16string out;
    char32_t character = 0;
    for (std::size_t at = 0; at < text.size();) {
        if (!ReadUtf8(text, at, character)) {
            out.clear();
            for (const char c : text) {
                const auto byte = static_cast<unsigned char>(c);
                out += byte >= 0x80 && byte < 0xA0 ? Windows1252[byte - 0x80] : char16_t{byte};
            }
            break;
        }
        AppendCharacter(out, character);
    }
    return CString(std::move(out));
}

std::string CString::ToUtf8() const {
    std::string out;
    out.reserve(m_text.size());
    for (std::size_t i = 0; i < m_text.size(); ++i) {
        char32_t c = m_text[i];
        if (c >= 0xD800 && c < 0xE000) {
            const bool pair = c < 0xDC00 && i + 1 < m_text.size() && (m_text[i + 1] & 0xFC00) == 0xDC00;
            c = pair ? 0x10000 + ((c & 0x3FF) << 10) + (m_text[++i] & 0x3FF) : 0xFFFD;
        }
        AppendUtf8(out, c);
    }
    return out;
}

CString CString::Left(int count) const {
    return Mid(0, count);
}
CString CString::Right(int count) const {
    return Mid(GetLength() - std::clamp(count, 0, GetLength()));
}
CString CString::Mid(int first) const {
    return Mid(first, GetLength());
}
CString CString::Mid(int first, int count) const {
    first = std::clamp(first, 0, GetLength());
    return CString(m_text.substr(static_cast<std::size_t>(first), static_cast<std::size_t>(std::max(count, 0))));
}
CString CString::SpanIncluding(const char16_t* characters) const {
    return CString(m_text.substr(0, m_text.find_first_not_of(characters)));
}
CString CString::SpanExcluding(const char16_t* characters) const {
    return CString(m_text.substr(0, m_text.find_first_of(characters)));
}
CString CString::Tokenize(const char16_t* separators, int& start) const {
    const std::size_t first = start < 0 ? m_text.npos : m_text.find_first_not_of(separators, std::size_t(start));
    if (first == m_text.npos) {
        start = -1;
        return {};
    }
    const std::size_t end = std::min(m_text.find_first_of(separators, first), m_text.size());
    start = static_cast<int>(std::min(end + 1, m_text.size()));
    return CString(m_text.substr(first, end - first));
}

int CString::Find(std::u16string_view text, int start) const {
    return start < 0 ? -1 : static_cast<int>(m_text.find(text, static_cast<std::size_t>(start)));
}
int CString::Find(char16_t character, int start) const {
    return Find(std::u16string_view(&character, 1), start);
}
int CString::ReverseFind(char16_t character) const {
    return static_cast<int>(m_text.rfind(character));
}
int CString::FindOneOf(const char16_t* characters) const {
    return static_cast<int>(m_text.find_first_of(characters));
}

int CString::Replace(std::u16string_view what, std::u16string_view with) {
    int count = 0;
    if (what.empty()) {
        return 0;
    }
    for (std::size_t at = 0; (at = m_text.find(what, at)) != m_text.npos; at += with.size()) {
        m_text.replace(at, what.size(), with);
        ++count;
    }
    return count;
}
int CString::Replace(char16_t what, char16_t with) {
    const auto count = std::count(m_text.begin(), m_text.end(), what);
    std::replace(m_text.begin(), m_text.end(), what, with);
    return static_cast<int>(count);
}
int CString::Remove(char16_t character) {
    return static_cast<int>(std::erase(m_text, character));
}
void CString::Insert(int index, std::u16string_view text) {
    m_text.insert(static_cast<std::size_t>(std::clamp(index, 0, GetLength())), text);
}
void CString::Delete(int index, int count) {
    if (index >= 0 && index < GetLength() && count > 0) {
        m_text.erase(static_cast<std::size_t>(index), static_cast<std::size_t>(count));
    }
}
CString& CString::Trim() {
    return TrimRight().TrimLeft();
}
CString& CString::Trim(const char16_t* characters) {
    return TrimRight(characters).TrimLeft(characters);
}
CString& CString::TrimLeft(const char16_t* characters) {
    m_text.erase(0, std::min(m_text.find_first_not_of(characters), m_text.size()));
    return *this;
}
CString& CString::TrimRight(const char16_t* characters) {
    m_text.erase(m_text.find_last_not_of(characters) + 1);
    return *this;
}
CString& CString::MakeUpper() {
    std::transform(m_text.begin(), m_text.end(), m_text.begin(), Upper);
    return *this;
}
CString& CString::MakeLower() {
    std::transform(m_text.begin(), m_text.end(), m_text.begin(), Lower);
    return *this;
}

int CString::Compare(std::u16string_view other) const {
    const int order = m_text.compare(other);
    return order < 0 ? -1 : order > 0;
}
int CString::CompareNoCase(std::u16string_view other) const {
    const std::size_t shorter = std::min(m_text.size(), other.size());
    for (std::size_t i = 0; i < shorter; ++i) {
        if (const int difference = Lower(m_text[i]) - Lower(other[i])) {
            return difference < 0 ? -1 : 1;
        }
    }
    return m_text.size() < other.size() ? -1 : m_text.size() > other.size();
}

namespace {

// "%-5.2lf": how a value is written.
struct Placeholder {
    std::string flags = "%";
    int width = 0, precision = -1;
    char16_t kind = u'\0'; // none when the pattern ends within it
};

// Moves behind it. `takeInteger` answers a width or precision that is given as "*".
template<class TakeInteger>
Placeholder ReadPlaceholder(const char16_t*& pattern, TakeInteger takeInteger) {
    Placeholder how;
    for (; *pattern && std::u16string_view(u"-+ #0").find(*pattern) != std::u16string_view::npos; ++pattern) {
        how.flags += static_cast<char>(*pattern);
    }
    const auto readNumber = [&] {
        if (*pattern == u'*') {
            return ++pattern, takeInteger();
        }
        int value = 0;
        for (; IsDigit(*pattern); ++pattern) {
            value = std::min(value * 10 + (*pattern - u'0'), 10000);
        }
        return value;
    };
    how.width = readNumber();
    if (*pattern == u'.') {
        ++pattern;
        how.precision = readNumber();
    }
    // The value knows its own width; what the pattern says of it is passed over.
    while (*pattern == u'l' || *pattern == u'h') {
        ++pattern;
    }
    if (*pattern == u'I') {
        for (++pattern; IsDigit(*pattern);) {
            ++pattern;
        }
    }
    if (*pattern) {
        how.kind = *pattern++;
    }
    return how;
}

template<class Number>
std::u16string FormatNumber(const Placeholder& how, const std::string& kind, Number number) {
    char buffer[512];
    std::snprintf(buffer, sizeof(buffer), (how.flags + "*.*" + kind).c_str(), std::min(how.width, 400),
                  std::min(how.precision, 100), number);
    std::replace(buffer, buffer + sizeof(buffer), decimalSign == '.' ? ',' : '.', decimalSign); // C may have another
    return Widen(buffer);
}

std::u16string Pad(const Placeholder& how, std::u16string_view text) {
    std::u16string padded(text);
    const auto missing = static_cast<std::size_t>(std::max(0, how.width - static_cast<int>(text.size())));
    const bool isLeft = how.flags.find('-') != how.flags.npos;
    padded.insert(isLeft ? text.size() : 0, missing, u' ');
    return padded;
}

} // namespace

WithDecimalSign::WithDecimalSign() : m_before(decimalSign) {
    static const bool hasComma = QLocale::system().decimalPoint() == ",";
    decimalSign = hasComma ? ',' : '.';
}
WithDecimalSign::~WithDecimalSign() {
    decimalSign = m_before;
}

std::u16string CString::Formatted(const char16_t* pattern, std::initializer_list<FormatArgument> values) {
    std::u16string out;
    auto next = values.begin();
    while (*pattern) {
        const char16_t* const start = pattern++;
        if (*start != u'%') {
            out += *start;
            continue;
        }
        if (*pattern == u'%') {
            out += *pattern++;
            continue;
        }
        if (IsDigit(*pattern) && pattern[1] == u'$') { // other languages order words differently: "%2$s"
            next = values.begin() + std::min<std::ptrdiff_t>(*pattern - u'1', std::ssize(values));
            pattern += 2;
        }
        const Placeholder how =
            ReadPlaceholder(pattern, [&] { return next == values.end() ? 0 : static_cast<int>((next++)->m_integer); });
        if (!how.kind || next == values.end()) {
            out.append(start, pattern);
            continue;
        }
        const FormatArgument& value = *next++;
        const auto isKind = [&](std::u16string_view kinds) { return kinds.find(how.kind) != kinds.npos; };
        const std::string kind(1, static_cast<char>(how.kind));
        if (value.m_kind == FormatArgument::Text) {
            out += Pad(how, value.m_text.substr(0, static_cast<std::size_t>(how.precision))); // -1: all
        } else if (how.kind == u'c') {
            out += Pad(how, std::u16string(1, static_cast<char16_t>(value.m_integer)));
        } else if (value.m_kind == FormatArgument::Real || isKind(u"eEfFgG")) {
            const double number = value.m_kind == FormatArgument::Real ? value.m_real
                                  : value.m_kind == FormatArgument::Unsigned
                                      ? static_cast<double>(value.m_integer)
                                      : static_cast<double>(static_cast<std::int64_t>(value.m_integer));
            out += FormatNumber(how, isKind(u"eEfFgG") ? kind : "g", number);
        } else if (value.m_kind == FormatArgument::Unsigned || isKind(u"uxXop")) {
            out += FormatNumber(how, isKind(u"uxXo") ? "ll" + kind : "llu", CutTo(value.m_bytes, value.m_integer));
        } else {
            out += FormatNumber(how, "lld", value.m_integer);
        }
    }
    return out;
}

std::u16string CString::FilledByPosition(const char16_t* pattern, std::initializer_list<FormatArgument> values) {
    std::u16string out;
    for (; *pattern; ++pattern) {
        if (*pattern != u'%' || !pattern[1]) {
            out += *pattern;
            continue;
        }
        ++pattern;
        const auto index = static_cast<std::size_t>(*pattern - u'1');
        if (*pattern == u'%') {
            out += u'%';
        } else if (IsDigit(*pattern) && index < values.size()) {
            const FormatArgument& value = values.begin()[index];
            out += Formatted(value.m_kind == FormatArgument::Text ? u"%s" : u"%d", {value});
        } else {
            (out += u'%') += *pattern;
        }
    }
    return out;
}

bool CString::LoadStringW(UINT id) {
    const char16_t* const text = Resources::FindText(id);
    *this = Translated(text);
    if (const CString key = Find(u'\n') < 0 ? CString() : GetKeyName(id); !key.IsEmpty()) {
        *this += u" [" + key + u"]"; // behind the tip of a command
    }
    return text != nullptr;
}

void PrintTo(const CString& text, std::ostream* out) {
    *out << '"' << text.ToUtf8() << '"';
}

int _wtoi(const char16_t* text) {
    return static_cast<int>(_wtoi64(text));
}
std::int64_t _wtoi64(const char16_t* text) {
    return ParseNumber<std::int64_t>(text, "-0123456789");
}
double _wtof(const char16_t* text) {
    return ParseNumber<double>(text, "-0123456789.eE");
}
