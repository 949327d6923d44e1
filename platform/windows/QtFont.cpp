#include "platform/windows/QtFont.h"

#include "platform/windows/Look.h"

#include <cmath>
#include <map>
#include <string_view>

QFont ToQFont(const LOGFONTW& from) {
    constexpr int PitchBits = 3;
    constexpr int FixedPitch = 1;
    QFont font(QString::fromUtf16(from.lfFaceName[0] ? from.lfFaceName : GetInterfaceFont().lfFaceName));
    font.setStyleHint((from.lfPitchAndFamily & PitchBits) == FixedPitch ? QFont::TypeWriter : QFont::SansSerif);
    font.setWeight(from.lfWeight ? static_cast<QFont::Weight>(std::clamp(from.lfWeight, 1, 1000)) : QFont::Normal);
    font.setItalic(from.lfItalic);
    font.setUnderline(from.lfUnderline);
    font.setStrikeOut(from.lfStrikeOut);
    font.setHintingPreference(QFont::PreferVerticalHinting); // crisp lines, and no gaps between letters
    const int height = from.lfHeight ? from.lfHeight : GetInterfaceFont().lfHeight;
    font.setPixelSize(std::max(1, std::abs(height)));
    if (height > 0) { // of the whole line
        font.setPixelSize(std::max(1, height * height / std::max(1, QFontMetrics(font).height())));
    }
    font.setKerning(font.pixelSize() >= 20); // of small letters, a whole pixel less is too much
    return font;
}

MeasuredFont::MeasuredFont(const QFont& from) : font(from), metrics(from) {
    const QFontMetricsF exact(from);
    ascent = static_cast<int>(std::ceil(exact.ascent()));
    height = ascent + static_cast<int>(std::ceil(exact.descent()));
}

const MeasuredFont& GetMeasuredFont(const LOGFONTW& font) {
    const auto describe = [](const LOGFONTW& of) {
        return std::u16string_view(reinterpret_cast<const char16_t*>(&of), sizeof(of) / sizeof(char16_t));
    };
    thread_local std::map<std::u16string, MeasuredFont, std::less<>> fonts; // Qt's fonts stay on their thread
    thread_local std::pair<LOGFONTW, const MeasuredFont*> last;             // mostly it is the same again
    if (!last.second || describe(last.first) != describe(font)) {
        auto found = fonts.find(describe(font));
        if (found == fonts.end()) {
            found = fonts.emplace(describe(font), MeasuredFont(ToQFont(font))).first;
        }
        last = {font, &found->second};
    }
    return *last.second;
}

QString ToReadable(QString text) {
    for (qsizetype i = 0; i < text.size(); ++i) {
        const QChar character = text[i];
        if (character.isHighSurrogate()) {
            ++i;
        } else if ((character.unicode() & 0xFF00) == 0xDC00) {
            text[i] = QChar(character.unicode() & 0xFF);
        }
    }
    return text;
}
