#include "discdesigner/templates/XmlAttributes.h"

#include <charconv>

namespace {

// Whole numbers without fraction, others with six decimals.
CString NumberToXml(double value) {
    CString text;
    const double whole = std::trunc(value);
    const bool isWhole = std::abs(value - whole) <= 1e-6;
    text.Format(isWhole ? u"%.0f" : u"%f", isWhole ? whole + 0.0 : value); // + 0.0: no "-0"
    return text;
}
CString PairToXml(double first, double second) {
    return NumberToXml(first) + u", " + NumberToXml(second);
}

// The text behind the next comma; empty when there is none.
CString GetRest(const CString& text) {
    const int comma = text.Find(u',');
    return comma < 0 ? CString() : text.Mid(comma + 1);
}
O2DDblPoint PairFromXml(const CString& text) { // "5" is (5, 1)
    return {_wtof(text), text.Find(u',') < 0 ? 1 : _wtof(GetRest(text))};
}

} // namespace

const CString* XmlAttributes::Find(const CString& name) const {
    const auto found =
        std::ranges::find_if(m_all, [&](const auto& attribute) { return attribute.first.CompareNoCase(name) == 0; });
    return found == m_all.end() ? nullptr : &found->second;
}

CString ToXml(bool value) {
    return value ? u"True" : u"False";
}
CString ToXml(std::int32_t value) {
    CString text;
    text.Format(u"%d", value);
    return text;
}
CString ToXml(double value) {
    char text[32];
    const auto [end, error] = std::to_chars(text, text + sizeof text, value); // reads back as the same number
    return CString::FromUtf8({text, end});
}
CString ToXml(COLORREF colour) {
    CString text;
    text.Format(u"%d,%d,%d", GetRValue(colour), GetGValue(colour), GetBValue(colour));
    return text;
}
CString ToXml(const CSize& size) {
    CString text;
    text.Format(u"%d, %d", size.cx, size.cy);
    return text;
}
CString ToXml(const O2DDblPoint& point) {
    return PairToXml(point.x, point.y);
}
CString ToXml(const O2DLtTranslate& translation) {
    return PairToXml(translation.GetX(), translation.GetY());
}
CString ToXml(const O2DLtScale& scale) {
    return PairToXml(scale.GetRx(), scale.GetRy());
}
CString ToXml(const O2DLtRotate& rotation) {
    return NumberToXml(rotation.GetDeg() / -100.0);
}
CString ToXml(const std::vector<CString>& list) {
    return JoinXmlList(list, u',');
}

void FromXml(const CString& text, bool& value) {
    value = text == u"True";
}
void FromXml(const CString& text, std::int32_t& value) {
    value = _wtoi(text);
}
void FromXml(const CString& text, double& value) {
    value = _wtof(text);
}
void FromXml(const CString& text, COLORREF& colour) {
    const CString green = GetRest(text), blue = GetRest(green);
    colour = green.Find(u',') < 0 ? 0 : RGB(_wtoi(text) & 255, _wtoi(green) & 255, _wtoi(blue) & 255);
}
void FromXml(const CString& text, CSize& size) {
    size = {_wtoi(text), _wtoi(GetRest(text))};
}
void FromXml(const CString& text, O2DDblPoint& point) {
    point = PairFromXml(text);
}
void FromXml(const CString& text, O2DLtTranslate& translation) {
    translation = O2DLtTranslate(PairFromXml(text));
}
void FromXml(const CString& text, O2DLtScale& scale) {
    const O2DDblPoint factors = PairFromXml(text);
    scale = {factors.x, factors.y};
}
void FromXml(const CString& text, O2DLtRotate& rotation) {
    rotation.SetFromRadians(-_wtof(text) * std::numbers::pi / 180);
}
void FromXml(const CString& text, std::vector<CString>& list) {
    list = SplitXmlList(text, u',');
}

CString JoinXmlList(const std::vector<CString>& list, char16_t separator) {
    CString text;
    for (const CString& item : list) {
        if (&item != &list.front()) {
            text += separator;
            text += u' ';
        }
        text += item;
    }
    return text;
}
std::vector<CString> SplitXmlList(const CString& text, char16_t separator) {
    std::vector<CString> list;
    for (int start = 0; start < text.GetLength();) {
        const int found = text.Find(separator, start), end = found < 0 ? text.GetLength() : found;
        list.push_back(text.Mid(start, end - start).Trim());
        start = end + 1;
    }
    return list;
}

CString XmlWords::GetWord(int number) const {
    const char16_t* const word =
        number >= 0 && number < std::ssize(words) ? words[static_cast<std::size_t>(number)] : nullptr;
    return word ? word : noWord;
}
int XmlWords::GetNumber(const CString& word) const {
    const auto found = std::ranges::find_if(words, [&](const char16_t* each) { return each && word == each; });
    return found == words.end() ? unknown : static_cast<int>(found - words.begin());
}
