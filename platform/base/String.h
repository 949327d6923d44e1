#pragma once

// Text in UTF-16, so that lengths, places, archives and hashes agree without conversion.

#include "platform/base/Types.h"

#include <compare>
#include <initializer_list>
#include <iosfwd>
#include <string>
#include <string_view>
#include <type_traits>

class CString;

// One value for a format; knows its own type, so that a wrong format or translation cannot read beside it.
class FormatArgument {
public:
    template<class T>
    requires std::is_integral_v<T> FormatArgument(T value)
        : m_kind(std::is_signed_v<T> ? Signed : Unsigned), m_bytes(sizeof(T)),
          m_integer(static_cast<std::uint64_t>(static_cast<std::int64_t>(value))) {}
    template<class T>
    requires std::is_enum_v<T> FormatArgument(T value)
        : FormatArgument(static_cast<std::underlying_type_t<T>>(value)) {}
    FormatArgument(double value) : m_kind(Real), m_real(value) {}
    FormatArgument(const char16_t* text) : m_kind(Text), m_text(text ? text : u"") {}
    FormatArgument(std::u16string_view text) : m_kind(Text), m_text(text) {}
    FormatArgument(const CString& text);

private:
    friend class CString;
    enum Kind { Signed, Unsigned, Real, Text };
    Kind m_kind;
    int m_bytes = 0;
    std::uint64_t m_integer = 0;
    double m_real = 0;
    std::u16string_view m_text;
};

class CString {
public:
    CString() = default;
    CString(const char16_t* text) : m_text(text ? text : u"") {}
    CString(const char16_t* text, int length) : m_text(text, static_cast<std::size_t>(length)) {}
    CString(std::u16string_view text) : m_text(text) {}
    CString(std::u16string text) : m_text(std::move(text)) {}
    explicit CString(char16_t character, int times = 1) : m_text(static_cast<std::size_t>(times), character) {}

    static CString FromUtf8(std::string_view text); // what is not valid becomes U+FFFD
    static CString FromAnsi(std::string_view text); // UTF-8, or else what older programs wrote: Windows-1252
    std::string ToUtf8() const;

    operator const char16_t*() const { return m_text.c_str(); }
    operator std::u16string_view() const { return m_text; }
    std::u16string_view View() const { return m_text; }
    const char16_t* GetString() const { return m_text.c_str(); }

    int GetLength() const { return static_cast<int>(m_text.size()); }
    bool IsEmpty() const { return m_text.empty(); }
    void Empty() { m_text.clear(); }
    char16_t GetAt(int index) const { return m_text.at(static_cast<std::size_t>(index)); }
    char16_t operator[](int index) const { return GetAt(index); }
    void SetAt(int index, char16_t character) { m_text.at(static_cast<std::size_t>(index)) = character; }

    CString& operator+=(std::u16string_view text) { return m_text += text, *this; }
    CString& operator+=(const char16_t* text) { return m_text += text, *this; }
    CString& operator+=(const CString& text) { return m_text += text.m_text, *this; }
    CString& operator+=(char16_t character) { return m_text += character, *this; }

    // Parts. A count or a place beyond the text is taken as its end.
    CString Left(int count) const;
    CString Right(int count) const;
    CString Mid(int first) const;
    CString Mid(int first, int count) const;
    CString SpanIncluding(const char16_t* characters) const;
    CString SpanExcluding(const char16_t* characters) const;
    // The next piece between separators, from `start`, which moves behind it; empty and start = -1 at the end.
    CString Tokenize(const char16_t* separators, int& start) const;

    // Places; -1 when not found.
    int Find(std::u16string_view text, int start = 0) const;
    int Find(char16_t character, int start = 0) const;
    int ReverseFind(char16_t character) const;
    int FindOneOf(const char16_t* characters) const;

    int Replace(std::u16string_view what, std::u16string_view with); // how many were replaced
    int Replace(char16_t what, char16_t with);
    int Remove(char16_t character);
    void Insert(int index, std::u16string_view text);
    void Delete(int index, int count = 1);
    CString& Trim();
    CString& Trim(const char16_t* characters);
    CString& TrimLeft(const char16_t* characters = u" \t\r\n");
    CString& TrimRight(const char16_t* characters = u" \t\r\n");
    CString& MakeUpper();
    CString& MakeLower();

    int Compare(std::u16string_view other) const; // by code units
    int CompareNoCase(std::u16string_view other) const;

    // Patterns as in printf (%s takes text, %I64d too); values are written by their real type and width, and one
    // that is missing leaves its pattern standing. Numbers always have a decimal point.
    template<class... A>
    void Format(const char16_t* pattern, const A&... values) {
        m_text = Formatted(pattern, {FormatArgument(values)...});
    }
    template<class... A>
    void AppendFormat(const char16_t* pattern, const A&... values) {
        m_text += Formatted(pattern, {FormatArgument(values)...});
    }
    // Fills %1 to %9 by position; %% is a percent sign.
    template<class... A>
    void FormatMessage(const char16_t* pattern, const A&... values) {
        m_text = FilledByPosition(pattern, {FormatArgument(values)...});
    }

    // The text with this number, or an empty one and false.
    bool LoadStringW(UINT id);
    bool LoadStringW(HMODULE, UINT id) { return LoadStringW(id); } // all modules share one table

    friend CString operator+(const CString& a, const CString& b) { return CString(a.m_text + b.m_text); }
    friend CString operator+(const CString& a, const char16_t* b) { return CString(a.m_text + b); }
    friend CString operator+(const char16_t* a, const CString& b) { return CString(a + b.m_text); }
    friend CString operator+(const CString& a, char16_t b) { return CString(a.m_text + b); }
    friend CString operator+(char16_t a, const CString& b) { return CString(a + b.m_text); }
    friend bool operator==(const CString& a, const CString& b) { return a.m_text == b.m_text; }
    friend bool operator==(const CString& a, const char16_t* b) { return a.m_text == b; }
    // Beside <=>, since std::ranges::sort and std::less<> take a type without it for its pointer, and compare
    // addresses.
    friend bool operator<(const CString& a, const CString& b) { return a.m_text < b.m_text; }
    friend std::strong_ordering operator<=>(const CString& a, const CString& b) { return a.m_text <=> b.m_text; }
    friend std::strong_ordering operator<=>(const CString& a, const char16_t* b) { return a.m_text <=> b; }

private:
    static std::u16string Formatted(const char16_t* pattern, std::initializer_list<FormatArgument> values);
    static std::u16string FilledByPosition(const char16_t* pattern, std::initializer_list<FormatArgument> values);

    std::u16string m_text;
};

inline FormatArgument::FormatArgument(const CString& text) : m_kind(Text), m_text(text.View()) {}

template<>
struct std::hash<CString> {
    std::size_t operator()(const CString& text) const noexcept { return std::hash<std::u16string_view>()(text.View()); }
};

void PrintTo(const CString& text, std::ostream* out); // what a failed test shows

// Reads the character at `at`, which moves behind it. Where the text is not valid, false and one byte further.
bool ReadUtf8(std::string_view text, std::size_t& at, char32_t& character);
void AppendCharacter(std::u16string& text, char32_t character);

// The number at the start of a text, after blanks; 0 when there is none.
int _wtoi(const char16_t* text);
inline int _wtol(const char16_t* text) {
    return _wtoi(text);
}
std::int64_t _wtoi64(const char16_t* text);
double _wtof(const char16_t* text);
