#include "ui/rows/Mappers.h"

#include "engine/foundation/Gain.h"
#include "ui/controls/RulerUnit.h"
#include "ui/controls/UiHelpers.h"
#include "ui/program/Program.h"

namespace {

enum Text : UINT { MinusInfinity = 240, LeftLetter = 263 };

bool Contains(CString text, Text part) {
    return text.MakeUpper().Find(LoadResourceString(part).MakeUpper().View()) >= 0;
}

bool HasDigit(const CString& text) {
    return std::ranges::any_of(text.View(), [](char16_t character) { return character >= u'0' && character <= u'9'; });
}

} // namespace

double CStringMapper::Clamp(double value) const {
    return value < m_high && m_low < m_high ? std::max(value, m_low) : m_high;
}

// Many keyboards have a comma where the point is meant.
double CStringMapper::Read(const CString& text) {
    CString number = text;
    number.Replace(u',', u'.');
    return _wtof(number);
}

CString CStringMapper::ToControl(const double& value) const {
    const CString text = FormatText(m_format, Clamp(value));
    return value <= 0 && Read(text) == 0 ? FormatText(m_format, 0.0) : text; // not "-0.0"
}

double CStringMapper::ToModel(const CString& text) const {
    return Clamp(Read(text));
}

bool CStringMapper::IsValue(const CString& text) const {
    return HasDigit(text);
}

CString CPanMapper::ToControl(const double& percent) const {
    return FormatPanText(percent / 100);
}

double CPanMapper::ToModel(const CString& text) const {
    return Clamp(Contains(text, LeftLetter) ? -Read(text) : Read(text));
}

CString CGainMapper::ToControl(const double& position) const {
    return FormatGainText(position);
}

double CGainMapper::ToModel(const CString& text) const {
    return Clamp(Contains(text, MinusInfinity) ? -1 : OrvanAV::dB20ToFaderPosSafe(Read(text)));
}

bool CGainMapper::IsValue(const CString& text) const {
    return HasDigit(text) || Contains(text, MinusInfinity);
}

CString CTimeStringMapper::ToControl(const OrvanAV::CTPos& time) const {
    return FormatTime(time);
}

OrvanAV::CTPos CTimeStringMapper::ToModel(const CString& text) const {
    return ParseTime(text);
}

bool CTimeStringMapper::IsValue(const CString& text) const {
    return HasDigit(text);
}
