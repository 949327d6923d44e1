#pragma once

// The one way from a font's description to letters. Only for .cpp files that use Qt.

#include "platform/base/Types.h"

#include <QFont>
#include <QFontMetrics>

QFont ToQFont(const LOGFONTW& font);

// For people to read: names of files may hold a "\" or bytes that are no text, see FromNative (platform/base/Path.h).
QString ToReadable(QString text);

struct MeasuredFont {
    explicit MeasuredFont(const QFont& font);

    QFont font;
    QFontMetrics metrics;
    int ascent; // whole pixels that no letter reaches beyond; Qt's own are rounded to the nearest
    int height;
};
// The same with its measures, made once for each thread.
const MeasuredFont& GetMeasuredFont(const LOGFONTW& font);
