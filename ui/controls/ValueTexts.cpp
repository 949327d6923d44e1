#include "ui/controls/ValueTexts.h"

#include "ui/controls/UiHelpers.h"

#include <algorithm>
#include <charconv>
#include <cmath>

CString NumberToText(double value) {
    return FormatText(u"%g", std::round(value * 1e4) / 1e4);
}

double NumberFromText(CString text, double value) {
    if (text != NumberToText(value)) {
        text.Replace(u',', u'.');
        const std::string digits = text.Trim().ToUtf8();
        std::from_chars(digits.data(), digits.data() + digits.size(), value);
    }
    return std::isfinite(value) ? std::clamp(value, 0.0, 1e6) : 0;
}
